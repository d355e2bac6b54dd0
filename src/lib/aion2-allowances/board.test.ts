import { expect, test } from 'vitest';
import { aion2AllowanceByKey } from '@/shared/aion2-allowances/catalog';
import type { AllowanceReadings } from '@/shared/readings/aion2-allowances';
import {
  type AllowanceStanding,
  aion2AllowanceBoard,
  aion2AllowanceOverview,
  aion2AllowanceStanding,
  type BoardCharacter,
} from './board';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
/** A Monday, one hour after the daily reset of the global regions; the weekly one is on Wednesday. */
const NOW = Date.UTC(2027, 2, 1, 8);
const RESET = NOW - HOUR;
const NEXT_DAY = RESET + DAY;
const NEXT_WEEK = RESET + 2 * DAY;

const ticket = (id: number, count: number, readAt: number): AllowanceReadings => ({
  tickets: [{ id, count, bonus: 0, readAt }],
});
const FORTRESS = 102;
const FORGE = 90_000_001;

test.each<[string, string, AllowanceReadings, Partial<AllowanceStanding> | null]>([
  ['unread', 'nightmare', {}, null],
  [
    'two daily refills reach the cap',
    'abandonedBalaurFortress',
    ticket(FORTRESS, 5, RESET - DAY - 1),
    { value: 7, projected: true, status: 'wasting', resetsAt: NEXT_DAY },
  ],
  [
    'a daily count above its cap stays',
    'abandonedBalaurFortress',
    ticket(FORTRESS, 9, RESET - 1),
    { value: 9, projected: true, status: 'wasting' },
  ],
  [
    'a reading of the reset itself comes after it',
    'abandonedBalaurFortress',
    ticket(FORTRESS, 5, RESET),
    { value: 5, projected: false, status: 'available' },
  ],
  [
    'a weekly grant takes the place of what was left',
    'abyssalForge',
    ticket(FORGE, 0, NOW - 7 * DAY),
    { value: 4, projected: true, status: 'open', resetsAt: NEXT_WEEK },
  ],
  [
    'a full weekly count loses nothing',
    'abyssalForge',
    ticket(FORGE, 4, NOW),
    { value: 4, status: 'open' },
  ],
  ['a spent weekly count', 'abyssalForge', ticket(FORGE, 0, NOW), { status: 'done' }],
  [
    'a full timer has no reset to wait for',
    'nightmare',
    ticket(4, 14, NOW - 9 * DAY),
    { value: 14, projected: false, status: 'wasting', resetsAt: undefined },
  ],
  [
    'money earned before the reset',
    'kinahCap',
    { kinahToday: { amount: 1_000_000, readAt: RESET - 1 } },
    { value: 0, projected: true, status: 'open', resetsAt: NEXT_DAY },
  ],
  [
    "the game's own limit is the goal",
    'abyssPoints',
    { abyssPointsWeek: { points: 700, limit: 700, readAt: NOW } },
    { limit: 700, status: 'done', resetsAt: NEXT_WEEK },
  ],
  [
    'the tracks of a pass count together, those without a limit not at all',
    'daevaPass',
    {
      daevaPass: [
        { passId: 7, weekXp: 900, totalXp: 900, readAt: NOW },
        { passId: 10_044, weekXp: 20_000, totalXp: 20_000, readAt: NOW - 2 },
        { passId: 10_045, weekXp: 15_000, totalXp: 15_000, readAt: NOW - 1 },
      ],
    },
    { value: 35_000, limit: 65_000, status: 'open', readAt: NOW - 1 },
  ],
  [
    'a pass without such tracks',
    'daevaPass',
    { daevaPass: [{ passId: 7, weekXp: 900, totalXp: 900, readAt: NOW }] },
    null,
  ],
  [
    'a purchase keeps its own reset',
    'odylePurchase',
    { shopPurchases: [{ id: 100_134, bought: 3, resetAt: NOW + 1, readAt: RESET - 9 * DAY }] },
    { value: 3, projected: false, resetsAt: NOW + 1 },
  ],
  [
    'a purchase that the shop has forgotten',
    'odylePurchase',
    { shopPurchases: [{ id: 100_134, bought: 20, resetAt: NOW, readAt: NOW - DAY }] },
    { value: 0, projected: true, status: 'open', resetsAt: NEXT_WEEK },
  ],
])('%s', (_, key, readings, expected) => {
  const standing = aion2AllowanceStanding(aion2AllowanceByKey(key)!, readings, 'eu', NOW);
  if (expected) expect({ resetsAt: undefined, ...standing }).toMatchObject(expected);
  else expect(standing).toBeNull();
});

