/*
 * Runs the item schemas on small inputs and compares what they return, since parsing also trims,
 * fills defaults, drops unknown keys and reshapes recipes. Recipe cases go through one helper that
 * boils the parsed source down to short strings, so that differently written recipes can be
 * compared at a glance.
 */
import { expect, test } from 'vitest';
import {
  catalogDetailSchema,
  itemLevelFilterSchema,
  itemRecordSchema,
  itemSearchSchema,
} from './item-schemas';
import { itemSourceSchema } from './item-source-schema';

const search = (fields: object) =>
  itemSearchSchema.safeParse({ gameSlug: 'wow-forever', ...fields });

// The category has spaces around it, which its pattern doesn't allow, so this passes only if
// trimming comes before the pattern.
test('a search sorts by rarity unless it says otherwise', () => {
  expect(search({ search: ' a\u0000xe ', category: ' trade-goods ' }).data).toEqual({
    gameSlug: 'wow-forever',
    search: 'axe',
    category: 'trade-goods',
    sort: 'rarity',
    order: 'desc',
  });
});

test.each([
  { search: 'a'.repeat(101) },
  { category: 'Armor' },
  { category: 'trade goods' },
  { rarity: 'shiny' },
  { patchDate: '2026-1-01' },
  { gameSlug: 'chess' },
])('a search is refused with %o', (fields) => {
  expect(search(fields).success).toBe(false);
});

// A level out of range isn't cut down to the nearest bound: 121 reads as 0, not 120.
test.each([
  [{ level: 120 }, 120],
  [{ level: 121 }, 0],
  [{ level: 'ten' }, 0],
  [{}, 0],
])('the level filter %o reads as %i', (filter, level) => {
  expect(itemLevelFilterSchema.parse(filter)).toEqual({ level });
});

const [a, b, c] = ['A', 'B', 'C'].map((name, index) => ({ id: index, name })) as [
  { id: number; name: string },
  { id: number; name: string },
  { id: number; name: string },
];

/**
 * Adds the id and name that a source must have, so that a case states just its recipe fields.
 */
function recipe(fields: object) {
  const { recipeInputGroups, recipeInputItems, recipeOutputItems } = itemSourceSchema.parse({
    id: 42,
    name: 'Recipe',
    ...fields,
  });
  // An item without a quantity gives its bare name, so "C3" and "C" tell a counted input from an
  // uncounted one.
  const counted = (items: typeof recipeInputItems) =>
    items.map(({ name, quantity }) => `${name}${quantity ?? ''}`).join(' ');
  const { productItem, comboProductItem, comboProbability } = recipeOutputItems;
  return {
    groups: recipeInputGroups.map(counted),
    inputs: counted(recipeInputItems),
    output: [productItem?.name, comboProductItem?.name, comboProbability],
  };
}

const nothing = [undefined, undefined, undefined];

// Columns are the case's name, the recipe fields, the groups, the flattened inputs and the output.
// A group with two items, such as "A1 B2", is a choice between them, while separate groups are all
// needed.
test.each([
  ['nothing', {}, [], '', nothing],
  [
    'a dish',
    {
      cookingRecipeInputItems: [
        { item: a, quantity: 2 },
        { item: b, quantity: 1 },
      ],
      cookingRecipeOutputItems: [c, a],
    },
    ['A2', 'B1'],
    'A2 B1',
    ['C', undefined, undefined],
  ],
  [
    'choices',
    {
      recipeInputItems: [
        [
          { item: a, count: 1 },
          { item: b, count: 2 },
        ],
        [{ item: c, count: 3 }],
      ],
      recipeOutputItems: { productItem: a, comboProductItem: b, comboProbability: 5 },
    },
    ['A1 B2', 'C3'],
    'A1 B2 C3',
    ['A', 'B', 5],
  ],
  [
    'a craft that never succeeds beyond measure',
    {
      recipeInputItems: [a, b],
      recipeOutputItems: { resultItem: c, criticalResultItem: a, criticalSuccessRate: 0 },
    },
    ['A', 'B'],
    'A B',
    ['C', undefined, 0],
  ],
  [
    'a craft that may',
    { recipeOutputItems: { resultItem: c, criticalResultItem: a, criticalSuccessRate: 0.1 } },
    [],
    '',
    ['C', 'A', 0.1],
  ],
])('a source with %s', (_name, fields, groups, inputs, output) => {
  expect(recipe(fields)).toEqual({ groups, inputs, output });
});

// The source's numeric id 7 has to come out as the text "7", and stats may have two or three
// entries.
test('an item in detail has its sources with the fields of its game', () => {
  const gameSpecific = {
    slot: 'Head',
    stats: [
      ['Armor', 12],
      ['Spirit', 3, true],
    ],
    itemIsDroppedByNpcs: [{ id: 7, name: 'Krao', unknown: 1 }],
    unknown: 1,
  };
  const items = [{ internalKey: 'hood', name: 'Hood', gameSpecific }];
  const [item] = catalogDetailSchema.parse({ items }).items;
  expect(item?.gameSpecific?.itemIsDroppedByNpcs?.[0]).toMatchObject({ id: '7', name: 'Krao' });
  expect(item?.gameSpecific?.stats).toEqual(gameSpecific.stats);
  expect(item?.gameSpecific).not.toHaveProperty('unknown');
});

// The first two cases lose their undeclared keys. In the third, professions is a text instead of a
// list, so the open map takes it and skill stays.
test.each([
  [[{ type: 'level', value: 40, extra: 1 }], [{ type: 'level', value: 40 }]],
  [{ professions: ['Mining'], skill: 5 }, { professions: ['Mining'] }],
  [
    { professions: 'Mining', skill: 5 },
    { professions: 'Mining', skill: 5 },
  ],
])('requirements %o', (requirements, read) => {
  const item = { id: '1', internalKey: '1', gameSlug: 'kathana', name: 'Axe', requirements };
  expect(itemRecordSchema.parse(item).requirements).toEqual(read);
});
