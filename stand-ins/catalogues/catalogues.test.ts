import { expect, test } from 'vitest';
import { catalogLoaders, type RecipeCatalog } from '@/lib/wow-forever-recipe-catalog/catalog';
import { wowTalentClasses } from '@/lib/wow-talents/game-rules';
import { sampleRecipes } from './sample-recipes';
import { sampleTalentCatalog } from './sample-talents';

function checkRecipes({ recipes, items }: RecipeCatalog) {
  const used = new Set<string>();
  const names = Object.keys(recipes).map((name) => name.toLowerCase());
  expect(new Set(names).size).toBe(names.length);
  for (const [name, recipe] of Object.entries(recipes)) {
    const [category, created, yields, reagents, icon] = recipe;
    expect(recipe, name).toHaveLength(5);
    expect(category && yields >= 1 && reagents.length > 0, name).toBe(true);
    expect(icon === 0, name).toBe(created !== 0);
    const ids = reagents.map(([id]) => id);
    expect(new Set([...ids, created]).size, name).toBe(ids.length + 1);
    for (const id of [...ids, created]) used.add(String(id));
  }
  for (const [id, item] of Object.entries(items)) {
    expect(item).toHaveLength(3);
    expect(used, item[0]).toContain(id);
  }
}

test.each([...catalogLoaders.keys()])('the recipes of %s are well formed', async (profession) => {
  checkRecipes(await catalogLoaders.get(profession)!());
  const samples = sampleRecipes(profession);
  expect(Object.keys(samples.recipes).length).toBeGreaterThan(2);
  checkRecipes(samples);
});

test.each(wowTalentClasses)('the sample talents of a %s fill three trees', (classSlug) => {
  const { trees } = sampleTalentCatalog('launch-2026-11-04', classSlug);
  expect(trees).toHaveLength(3);
  const names = trees.flatMap(({ talents }) => talents.map(({ name }) => name));
  expect(new Set(names).size).toBe(names.length);
  for (const { talents } of trees) {
    const cells = talents.map(({ row, column }) => `${row} ${column}`);
    expect(new Set(cells).size).toBe(talents.length);
    expect(talents.filter(({ row }) => row === 7)).toHaveLength(1);
    for (const { prerequisite, maxRank, ranks, column } of talents) {
      expect(ranks).toHaveLength(maxRank);
      expect(column).toBeLessThanOrEqual(4);
      if (prerequisite) expect(talents.map(({ id }) => id)).toContain(prerequisite);
    }
  }
});
