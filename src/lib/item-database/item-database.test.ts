import { QueryClient } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { aionTone, foreverGrades, itemGradeClass, itemGradeClasses } from './item-grades';
import { itemImagesQuery } from './item-images';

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

test('the same items in any order are asked for once, and a failure is left at that', async () => {
  const cache = new QueryClient();
  const action = vi.fn(async () => [{ itemKey: '12', icon: 'a', rarity: 'epic' }]);
  const ask = (...keys: string[]) =>
    cache.fetchQuery(itemImagesQuery(keys, { action } as never, 'wow-forever'));
  await ask('3', '12', '3');
  await ask('12', '3');
  expect(action).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
    gameSlug: 'wow-forever',
    itemKeys: ['12', '3'],
  });
  expect(itemImagesQuery([], { action } as never, 'wow-forever').enabled).toBe(false);

  action.mockRejectedValue(new Error('offline'));
  await expect(ask('4')).rejects.toThrow('offline');
  expect(action).toHaveBeenCalledTimes(2);
});
