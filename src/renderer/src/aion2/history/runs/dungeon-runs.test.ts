import { expect, test, vi } from 'vitest';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight, MeterRow } from '@/shared/fights/aion2-fight-entries';
import {
  entryFights,
  type FightRun,
  fightOutcome,
  historyEntries,
  keptEntries,
  placedEntries,
  RUN_GAP_MS,
  runBosses,
  runDeaths,
  runRanking,
  runTotals,
} from './dungeon-runs';

vi.stubGlobal('navigator', { language: 'en' });

/** Two bosses of one dungeon, one of another, one of none, a common monster and a dummy. */
const TORUK = 2300104;
const ISHKA = 2300108;
const LUDRA = 2301014;
const KERNON = 400;
const BOAR = 500;
const DUMMY = 600;

const NPC = { icon: null, level: null, subType: null, named: false };
const CATALOG: CombatCatalog = {
  skills: {},
  effects: {},
  npcs: {
    ...Object.fromEntries(
      [TORUK, ISHKA, LUDRA, KERNON].map((code) => [code, { ...NPC, name: 'Boss', boss: true }]),
    ),
    [BOAR]: { ...NPC, name: 'Boar', boss: false },
    [DUMMY]: { ...NPC, name: 'Training Scarecrow', boss: false },
  },
};

const MINUTE = 60_000;

function detailOf(targetCode: number | null, hpLast: number | null, deaths?: number[]) {
  const target = { key: 't1', templateCode: targetCode, hpLast };
  const actor = { key: 'a', ...(deaths && { deaths: deaths.map((atMs) => ({ atMs })) }) };
  return { targets: [target], primaryTargetKey: 't1', actors: [actor] } as unknown as CombatDetail;
}

/** A fight of a minute that began at this minute, with what was left of its target. */
function fight(
  at: number,
  targetCode: number | null,
  hpLast: number | null = 0,
  fields: Partial<MeterFight> = {},
): MeterFight {
  return {
    sourceKey: `${at}`,
    uploadId: null,
    scope: 'party',
    startedAt: at * MINUTE,
    durationMs: MINUTE,
    damage: 600,
    dps: 10,
    members: [],
    partial: false,
    detail: detailOf(targetCode, hpLast),
    targetCode,
    live: false,
    ...fields,
  };
}

/** The entries of a list, each run as the minutes at which its fights began. */
function grouped(fights: MeterFight[], catalog: CombatCatalog | null = CATALOG) {
  return historyEntries(fights, catalog).map((entry) =>
    entry.kind === 'fight'
      ? entry.fight.sourceKey
      : entry.run.pulls.map((pull) => Number(pull.fight.sourceKey)),
  );
}

function runOf(...fights: MeterFight[]): FightRun {
  const [entry] = historyEntries(fights, CATALOG);
  if (entry?.kind !== 'run') throw new Error('These fights make no run.');
  return entry.run;
}

const gap = 1 + RUN_GAP_MS / MINUTE;

test.each<[string, MeterFight[], (string | number[])[]]>([
  ['half an hour apart', [fight(0, TORUK), fight(gap, ISHKA)], [[0, gap]]],
  [
    'longer apart',
    [fight(0, TORUK), fight(gap, ISHKA, 0, { startedAt: gap * MINUTE + 1 })],
    [[0], [gap]],
  ],
  ['in another dungeon', [fight(0, TORUK), fight(2, LUDRA), fight(4, ISHKA)], [[0], [2], [4]]],
  ['after a wipe', [fight(0, TORUK, 9), fight(2, TORUK)], [[0, 2]]],
  ['after a kill', [fight(0, TORUK), fight(2, TORUK, 9)], [[0], [2]]],
  ['with others between', [fight(0, TORUK), fight(2, BOAR), fight(4, ISHKA)], [[0, 2, 4]]],
  ['with others after', [fight(0, TORUK), fight(2, BOAR)], [[0], '2']],
  ['with a dummy between', [fight(0, TORUK), fight(2, DUMMY), fight(4, ISHKA)], [[0, 4], '2']],
  [
    'with the latest first',
    [fight(9, BOAR, 0, { live: true }), fight(4, ISHKA), fight(0, TORUK)],
    ['9', [0, 4]],
  ],
])('fights of a dungeon %s are grouped', (_how, fights, entries) => {
  expect(grouped(fights)).toEqual(entries);
});

