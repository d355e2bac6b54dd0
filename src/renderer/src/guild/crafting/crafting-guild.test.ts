import { expect, test } from 'vitest';
import {
  craftingGuild,
  craftingRequest,
  isClaimable,
  knownRecipes,
  memberRecipesPage,
  professionCoverage,
} from './crafting-guild';

const member = (name: string, skill: number, profession = 'Tailoring', recipeCount = 0) => ({
  name,
  profile: { professions: [{ name: profession, skill, max: 300, recipeCount }, { name: 'Odd' }] },
});

test.each([
  [{ members: [], craftingRequests: [] }, true],
  [{ members: [] }, false],
  [{ members: [], craftingRequests: [], craftingUsable: false }, false],
  [{ members: [], craftingUsable: 'yes' }, false],
])('%j: usable for crafting is %s', (panel, usable) => {
  expect(craftingGuild(panel)?.craftingUsable).toBe(usable);
});

test('a panel is read whatever is in it', () => {
  for (const panel of [null, 'panel', {}, { members: {} }]) expect(craftingGuild(panel)).toBeNull();
  const members = [null, { name: 7 }, { name: 'Bare' }, member('Wren', 12)];
  expect(
    craftingGuild({ members, craftingRequests: [{ id: 'a' }, null], battleNetLinked: 1 }),
  ).toEqual({
    battleNetLinked: false,
    craftingUsable: true,
    profilesRevision: null,
    members: [
      { name: 'Bare', professions: [] },
      {
        name: 'Wren',
        professions: [{ name: 'Tailoring', skill: 12, max: 300, recipeCount: 0 }],
      },
    ],
    requests: [],
  });
});

test('a request keeps what is sound of it', () => {
  const [request] = craftingRequest({
    id: 'a',
    itemName: 'Bag',
    status: 'open',
    quantity: '2',
    note: '  ',
    at: Number.NaN,
    finishStep: 'elsewhere',
    viewerPart: 'asked',
  });
  expect(request).toMatchObject({
    quantity: 1,
    note: null,
    at: 0,
    finishStep: 'pickup',
    materialsSuppliedBy: 'requester',
    viewerPart: 'asked',
  });
  expect(isClaimable(request!)).toBe(true);
  expect(isClaimable({ ...request!, crafter: 'Wren' })).toBe(false);
  expect(isClaimable({ ...request!, status: 'in_progress' })).toBe(false);
});

test('whatever is no page ends the list of members', () => {
  const end = { members: [], isDone: true, continueCursor: '' };
  for (const answer of [null, {}, { page: 'x', isDone: false }]) {
    expect(memberRecipesPage(answer)).toEqual(end);
  }
  const page = [{ name: 'Wren', recipes: [{ profession: 'Tailoring', names: ['Bag', 3] }, {}] }, 1];
  expect(memberRecipesPage({ page, isDone: false, continueCursor: 'next' })).toEqual({
    members: [
      {
        name: 'Wren',
        characterId: null,
        characterClass: null,
        avatarUrl: null,
        recipes: [{ profession: 'Tailoring', names: ['Bag'] }],
      },
    ],
    isDone: false,
    continueCursor: 'next',
  });
});

const { members } = craftingGuild({
  members: [
    member('Wren', 299),
    member('Érik', 300, 'Tailoring', 1),
    member('Anselm', 299),
    member('Tuck', 5, 'Jewelcrafting', 4),
  ],
})!;
const recipes = [{ profession: 'Tailoring', names: ['Robe', 'Bag'] }];
const details = memberRecipesPage({
  page: [
    { name: 'e\u0301RIK', characterId: 'c1', recipes },
    { name: 'Wren', recipes: [{ profession: 'Tailoring', names: ['Bag'] }] },
  ],
}).members;

test('professions list their crafters, the best first, and what the guild can make', () => {
  const coverage = professionCoverage(members, details);
  expect(coverage).toHaveLength(13);
  expect(coverage[12]).toMatchObject({ name: 'Jewelcrafting', recipeCount: 4 });
  expect(coverage[0]).toEqual({ name: 'Alchemy', crafters: [], recipeCount: 0 });
  const tailoring = coverage.find(({ name }) => name === 'Tailoring')!;
  expect(tailoring.recipeCount).toBe(2);
  expect(tailoring.crafters.map(({ name }) => name)).toEqual(['Érik', 'Anselm', 'Wren']);
  expect(tailoring.crafters[0]?.characterId).toBe('c1');
});

test('a recipe lists everybody who knows it', () => {
  const known = knownRecipes(members, details);
  expect(known.map(({ name, crafters }) => [name, crafters.map((one) => one.name)])).toEqual([
    ['Bag', ['Érik', 'Wren']],
    ['Robe', ['Érik']],
  ]);
});
