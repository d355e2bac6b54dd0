import { expect, test } from 'vitest';
import { experimentalCombat, hasCombatActivity } from '@/shared/aion2-combat/experimental';
import { replayDetail } from '@/shared/aion2-combat/replay';

const amount = {
  atMs: 600,
  recipient: 'e2',
  kind: 'amount',
  source: 'e1',
  amount: 50,
  skillCode: 7,
  packetKind: 'direct',
  rawFlags: 255,
};

function stream(events: object[] = [], changes: object = {}) {
  const entities = [
    { key: 'e1', kind: 'own', templateCode: null },
    { key: 'e2', kind: 'npc', templateCode: 5 },
  ];
  const marks = { version: 1, metricsEnabled: true, metricsValidated: false, truncated: false };
  return { ...marks, entities, events, ...changes };
}

const entity = (key: string) =>
  stream([], { entities: [{ key, kind: 'npc', templateCode: null }] });

test.each([
  ['validated metrics', stream([], { metricsValidated: true })],
  ['switched-off metrics', stream([], { metricsEnabled: false })],
  ['the entity e0', entity('e0')],
  ['the entity e01', entity('e01')],
  ['the entity e1000', entity('e1000')],
  ['a time that falls', stream([amount, { ...amount, atMs: 500 }])],
  ['an unknown recipient', stream([{ ...amount, recipient: 'e3' }])],
  ['an unknown source', stream([{ ...amount, source: 'e3' }])],
  ['flags of more than a byte', stream([{ ...amount, rawFlags: 256 }])],
  ['a text for the restoration bit', stream([{ ...amount, restorationBit: 'yes' }])],
  ['an unknown kind of event', stream([{ ...amount, kind: 'heal' }])],
  ['too many events', stream(Array(2049).fill(amount))],
])('an experimental stream is refused for %s', (_, value) => {
  expect(experimentalCombat(value)).toBeNull();
});

test('a stream keeps its events and leaves out what it does not know', () => {
  const passed = experimentalCombat(stream([{ ...amount, restorationBit: true }, amount]));
  expect(passed?.events).toEqual([amount, amount]);
  expect(experimentalCombat(entity('e999'))).not.toBeNull();
});

test('only effects and real amounts are combat activity', () => {
  const at = { atMs: 1, recipient: 'e2' };
  const idle = [
    { ...at, kind: 'hp', remaining: 5 },
    { ...at, kind: 'death' },
    { ...at, kind: 'combat', inCombat: true },
    { ...amount, amount: 0 },
  ];
  const effect = { ...amount, kind: 'effect', source: 'e1', code: 4, durationMs: null };
  const activity = (events: object[]) =>
    hasCombatActivity({ experimental: experimentalCombat(stream(events))! });
  expect(activity(idle)).toBe(false);
  expect(activity([...idle, effect])).toBe(true);
  expect(activity([amount])).toBe(true);
  expect(hasCombatActivity(undefined)).toBe(false);
});

const actors = new Set(['own', 'ally']);
const targets = new Set(['t1', 't2', 't3']);
const stand = (key: string, x = 1) => ({ key, samples: [[0, x, -1.5]] });
const vitality = (key: string, health = 100) => ({ key, max: 100, samples: [[0, health]] });

function replay(changes: object) {
  return replayDetail({ positions: [], health: [], aims: [], ...changes }, actors, targets);
}

test('a replay follows every player and target, and the health of the players', () => {
  const full = {
    positions: ['own', 'ally', 't1', 't2', 't3'].map((key) => stand(key)),
    health: [vitality('own'), vitality('ally')],
    aims: [
      [5, 't1', 'own'],
      [5, 't2', 'ally'],
    ],
  };
  expect(replay(full)).toEqual(full);
});

test.each([
  ['a track of nobody', { positions: [stand('t4')] }],
  ['two tracks of one player', { positions: [stand('own'), stand('own')] }],
  ['the health of a target', { health: [vitality('t1')] }],
  ['an aim from a player at a target', { aims: [[5, 'own', 't1']] }],
  [
    'aims whose times fall',
    {
      aims: [
        [5, 't1', 'own'],
        [4, 't1', 'own'],
      ],
    },
  ],
  ['a place off the map', { positions: [stand('own', 10_000_001)] }],
  ['more health than there is', { health: [vitality('own', 101)] }],
])('a replay is refused for %s', (_, changes) => {
  expect(replay(changes)).toBeNull();
});