function character(
  name: string,
  readings: AllowanceReadings,
  profile: Partial<BoardCharacter['profile']> = {},
): BoardCharacter {
  return { key: name, profile: { name, serverId: 1301, ...profile }, readings };
}

const board = (characters: BoardCharacter[], hidden: string[] = []) =>
  aion2AllowanceBoard({ characters, now: NOW, region: () => 'eu', hidden: new Set(hidden) });

const limitOf = (characters: BoardCharacter[]) =>
  board(characters).characters[0]?.standings.find(
    ({ allowance }) => allowance.key === 'odyleEnergy',
  )?.limit;

test('the latest word on the membership counts for all characters', () => {
  const odyle = ticket(60_000_001, 10, NOW);
  const paid = (endsAt: number | null, readAt: number) =>
    character('Payer', { membership: { endsAt, readAt } }, { serverId: 1302 });
  const player = character('Player', odyle, { lastOnlineAt: NOW });
  expect(limitOf([player, paid(NOW + 1, 5)])).toBe(840);
  expect(limitOf([player, paid(NOW, 5)])).toBe(560);
  expect(limitOf([player, paid(NOW + 1, 5), paid(null, 6)])).toBe(560);
});

test('characters stand by when they played, and lists by what is lost first', () => {
  const shown = board([
    character('Unread', {}, { lastOnlineAt: NOW }),
    character('Later', { ...ticket(4, 14, NOW), kinahToday: { amount: 5, readAt: NOW } }),
    character('Éowyn', { ...ticket(FORTRESS, 7, NOW) }, { lastOnlineAt: 9 }),
    character('Eagle', { ...ticket(FORGE, 2, NOW) }, { lastOnlineAt: 9 }),
    character('Young', { ...ticket(4, 14, NOW) }, { lastOnlineAt: 10, level: 44 }),
  ]);
  const names = shown.characters.map(({ character: { key } }) => key);
  expect(names).toEqual(['Young', 'Eagle', 'Éowyn', 'Later', 'Unread']);
  const entries = (list: typeof shown.open) =>
    list.map((entry) => `${entry.character?.key} ${entry.standing.allowance.key}`);
  expect(entries(shown.wasting)).toEqual(['Éowyn abandonedBalaurFortress', 'Later nightmare']);
  expect(entries(shown.open)).toEqual(['Later kinahCap', 'Eagle abyssalForge']);

  const { columns, rows } = aion2AllowanceOverview(shown);
  expect(columns.map(({ character: { key } }) => key)).toEqual(names.slice(0, 4));
  expect(
    rows.map(({ allowance, cells }) => [allowance.key, cells.map((cell) => cell?.value)]),
  ).toEqual([
    ['nightmare', [undefined, undefined, undefined, 14]],
    ['abyssalForge', [undefined, 2, undefined, undefined]],
    ['abandonedBalaurFortress', [undefined, undefined, 7, undefined]],
    ['kinahCap', [undefined, undefined, undefined, 5]],
  ]);
});

test('a server shows what its latest unlocked character saw, and nothing that is hidden', () => {
  const keys = (name: string, count: number, readAt: number, profile = {}) =>
    character(name, { ...ticket(1, count, readAt), dailyMissions: { taken: 1, readAt } }, profile);
  const characters = [
    keys('First', 3, 7, { lastOnlineAt: 2 }),
    keys('Same time', 4, 7, { lastOnlineAt: 1 }),
    keys('Locked', 5, 8, { level: 12 }),
    keys('Elsewhere', 6, 1, { serverId: 1302 }),
  ];
  const values = (hidden: string[]) =>
    board(characters, hidden).servers.map(({ serverId, standings }) => [
      serverId,
      ...standings.map(({ value, readAt }) => [value, readAt]),
    ]);
  expect(values([])).toEqual([
    [1301, [3, 7], [0, 8]],
    [1302, [6, 1], [0, 1]],
  ]);
  expect(values(['dailyMissions', 'nothing'])).toEqual([
    [1301, [3, 7]],
    [1302, [6, 1]],
  ]);
});
