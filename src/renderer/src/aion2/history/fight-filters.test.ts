/*
 * Pins down how fights are filtered, ordered, merged and translated into a query for the account.
 * One default fight, a party fight of a minute that starts at local noon, is varied field by
 * field, so a case names only what matters to it. Dates are built in local time throughout, which
 * keeps the results independent of the machine's time zone.
 */
import { expect, test, vi } from 'vitest';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight, MeterRow } from '@/shared/fights/aion2-fight-entries';
import {
  accountHistoryFilters,
  DEFAULT_FIGHT_FILTERS,
  type FightFilters,
  fightClassOptions,
  fightTargetOptions,
  historyDate,
  keptFights,
  visibleFights,
} from './fight-filters';

// Gives code that reads the browser's language a fixed answer. Imports are hoisted, so this runs
// after the modules load but before the first test.
vi.stubGlobal('navigator', { language: 'en' });

const NPC = { icon: null, level: null, subType: null, named: false, boss: true };
const CATALOG: CombatCatalog = { skills: {}, effects: {}, npcs: { 7: { ...NPC, name: 'Ludra' } } };

/**
 * The cast hides that the other fields of a row are absent; a test that reaches code reading more
 * of them has to add them here.
 */
const player = (name: string | null, classId: string | null = null) =>
  ({ key: 'own', name, classId }) as MeterRow;

/**
 * Months count from 0, so this is 10 May 2026. Noon lies well inside the day, away from the limits
 * tested below.
 */
const NOON = new Date(2026, 4, 10, 12).getTime();

function fight(fields: Partial<MeterFight> = {}): MeterFight {
  return {
    sourceKey: 'a',
    uploadId: null,
    scope: 'party',
    startedAt: NOON,
    durationMs: 60_000,
    damage: 1,
    dps: 1,
    members: [player('Mira', 'cleric')],
    partial: false,
    detail: null,
    targetCode: 7,
    live: false,
    ...fields,
  };
}

/**
 * Goes through `visibleFights` with a single fight, so a live one passes whatever the filters say.
 */
const passes = (tested: Partial<MeterFight>, filters: Partial<FightFilters>) =>
  visibleFights([fight(tested)], { ...DEFAULT_FIGHT_FILTERS, ...filters }, CATALOG).length === 1;

/**
 * The first moment of 11 May: already outside `dateTo` 10 May, and just inside `dateFrom` 11 May.
 */
const midnight = new Date(2026, 4, 11).getTime();

// Some rows rest on less obvious rules. A date in another notation is ignored instead of excluding
// fights, a fight without a start fails any date limit, and search finds "30" inside code 2301.
test.each<[boolean, Partial<FightFilters>, Partial<MeterFight>]>([
  [true, { dateTo: '2026-05-10' }, { startedAt: midnight - 1 }],
  [false, { dateTo: '2026-05-10' }, { startedAt: midnight }],
  [true, { dateFrom: '2026-05-11' }, { startedAt: midnight }],
  [false, { dateFrom: '2026-05-12', dateTo: '2026-05-10' }, {}],
  [false, { dateTo: '2026-05-10' }, { startedAt: null }],
  [true, { dateTo: '10.05.2020' }, {}],
  [true, { search: '  LUD ' }, {}],
  [true, { search: 'mir' }, {}],
  [true, { search: '30' }, { targetCode: 2301 }],
  [false, { search: 'ludra' }, { targetCode: null }],
  [true, { search: '   ' }, {}],
  [true, { target: '7' }, {}],
  [false, { target: '7' }, { targetCode: null }],
  [true, { target: 'unknown' }, { targetCode: null }],
  [false, { target: 'unknown' }, {}],
  [false, { classId: 'ranger' }, {}],
  [true, { quality: 'partial' }, { partial: true }],
  [false, { quality: 'complete' }, { partial: true }],
  [false, { scope: 'own' }, {}],
  [false, { favoritesOnly: true }, {}],
  [true, { favoritesOnly: true, search: 'nobody' }, { live: true }],
])('passes is %s with %j for %j', (passed, filters, tested) => {
  expect(passes(tested, filters)).toBe(passed);
});

