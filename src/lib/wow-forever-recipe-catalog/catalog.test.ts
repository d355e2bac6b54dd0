import { QueryClient } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import {
  catalogFor,
  catalogItem,
  catalogLoaders,
  craftedItem,
  professionImage,
  qualityTextColor,
  type RecipeCatalog,
  recipeCatalogQuery,
  recipeNamed,
} from './catalog';

const cache = new QueryClient();
const load = (profession: string) => cache.fetchQuery(recipeCatalogQuery(profession));

test('every profession has its catalogue, however it is written', async () => {
  expect([...catalogLoaders.keys()].sort().join(' ')).toBe(
    'alchemy blacksmithing cooking enchanting engineering first-aid fishing herbalism leatherworking mining skinning tailoring',
  );
  const firstAid = await load('First Aid');
  expect(firstAid).toHaveProperty('recipes');
  expect(await load('FIRST-AID')).toBe(firstAid);
  expect(catalogFor(new Map([['first-aid', firstAid!]]), 'first aid')).toBe(firstAid);
  expect(await load('Jewelcrafting')).toBeNull();
  expect(await load('constructor')).toBeNull();
});

test('a recipe is found by its exact name, with what it makes', async () => {
  const alchemy = await load('Alchemy');
  const elixir = recipeNamed(alchemy, 'Arcane Elixir');
  expect(craftedItem(alchemy, elixir)).toEqual(['Arcane Elixir', 'common', 134810]);
  expect(recipeNamed(alchemy, 'arcane elixir')).toBeNull();
  expect(recipeNamed(alchemy, 'toString')).toBeNull();

  const enchanting = await load('Enchanting');
  const impact = recipeNamed(enchanting, 'Enchant 2H Weapon - Greater Impact');
  expect(impact?.[4]).toBe(135913);
  expect(craftedItem(enchanting, impact)).toBeNull();
  expect(catalogItem(enchanting, 11178)?.[0]).toBe('Large Radiant Shard');
});

test('an item that the catalogue lacks is none', () => {
  const catalog: RecipeCatalog = { recipes: { Draught: ['Draughts', 7, 1, [], 0] }, items: {} };
  expect(craftedItem(catalog, recipeNamed(catalog, 'Draught'))).toBeNull();
  expect(craftedItem(null, recipeNamed(null, 'Draught'))).toBeNull();
});

test.each([
  ['rare', '#3a9bff'],
  ['epic', '#c58bff'],
  ['heirloom', '#00ccff'],
  ['valueOf', undefined],
  [null, undefined],
])('%s names are written in %s', (quality, color) => {
  expect(qualityTextColor(quality)).toBe(color);
});

test('professions have their pictures', () => {
  expect(professionImage('First Aid')).toMatch(/sealofsacrifice/);
  expect(professionImage('Jewelcrafting')).toBeUndefined();
});
