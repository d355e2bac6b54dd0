import { isDeepStrictEqual } from 'node:util';
import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { createRandom } from 'stand-ins/backend/world/random';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { entryReadings, runningReadings, spoils } from 'stand-ins/collector/sample-readings';
import { SAMPLE_TRAFFIC } from 'stand-ins/collector/sample-traffic';
import { ownFight } from '@/main/fights/history/stored-fight';
import {
  captureCounts,
  captureFailure,
  frameRecorderProgress,
  ownIdentity,
} from '@/shared/capture/aion2-collector-protocol';
import { debugCapture } from '@/shared/capture/aion2-debug-capture';
import {
  type DiagnosticContext,
  diagnosticContext,
  hudMeterReading,
} from '@/shared/capture/aion2-diagnostics';
import { sampleMessage } from '@/shared/capture/aion2-traffic-sample';
import { runtimePerformanceSample } from '@/shared/capture/runtime-performance';
import { combatCatalog, ICON_FOLDER } from '@/shared/fights/aion2-combat-catalog';
import { combatDetail, combatInspection } from '@/shared/fights/aion2-combat-detail';
import { combatSummary, fightPublication } from '@/shared/fights/aion2-combat-summary';
import { encounterSnapshot } from '@/shared/fights/aion2-encounter';
import { capturePartyEncounter } from '@/shared/fights/aion2-party-meter';
import { ownAllowances, ownRoster } from '@/shared/readings/aion2-allowances';
import { daevanionEvent, storedDaevanion } from '@/shared/readings/aion2-daevanion';
import { fieldBossMapReading } from '@/shared/readings/aion2-field-boss-map';
import { aion2Ping, ownResources } from '@/shared/readings/aion2-own-readings';
import { ownTimers } from '@/shared/readings/aion2-own-timers';
import { nearbyMonsterIds, petEvent, storedPets } from '@/shared/readings/aion2-pets';
import { pvpActivity, pvpContext, pvpSession } from '@/shared/readings/aion2-pvp';
import { lootGains, storedFarmingSession } from '@/shared/readings/farming';
import { hiddenCubeSighting } from '@/shared/readings/hidden-cubes';
import { damagedRecord } from './damage-record';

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

const NOW = Date.UTC(2027, 4, 1);
const readings = [...entryReadings(NOW), ...runningReadings(NOW), spoils(NOW)];

/** A field of a record that the sample collector sends. */
function sent(kind: string, ...path: string[]): object {
  let value: unknown = readings.find((record) => record.kind === kind);
  for (const key of path) value = (value as Record<string, unknown>)[key];
  return value as object;
}

const HUD_READING = {
  meterScope: 'segment',
  shown: true,
  ownDamage: 5,
  ownDps: null,
  ownElapsedMs: 1000,
  partyDamage: 9,
  partyDps: 4.5,
  partyElapsedMs: 2000,
};
const PERFORMANCE = {
  pid: 7,
  createdAt: 1.5,
  at: NOW,
  intervalMs: 10_000,
  cpuPercent: 3.25,
  rssKiB: 90_000,
  heapUsedKiB: 30_000,
  loopDelayMaxMs: null,
};
const PET = { petId: 1001, level: 2, points: 10, exact: true };
const BOARD = { boardId: 12, cells: [1, 225], exact: false };
const PVP_SESSION = {
  id: '0b0e7c1e-58a1-4d3c-9a51-0d4f3c2b1a00',
  character: { name: 'Maerwyn', serverId: 1001 },
  mapId: 62,
  startedAt: NOW,
  endedAt: NOW + 9,
  lastObservedAt: NOW + 5,
  partial: true,
  endReason: 'stopped',
  sent: 5,
  incoming: 6,
  healing: 7,
  deaths: 1,
};
const PVP_ACTIVITY = {
  at: NOW,
  sent: 1,
  incoming: 2,
  healing: 3,
  deaths: 0,
  participants: [
    {
      key: 'p:1',
      name: null,
      classId: 'cleric',
      relation: 'party',
      sent: 1,
      incoming: 2,
      restoration: 3,
      incomingToYou: 0,
      deaths: 0,
      health: { remaining: 5, observedAt: NOW },
    },
  ],
  truncated: true,
};

type Validate = (value: unknown) => unknown;