test.each<[string, MeterFight, string | null]>([
  ['dead', fight(0, TORUK, 0), 'kill'],
  ['standing', fight(0, TORUK, 5, { endReason: 'combat-ended' }), 'wipe'],
  ['standing in a backup', fight(0, TORUK, 5), 'wipe'],
  ['not read', fight(0, TORUK, null), null],
  ['not read, but defeated', fight(0, TORUK, null, { endReason: 'boss-defeated' }), 'kill'],
  ['standing when the capture broke off', fight(0, TORUK, 5, { endReason: 'interrupted' }), null],
  ['still fought', fight(0, TORUK, 5, { live: true }), null],
  ['no boss', fight(0, BOAR, 0), null],
])('a target that is %s', (_how, tested, outcome) => {
  expect(fightOutcome(tested, CATALOG)).toBe(outcome);
});

test('tries are numbered, and the kill stands for the boss', () => {
  const run = runOf(fight(0, TORUK, 9), fight(2, TORUK, 9), fight(4, TORUK), fight(6, ISHKA, null));
  expect(run.pulls.map(({ attempt, tries }) => [attempt, tries])).toEqual([
    [1, 3],
    [2, 3],
    [3, 3],
    [1, 1],
  ]);
  expect(runBosses(run).map(({ shown, wipes }) => [shown.attempt, wipes])).toEqual([
    [3, 2],
    [1, 0],
  ]);
  expect(runTotals(run)).toMatchObject({
    runMs: 7 * MINUTE,
    combatMs: 4 * MINUTE,
    damage: 2400,
    dps: 10,
    bosses: 2,
    bossesKilled: 1,
    dungeonBosses: 3,
    wipes: 2,
    unknown: 1,
  });
});

test('a field boss that dies between two tries clears no dungeon', () => {
  const run = runOf(fight(0, LUDRA, 9), fight(2, KERNON), fight(4, LUDRA, 9));
  expect(runTotals(run)).toMatchObject({ bossesKilled: 0, dungeonBosses: 1, wipes: 2 });
});

test('without the catalogue there are runs, but no bosses', () => {
  const fights = [fight(0, TORUK), fight(2, ISHKA)];
  expect(grouped(fights, null)).toEqual([[0, 2]]);
  const [entry] = historyEntries(fights, null);
  expect(entry?.kind === 'run' && runTotals(entry.run)).toMatchObject({ bosses: 0, unknown: 0 });
});

test.each<[string, (CombatDetail | null)[], ReturnType<typeof runDeaths>]>([
  ['no detail', [null], { count: null, complete: false }],
  ['nobody read', [detailOf(1, 0)], { count: null, complete: false }],
  ['everybody read', [detailOf(1, 0, []), detailOf(1, 0, [])], { count: 0, complete: true }],
  ['some read', [detailOf(1, 0, [5, 9]), null], { count: 2, complete: false }],
])('deaths of a run with %s', (_what, details, deaths) => {
  const pulls = details.map((detail) => ({ fight: fight(0, TORUK, 0, { detail }) }));
  expect(runDeaths({ pulls } as FightRun)).toEqual(deaths);
});

test('the ranking adds up each player', () => {
  const row = (name: string, damage: number | null, fields: Partial<MeterRow> = {}) =>
    ({ key: name, name, classId: 'cleric', damage, ...fields }) as MeterRow;
  const run = runOf(
    fight(0, TORUK, 0, { members: [row('Ana', 100, { level: 45 }), row('Ben', 300)] }),
    fight(2, ISHKA, 0, { members: [row('Ana', 500, { own: true }), row('Ben', null)] }),
  );
  expect(runRanking(run)).toEqual([
    expect.objectContaining({
      name: 'Ana',
      damage: 600,
      dps: 5,
      share: 50,
      bar: 100,
      level: 45,
      own: true,
    }),
    expect.objectContaining({ name: 'Ben', damage: 300, dps: 2.5, share: 25, bar: 50, own: false }),
  ]);
});

test('places filter entries, but never the running fight', () => {
  const entries = historyEntries(
    [
      fight(90, BOAR, 0, { live: true }),
      fight(80, DUMMY),
      fight(70, BOAR),
      fight(4, ISHKA),
      fight(0, TORUK),
    ],
    CATALOG,
  );
  const at = (place: Parameters<typeof placedEntries>[1]) =>
    entryFights(placedEntries(entries, place, CATALOG)).map(({ sourceKey }) => sourceKey);
  expect(at('any')).toEqual(['90', '80', '70', '4', '0']);
  expect(at('dungeon')).toEqual(['90', '4', '0']);
  expect(at('world')).toEqual(['90', '70']);
  expect(at('practice')).toEqual(['90', '80']);
  const oneOfRun = entryFights(entries).filter(({ sourceKey }) => sourceKey === '0');
  expect(entryFights(keptEntries(entries, new Set(oneOfRun)))).toHaveLength(2);
});
