import { expect, test } from 'vitest';
import { guildPanel } from '../../backend/functions/guild-panel';
import { members } from '../../backend/functions/members';
import {
  characterSummary,
  gameValueLabel,
  knownRecipes,
  memberTalents,
  professionNames,
  talentsByMember,
} from './roster-entries';

const row = { membershipId: 'm', characterId: 'c', characterName: 'Wren', status: 'active' };
const entry = (fields: object) => members.entry.read({ ...row, ...fields })!;

test('a member needs ids, a name and a known status', () => {
  for (const wrong of [null, { ...row, membershipId: 1 }, { ...row, status: 'toString' }]) {
    expect(members.entry.read(wrong)).toBeNull();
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
  const roster = [member('Érik', 1), member('ÉRIK', '2'), { name: 'Bare', profile: null }];
  const talents = talentsByMember({ members: guildPanel.roster.read(roster) });
  expect(talents.size).toBe(1);
  const found = { trees: [{ name: 'Fire', points: 0 }], fetchedAt: 5 };
  expect(memberTalents(talents, 'e\u0301rik')).toEqual(found);
  expect(memberTalents(talents, 'Bare')).toBeNull();
});

test('counts and recipes survive odd answers', () => {
  const counts = members.counts.read({ all: 3, active: 'x' });
  expect(counts).toMatchObject({ all: 3, active: 0, unlinked: 0 });
  const recipes = [
    { profession: 'A', names: ['x'] },
    { names: [] },
    { profession: 'A', names: [1] },
  ];
  expect([...knownRecipes(members.recipes.read(recipes))]).toEqual([['A', []]]);
});
