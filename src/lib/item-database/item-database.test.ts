/*
 * Checks that an item's colour depends on its game as well as its grade word, with the armory's
 * tones going before the general table for aion-2.
 */
import { expect, test } from 'vitest';
import { aionTone, foreverGrades, itemGradeClass, itemGradeClasses } from './item-grades';

// For aion-2, epic maps to the armory's legend tone, whose text colour equals the general entry
// for rare. Heroic has no tone there and falls back to its general entry.
test.each([
  ['epic', 'wow-forever', itemGradeClasses.epic],
  ['epic', 'aion-2', itemGradeClasses.rare],
  ['legend', 'wow-forever', itemGradeClasses.legend],
  ['heroic', 'aion-2', itemGradeClasses.heroic],
  ['poor', 'aion-2', itemGradeClasses.poor],
  ['none', 'aion-2', undefined],
  ['constructor', 'wow-forever', undefined],
  [null, 'aion-2', undefined],
])('%s in %s is %s', (rarity, game, color) => {
  expect(itemGradeClass(rarity, game)).toBe(color);
});

test('a colour tells which grade of WoW Forever it stands for', () => {
  expect(new Set(foreverGrades.map((grade) => itemGradeClasses[grade])).size).toBe(8);
});

test('the armory has words of its own for the grades', () => {
  expect(aionTone('epic', 'aion-2')?.label).toBe('Epic');
  expect(aionTone('mythic', 'aion-2')?.label).toBe('Heroic');
  expect(aionTone('epic', 'wow-forever')).toBeNull();
  expect(aionTone('uncommon', 'aion-2')).toBeNull();
});