test('the running fight stands first, and those without a start last', () => {
  const early = fight({ startedAt: 1, dps: 5 });
  const late = fight({ startedAt: 2, dps: null });
  const undated = fight({ startedAt: null, dps: 9 });
  const live = fight({ live: true });
  const sorted = (sort: FightFilters['sort']) =>
    visibleFights([undated, early, late, live], { ...DEFAULT_FIGHT_FILTERS, sort });
  // The live fight leads in each order, even where its figures wouldn't put it there.
  expect(sorted('newest')).toEqual([live, late, early, undated]);
  expect(sorted('oldest')).toEqual([live, early, late, undated]);
  // A missing start doesn't count here: the undated fight leads with 9 before 5, and a `dps` of
  // null ranks as -1.
  expect(sorted('dps')).toEqual([live, undated, early, late]);
});

// The party fight lasts 60,000 ms. An own fight belongs to it from 5,000 ms before its start up to
// its very end, both limits included, and only if the player's name is among the members.
test.each([
  [-5000, 'Mira', true],
  [-5001, 'Mira', false],
  [60_000, 'Mira', true],
  [60_001, 'Mira', false],
  [0, 'Somebody', false],
])('an own fight %s ms after the party’s, of %s, is told by it: %s', (after, name, retold) => {
  const party = fight();
  const own = fight({ scope: 'own', startedAt: NOON + after, members: [player(name)] });
  const shown = (filters: Partial<FightFilters>) =>
    visibleFights([party, own], { ...DEFAULT_FIGHT_FILTERS, ...filters });
  expect(shown({}).includes(own)).toBe(!retold);
  // Asking for own fights drops the party fight and turns off the merging, so even a retold one
  // appears.
  expect(shown({ scope: 'own' })).toEqual([own]);
});

test('a party’s fight stands for the own favourite that it tells', () => {
  const party = fight();
  const own = fight({ scope: 'own', favorite: true });
  const other = fight({ startedAt: 1 });
  const matching = visibleFights([party, own, other], {
    ...DEFAULT_FIGHT_FILTERS,
    favoritesOnly: true,
  });
  // The party fight isn't a favorite and fails the filter, so nothing among the passing fights
  // hides the own one.
  expect(matching).toEqual([own]);
  // The own fight isn't listed here, so the party fight with the same start and player is kept in
  // its place. `other` starts decades earlier and stands for nothing.
  expect([...keptFights([party, other], matching)]).toEqual([party]);
});

test('choices come from the list, the most fought target first', () => {
  const codes = [7, 5, 5, null, null, null, 6].map((targetCode) => fight({ targetCode }));
  // Null occurs three times and still comes last. 5 leads with two fights, and the tie between 6
  // and 7 goes to the lower code.
  expect(fightTargetOptions(codes)).toEqual([5, 6, 7, null]);
  const members = ['ranger', null, '', 'cleric', 'ranger'].map((id) => player(null, id));
  // Null and empty class ids are dropped, and the repeated one is offered once.
  expect(fightClassOptions([fight({ members })])).toEqual(['cleric', 'ranger']);
});

test('the account gets only what was chosen', () => {
  const defaults = { search: '', favoritesOnly: false, sort: 'newest' };
  expect(accountHistoryFilters(DEFAULT_FIGHT_FILTERS)).toEqual(defaults);
  // "any" is left out of the query, and `dps` is sent as `newest`.
  expect(accountHistoryFilters({ target: 'any', classId: 'any', sort: 'dps' })).toEqual(defaults);
  // Search text goes out untrimmed, and the last day becomes the midnight after it, so the limit
  // is exclusive.
  expect(
    accountHistoryFilters({
      target: 'unknown',
      classId: 'cleric',
      sort: 'oldest',
      search: ' a',
      quality: 'partial',
      scope: 'own',
      dateFrom: '2026-05-10',
      dateTo: '2026-05-10',
      favoritesOnly: true,
    }),
  ).toEqual({
    search: ' a',
    classId: 'cleric',
    targetTemplateId: 'unknown',
    status: 'partial',
    combatScope: 'own',
    dateFrom: historyDate('2026-05-10'),
    dateTo: midnight,
    favoritesOnly: true,
    sort: 'oldest',
  });
});
