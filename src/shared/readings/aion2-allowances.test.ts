import { expect, test } from 'vitest';
import {
  type AllowanceReadings,
  allowanceReadings,
  allowanceRereadOnly,
  mergeAllowanceReadings,
  ownAllowances,
  ownRoster,
} from './aion2-allowances';

/** A Friday between the resets of all clients, which lie at 07:00, 20:00 and 21:00. */
const NOW = Date.UTC(2027, 6, 2, 12);
const MINUTE = 60_000;
const profile = { serverId: 1301, name: 'Maerwyn' };
const ticket = { id: 4, count: 3, bonus: 0, readAt: NOW };

const profileWith = (change: object) => ({ profile: { ...profile, ...change }, readings: {} });
const readingsWith = (readings: object) => ({ profile, readings });

test.each<[string, object, boolean]>([
  ['nothing read', readingsWith({}), true],
  ['a name with leading blanks', profileWith({ name: '  Maerwyn' }), true],
  ['a blank name', profileWith({ name: '   ' }), false],
  ['a name of 72 letters', profileWith({ name: 'n'.repeat(72) }), false],
  ['a name with a tab', profileWith({ name: 'Maer\twyn' }), false],
  ['server 0', profileWith({ serverId: 0 }), false],
  ['a class of null', profileWith({ classId: null }), false],
  ['a class in capitals', profileWith({ classId: 'Gladiator' }), false],
  ['level 100', profileWith({ level: 100 }), false],
  ['last online at 0', profileWith({ lastOnlineAt: 0 }), false],
  ['ticket id 0', readingsWith({ tickets: [{ ...ticket, id: 0 }] }), false],
  ['half a bonus', readingsWith({ tickets: [{ ...ticket, bonus: 0.5 }] }), false],
  ['a time before 2023', readingsWith({ tickets: [{ ...ticket, readAt: 1.6e12 }] }), false],
  ['1001 tickets', readingsWith({ tickets: new Array(1001).fill({ ...ticket, id: 5 }) }), false],
  ['no membership', readingsWith({ membership: { endsAt: null, readAt: NOW } }), true],
  ['an unread membership', readingsWith({ membership: { readAt: NOW } }), false],
  [
    'points above their limit',
    readingsWith({ abyssPointsWeek: { points: 6, limit: 5, readAt: NOW } }),
    false,
  ],
  ['a part of null', readingsWith({ kinahToday: null }), false],
])('%s', (_, input, valid) => {
  expect(ownAllowances(input) !== null).toBe(valid);
});

test('a roster has 1 to 40 characters', () => {
  const sizes = [0, 1, 40, 41].map((size) => ownRoster(new Array(size).fill(profile))?.length);
  expect(sizes).toEqual([undefined, 1, 40, undefined]);
});

test('only what the catalogue tracks is kept, in a fixed order', () => {
  const readings = allowanceReadings({
    membership: { readAt: NOW, endsAt: null, plan: 'gold' },
    shopPurchases: [{ id: 7, bought: 1, resetAt: NOW, readAt: NOW }],
    tickets: [{ ...ticket, id: 999 }, ticket],
  });
  expect(JSON.stringify(readings)).toBe(
    JSON.stringify({
      tickets: [ticket],
      shopPurchases: [],
      membership: { endsAt: null, readAt: NOW },
    }),
  );
});

test('merging keeps the later reading of each thing', () => {
  const known: AllowanceReadings = {
    tickets: [ticket, { ...ticket, id: 9, count: 1 }],
    kinahToday: { amount: 5, readAt: NOW },
    dailyMissions: { taken: 1, readAt: NOW },
  };
  const next: AllowanceReadings = {
    tickets: [
      { ...ticket, id: 8, count: 7 },
      { ...ticket, count: 2 },
      { ...ticket, id: 9, count: 0, readAt: NOW - 1 },
    ],
    kinahToday: { amount: 6, readAt: NOW },
    dailyMissions: { taken: 0, readAt: NOW - 1 },
  };
  expect(mergeAllowanceReadings(known, next)).toEqual({
    tickets: [
      { ...ticket, count: 2 },
      { ...ticket, id: 8, count: 7 },
      { ...ticket, id: 9, count: 1 },
    ],
    kinahToday: { amount: 6, readAt: NOW },
    dailyMissions: { taken: 1, readAt: NOW },
  });
});

test.each<[string, previous: number, again: number, change: object, boolean]>([
  ['four minutes later', NOW, NOW + 4 * MINUTE, {}, true],
  ['five minutes later', NOW, NOW + 5 * MINUTE, {}, false],
  ['with another value', NOW, NOW + MINUTE, { count: 2 }, false],
  ['identical, long ago', NOW - 900 * MINUTE, NOW - 900 * MINUTE, {}, true],
  ['after a reset in between', Date.UTC(2027, 6, 2, 6, 59), Date.UTC(2027, 6, 2, 7, 1), {}, false],
])('read again %s', (_, readAt, again, change, rereadOnly) => {
  const before = { tickets: [{ ...ticket, readAt }] };
  const after = { tickets: [{ ...ticket, ...change, readAt: again }] };
  expect(allowanceRereadOnly(before, after, Math.max(again, readAt))).toBe(rereadOnly);
});
