import { expect, test } from 'vitest';
import { encounterSnapshot, unavailableEncounter } from './aion2-encounter';

const fight = {
  state: 'active',
  reason: null,
  quality: 'pilot',
  damage: 5000,
  events: 3,
  hits: 4,
  firstHitAt: 1000,
  lastHitAt: 3000,
  elapsedMs: 2000,
  dps: 2500,
  rejectedMessages: 0,
  issues: [],
};
const waiting = {
  ...unavailableEncounter('busy'),
  state: 'waiting',
  reason: null,
  quality: 'pilot',
};
const instant = { ...fight, lastHitAt: 1000, elapsedMs: 0, dps: null };
const partial = { ...fight, quality: 'incomplete', dps: null };
const target = { key: 't1', templateCode: null, damage: 0, hpMax: null, hpLast: null };
const inspection = {
  actors: [],
  targets: [target],
  primaryTargetKey: null,
  currentTargetKey: null,
};
const detail = {
  version: 1,
  actors: [],
  targets: [],
  primaryTargetKey: null,
  currentTargetKey: null,
  truncated: [],
};
const effect = {
  atMs: 0,
  recipient: 'e1',
  kind: 'effect',
  source: 'e1',
  code: 1,
  durationMs: null,
};
const effectsOnly = {
  ...detail,
  experimental: {
    version: 1,
    metricsEnabled: true,
    metricsValidated: false,
    entities: [{ key: 'e1', kind: 'own', templateCode: null }],
    events: [effect],
    truncated: false,
  },
};

test.each([
  ['a running fight', fight],
  ['hits while waiting', { ...waiting, hits: 3 }],
  ['no rate for a fight of one instant', instant],
  ['a rate within the rounding', { ...fight, dps: 2500.0000000005 }],
  ['healing with its rate', { ...fight, healing: 100, hps: 50 }],
  ['seventeen equal issues', { ...partial, issues: Array(17).fill('sequence-gap') }],
  ['a name of 69 bytes', { ...fight, ownName: '달'.repeat(23) }],
  ['three minutes of timed parse', { ...fight, timedParseMs: 180_000 }],
  ['an unknown combat power', { ...fight, ownCombatPower: null }],
  ['a fight of effects alone', { ...instant, damage: 0, events: 0, hits: 0, detail: effectsOnly }],
  ['an inspection of a running fight', { ...fight, inspection }],
])('a snapshot passes with %s', (_, value) => {
  expect(encounterSnapshot(value)).toEqual(value);
});

test.each([
  ['a rate for a fight of one instant', { ...instant, dps: 0 }],
  ['a wrong rate', { ...fight, dps: 2500.00001 }],
  ['a rate of partial figures', { ...partial, dps: 2500 }],
  ['healing without its rate', { ...fight, healing: 0 }],
  ['a healing rate without healing', { ...fight, hps: null }],
  ['a pilot fight with an issue', { ...fight, issues: ['sequence-gap'] }],
  ['eighteen issues', { ...partial, issues: Array(18).fill('sequence-gap') }],
  ['an end without a reason', { ...fight, state: 'finalized' }],
  ['a reason without an end', { ...fight, reason: 'stopped' }],
  ['damage while waiting', { ...fight, state: 'waiting' }],
  ['a fight without events', { ...fight, events: 0 }],
  ['an unavailable fight with a detail', { ...unavailableEncounter('busy'), detail }],
  ['a time that does not add up', { ...fight, elapsedMs: 2001, dps: 5_000_000 / 2001 }],
  ['a name of 72 bytes', { ...fight, ownName: '달'.repeat(24) }],
  ['a blank name', { ...fight, ownName: ' ' }],
  ['half a character in the name', { ...fight, ownName: 'a\ud800' }],
  ['an inspection beside a detail', { ...fight, inspection, detail }],
  [
    'an inspection of a finished fight',
    { ...fight, state: 'finalized', reason: 'stopped', inspection },
  ],
])('a snapshot is refused for %s', (_, value) => {
  expect(encounterSnapshot(value)).toBeNull();
});

test.each([
  { ownCombatPower: 2_000_001, ownCombatPowerSource: 'roster' },
  { ownCombatPower: 400_000 },
  { ownServerId: 65_536 },
  { timedParseMs: 180_001 },
  { timedParseMs: 0 },
  { active: { firstHitAt: 5, lastHitAt: 4, firstHealAt: null, lastHealAt: null } },
  { somethingElse: 1 },
])('a snapshot passes without %o', (extra) => {
  expect(encounterSnapshot({ ...fight, ...extra })).toEqual(fight);
});