/** Everything that checks what another process or a file says, each with a record that is in order. */
const TABLE: [validator: Record<string, Validate>, record: object][] = [
  [{ capturePartyEncounter }, fight.party()],
  [{ capturePartyEncounter }, running],
  [{ encounterSnapshot }, fight.own()],
  [{ combatSummary }, ownFight(fight.own(), null, '1.0.0')!],
  [{ fightPublication }, { uploadId: 'a1', published: true }],
  [{ combatDetail }, fight.party().detail!],
  [{ combatInspection }, running.inspection!],
  [{ combatCatalog }, sampleCatalog(ICON_FOLDER)],
  [{ diagnosticContext }, SAMPLE_DIAGNOSTICS],
  [{ hudMeterReading }, HUD_READING],
  [{ runtimePerformanceSample }, PERFORMANCE],
  [{ debugCapture }, { ndjson: '{}\n', frames: 1, truncated: false }],
  [
    { captureFailure },
    { reason: 'no-devices', devicesFound: 1, devicesOpened: 0, devicesFailed: 1 },
  ],
  [
    { captureCounts },
    { frames: 10, memberWorlds: '1-2', lastFrameAt: 5, captureClockOffsetMs: -3 },
  ],
  [{ ownIdentity }, { name: 'Maerwyn', serverId: 1001, classId: 'sorcerer' }],
  [
    { frameRecorderProgress },
    { active: true, bytes: 1, frames: 1, error: null, limitReached: false },
  ],
  [{ trafficSample }, SAMPLE_TRAFFIC],
  [{ ownAllowances }, sent('own-allowances', 'allowances')],
  [{ ownRoster }, sent('own-roster', 'characters')],
  [{ ownResources }, sent('own-resources', 'resources')],
  [{ aion2Ping }, sent('ping', 'ping')],
  [{ ownTimers }, sent('own-timers', 'timers')],
  [{ petEvent }, sent('own-pets', 'reading', 'event')],
  [
    { storedPets },
    { serverId: 1, pets: [PET], complete: true, source: 'saved', readAt: 5, lastSoul: null },
  ],
  [{ daevanionEvent }, sent('own-daevanion', 'event')],
  [
    { storedDaevanion },
    {
      name: 'Maerwyn',
      serverId: null,
      boards: [BOARD],
      complete: false,
      editedAt: 5,
      editedBoardId: 12,
      readAt: 5,
    },
  ],
  [{ fieldBossMapReading }, sent('field-boss-map', 'reading')],
  [{ nearbyMonsterIds }, sent('nearby-monsters', 'templateCodes')],
  [{ hiddenCubeSighting }, sent('hidden-cube', 'sighting')],
  [{ lootGains }, sent('own-loot', 'gains')],
  [
    { storedFarmingSession },
    {
      character: { name: 'Maerwyn', serverId: 1001 },
      clock: { state: 'ended', activeMs: 5, endedAt: NOW },
      items: [{ itemId: 5, amount: 2, pickups: 1, lastAt: NOW }],
      startedAt: NOW - 5,
    },
  ],
  [{ pvpContext }, sent('pvp-context', 'context')],
  [{ pvpActivity }, PVP_ACTIVITY],
  [{ pvpSession }, PVP_SESSION],
];

export const VALIDATORS = TABLE.map(([validator, record]) => {
  const [name, validate] = Object.entries(validator)[0]!;
  return { name, validate, record };
});

/**
 * Damages a record again and again and gives the first copy that a validator throws at, or lets
 * pass without making it clean: plain values, and nothing that a second look would drop.
 */
export function firstUnclean(
  { validate, record }: Pick<(typeof VALIDATORS)[number], 'validate' | 'record'>,
  count: number,
  seed: string,
): unknown {
  const random = createRandom(seed);
  const keepsItsForm = isDeepStrictEqual(validate(record), record);
  for (let i = 0; i < count; i++) {
    const damaged = damagedRecord(record, random);
    try {
      const result = validate(damaged);
      if (result === null) continue;
      const plain = JSON.parse(JSON.stringify(result));
      const stays = !keepsItsForm || isDeepStrictEqual(validate(result), result);
      if (stays && isDeepStrictEqual(plain, result)) continue;
    } catch {}
    return damaged;
  }
  return null;
}
