import { expect, test } from 'vitest';
import type {
  AmountEvent,
  ExperimentalCombat,
  ExperimentalEntity,
} from '@/shared/aion2-combat/experimental';
import type { ActorDetail } from '@/shared/fights/aion2-combat-detail';
import { fightDeaths, survival } from './fight-deaths';
import { amountReadings, experimentalObservations } from './observations';

const actor = (key: string, fields: Partial<ActorDetail>): ActorDetail => ({
  key,
  skills: [],
  timeline: [],
  effects: [],
  ...fields,
});

test('deaths come in order, and nobody is down for less than no time', () => {
  const actors = [
    actor('b', {
      deaths: [
        { atMs: 5000, reviveAtMs: 7500 },
        { atMs: 50_000, reviveAtMs: null },
      ],
    }),
    actor('a', { deaths: [{ atMs: 5000, reviveAtMs: null }] }),
    actor('c', {}),
  ];
  const deaths = fightDeaths({ actors }, 40_000);
  expect(deaths.map(({ key, downMs }) => [key, downMs])).toEqual([
    ['a', 35_000],
    ['b', 2500],
    ['b', 0],
  ]);
});

test('an empty list of deaths was read, a missing one was not', () => {
  const actors = [actor('a', { deaths: [], damageTaken: { damage: 9, hits: 2 } }), actor('b', {})];
  expect(survival({ actors })).toEqual({
    damageTaken: { damage: 9, hits: 2 },
    healthRead: 1,
    players: 2,
  });
  expect(survival({ actors: [actor('b', {})] }).damageTaken).toBeNull();
});

const KINDS = { e1: 'own', e2: 'party', e3: 'player', e4: 'npc', e5: 'npc' } as const;

const entities = Object.entries(KINDS).map(
  ([key, kind]): ExperimentalEntity => ({ key, kind, templateCode: null }),
);

const amount = (source: string, recipient: string, fields: Partial<AmountEvent> = {}) => ({
  kind: 'amount' as const,
  atMs: 0,
  source,
  recipient,
  amount: 10,
  skillCode: 1,
  packetKind: 'direct' as const,
  rawFlags: 0,
  ...fields,
});

const record = (events: ExperimentalCombat['events']): ExperimentalCombat => ({
  version: 1,
  metricsEnabled: true,
  metricsValidated: false,
  entities,
  events,
  truncated: false,
});

const ticking = { packetKind: 'periodic', rawFlags: 9 } as const;

test.each([
  ['reset', amount('e1', 'e2', { skillCode: 190_000_999 })],
  ['restoration', amount('e1', 'e2', { skillCode: 190_001_000 })],
  ['restoration', amount('e4', 'e5', ticking)],
  ['hostile', amount('e4', 'e5', { rawFlags: 9 })],
  ['hostile', amount('e4', 'e5', { ...ticking, rawFlags: 3 })],
  ['restoration', amount('e3', 'e3', ticking)],
  ['hostile', amount('e3', 'e1', ticking)],
])('an amount reads as %s', (reading, event) => {
  expect(amountReadings(record([event]))(event)).toBe(reading);
});

test('each tab shows its own events', () => {
  const base = { atMs: 0, recipient: 'e1' };
  const events = {
    buff: { ...base, kind: 'effect', source: 'e2', code: 1, durationMs: null },
    death: { ...base, kind: 'death' },
    monsterHealth: { ...base, recipient: 'e4', kind: 'hp', remaining: 1 },
    stance: { ...base, kind: 'combat', inCombat: true },
    help: amount('e2', 'e1'),
    duel: amount('e3', 'e1'),
    fall: amount('e3', 'e3'),
    bite: amount('e4', 'e1'),
  } as const;
  const combat = record(Object.values(events));
  const shown = (tab: string) => {
    const kept = experimentalObservations(combat, tab);
    return Object.entries(events).flatMap(([name, event]) => (kept.includes(event) ? name : []));
  };
  expect(shown('support')).toEqual(['buff']);
  expect(shown('defense')).toEqual(['death', 'help', 'duel', 'bite']);
  expect(shown('healing')).toEqual(['help']);
  expect(shown('pvp')).toEqual(['duel']);
});
