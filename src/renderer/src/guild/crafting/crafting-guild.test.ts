import { expect, test } from 'vitest';
import { guildPanel } from '../../backend/functions/guild-panel';
import { craftingGuild, isClaimable, knownRecipes, professionCoverage } from './crafting-guild';

const guildOf = ({ members, ...panel }: Record<string, unknown>) =>
  craftingGuild({ ...guildPanel.data.read(panel), members: guildPanel.roster.read(members) });

const member = (name: string, skill: number, profession = 'Tailoring', recipeCount = 0) => ({
  name,
  profile: {
    professions: [{ name: profession, skill, max: 300, recipeCount }, { name: 'Odd' }],
  },
});

test.each([
  [{ members: [], craftingRequests: [] }, true],
  [{ members: [] }, false],
  [{ members: [], craftingRequests: [], craftingUsable: false }, false],
  [{ members: [], craftingUsable: 'yes' }, false],
])('%j: usable for crafting is %s', (panel, usable) => {
  expect(guildOf(panel).craftingUsable).toBe(usable);
});

test('a panel is read whatever is in it', () => {
  const members = [null, { name: 7 }, { name: 'Bare' }, member('Wren', 12)];
  expect(
    guildOf({ members, craftingRequests: [{ id: 'a' }, null], battleNetLinked: 1 }),
  ).toMatchObject({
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
  const sent = {
    id: 'a',
    itemName: 'Bag',
    status: 'open',
    quantity: '2',
    note: '  ',
    at: Number.NaN,
    finishStep: 'elsewhere',
    viewerPart: 'asked',
  };
  const [request] = guildOf({ members: [], craftingRequests: [sent] }).requests;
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

const { members } = guildOf({
  members: [
    member('Wren', 299),
    member('Érik', 300, 'Tailoring', 1),
    member('Anselm', 299),
    member('Tuck', 5, 'Jewelcrafting', 4),
  ],
});
const recipes = [{ profession: 'Tailoring', names: ['Robe', 'Bag'] }];
const details = guildPanel.memberDetails.read({
  page: [
    { name: 'e\u0301RIK', characterId: 'c1', recipes },
    { name: 'Wren', recipes: [{ profession: 'Tailoring', names: ['Bag'] }] },
  ],
}).rows;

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
