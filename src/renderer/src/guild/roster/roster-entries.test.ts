import { expect, test } from 'vitest';
import {
  characterSummary,
  gameValueLabel,
  knownRecipes,
  memberDirectoryEntries,
  memberDirectoryEntry,
  memberTalents,
  professionNames,
  statusCounts,
  talentsByMember,
} from './roster-entries';

const row = { membershipId: 'm', characterId: 'c', characterName: 'Wren', status: 'active' };
const entry = (fields: object) => memberDirectoryEntry({ ...row, ...fields })!;

test('a member needs ids, a name and a known status', () => {
  for (const wrong of [null, { ...row, membershipId: 1 }, { ...row, status: 'toString' }]) {
    expect(memberDirectoryEntry(wrong)).toBeNull();
  }
  expect(entry({ status: 'unlinked' })).toEqual({
    ...row,
    status: 'unlinked',
    characterClass: null,
    characterSpecialization: null,
    characterLevel: null,
    itemLevel: null,
    wowProfessions: [],
    battleNetProfessions: [],
    isMain: false,
    joinedAt: 0,
    lastActivity: null,
    roles: [],
    username: '',
    imageUrl: null,
    gameSlug: null,
  });
});

test.each([
  [{ wowEquippedItemLevel: 0, wowAverageItemLevel: 310 }, 0],
  [{ wowEquippedItemLevel: '9', wowAverageItemLevel: 310 }, 310],
  [{ wowAverageItemLevel: Number.NaN }, null],
])('%j is item level %s', (levels, itemLevel) => {
  expect(entry(levels).itemLevel).toBe(itemLevel);
});

test('a member on two pages is listed once, where it came first', () => {
  const other = { ...row, membershipId: 'n' };
  const again = { ...row, characterName: 'Later' };
  const pages = [{ page: [row, null] }, { page: 'none' }, null, { page: [other, again] }];
  expect(memberDirectoryEntries(pages).map((one) => one.characterName)).toEqual(['Wren', 'Wren']);
  expect(memberDirectoryEntries(undefined)).toEqual([]);
});

test.each([
  [{ characterLevel: 60, characterClass: 'warrior' }, 'Level 60 · Warrior'],
  [
    { characterClass: 'night_elf', characterSpecialization: 'beast mastery' },
    'Night Elf · Beast Mastery',
  ],
  [{}, ''],
])('%j reads "%s"', (fields, text) => {
  expect(characterSummary(entry(fields))).toBe(text);
});

test('the main professions stand for all', () => {
  const cooking = { name: 'Cooking' };
  const mining = { name: 'Mining', primary: true };
  const wowProfessions = ['Fishing'];
  const names = (battleNetProfessions: object[]) =>
    professionNames(entry({ battleNetProfessions, wowProfessions }));
  expect(names([cooking, mining])).toEqual(['Mining']);
  expect(names([cooking])).toEqual(['Cooking']);
  expect(names([])).toEqual(['Fishing']);
  expect(gameValueLabel('')).toBeNull();
});

test('talents are found by the name, the later member of the same name counts', () => {
  const member = (name: string, points: unknown) => ({
    name,
    profile: { talents: [{ name: 'Fire', points }, { points: 3 }], fetchedAt: 5 },
  });
  const members = [member('Érik', 1), member('ÉRIK', '2'), { name: 'Bare', profile: null }];
  const talents = talentsByMember({ members });
  expect(talents.size).toBe(1);
  const found = { trees: [{ name: 'Fire', points: 0 }], fetchedAt: 5 };
  expect(memberTalents(talents, 'e\u0301rik')).toEqual(found);
  expect(memberTalents(talents, 'Bare')).toBeNull();
  expect(talentsByMember(undefined).size).toBe(0);
});

test('counts and recipes survive odd answers', () => {
  expect(statusCounts(null)).toBeNull();
  expect(statusCounts({ all: 3, active: 'x' })).toMatchObject({ all: 3, active: 0, unlinked: 0 });
  const recipes = [
    { profession: 'A', names: ['x'] },
    { names: [] },
    { profession: 'A', names: [1] },
  ];
  expect([...knownRecipes(recipes)]).toEqual([['A', []]]);
  expect(knownRecipes('x').size).toBe(0);
});
