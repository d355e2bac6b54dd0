import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { createRandom } from 'stand-ins/backend/world/random';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { SAMPLE_TRAFFIC } from 'stand-ins/collector/sample-traffic';
import { expect, test } from 'vitest';
import {
  captureCounts,
  frameRecorderProgress,
  ownIdentity,
} from '@/shared/aion2-collector-protocol';
import { combatCatalog, ICON_FOLDER } from '@/shared/aion2-combat-catalog';
import { combatDetail, combatInspection } from '@/shared/aion2-combat-detail';
import { type DiagnosticContext, diagnosticContext } from '@/shared/aion2-diagnostics';
import { encounterSnapshot } from '@/shared/aion2-encounter';
import { capturePartyEncounter } from '@/shared/aion2-party-meter';
import { sampleMessage } from '@/shared/aion2-traffic-sample';
import { DAMAGED_RECORDS, damagedRecord } from './support/damage-record';

const fight = sampleFight({ durationMs: 12_000 });
const running = fight.party(6000);

const SAMPLE_DIAGNOSTICS: DiagnosticContext = {
  version: 1,
  metadata: {
    vantorVersion: '1.4.0',
    platform: 'win32',
    arch: 'x64',
    osRelease: '10.0.22631',
    sessionId: 'a1b2',
    collectorProtocol: 1,
  },
  fromAt: 1000,
  toAt: 5000,
  truncated: false,
  entries: [
    { at: 1000, event: 'capture-start', fields: { phase: 'ready', issues: ['sequence-gap'] } },
    { at: 2000, event: 'hud-reading', fields: { shown: true, ownDamage: 5.5, cursor: [1, -2] } },
  ],
  latest: { 'hud-reading': { at: 2000, event: 'hud-reading', fields: { target: 'div#a[1]' } } },
};

const trafficSample = (sample: unknown) => sampleMessage({ protocol: 1, kind: 'sample', sample });

const VALIDATORS: [(value: unknown) => unknown, object][] = [
  [capturePartyEncounter, fight.party()],
  [capturePartyEncounter, running],
  [encounterSnapshot, fight.own()],
  [combatDetail, fight.party().detail!],
  [combatInspection, running.inspection!],
  [combatCatalog, sampleCatalog(ICON_FOLDER)],
  [diagnosticContext, SAMPLE_DIAGNOSTICS],
  [captureCounts, { frames: 10, memberWorlds: '1-2', lastFrameAt: 5, captureClockOffsetMs: -3 }],
  [ownIdentity, { name: 'Maerwyn', serverId: 1001, classId: 'sorcerer' }],
  [frameRecorderProgress, { active: true, bytes: 1, frames: 1, error: null, limitReached: false }],
  [trafficSample, SAMPLE_TRAFFIC],
];

test.each(VALIDATORS.map(([validate, record]) => ({ name: validate.name, validate, record })))(
  '$name refuses damaged records or makes them whole',
  ({ name, validate, record }) => {
    expect(validate(record)).toEqual(record);
    const random = createRandom(name);
    for (let i = 0; i < DAMAGED_RECORDS; i++) {
      const result = validate(damagedRecord(record, random));
      if (result === null) continue;
      // What passed is clean: plain values, and nothing that a second look would drop.
      expect(JSON.parse(JSON.stringify(result))).toStrictEqual(result);
      expect(validate(result)).toStrictEqual(result);
    }
  },
);
