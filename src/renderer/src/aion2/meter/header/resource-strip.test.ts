import { expect, test } from 'vitest';
import {
  resourceStrip,
  resourcesAwaited,
  resourcesFit,
  WAITING_ENERGY,
  WAITING_KEYS,
} from './resource-strip';

test('the strip tells what was read, and what is still to come', () => {
  const keys = { count: 12, bonus: 3 };
  const full = resourceStrip(
    { odyle: { base: 840, charged: 0 }, shugoKeys: keys, readAt: 1 },
    '9:05',
  );
  expect(full).toMatchObject({
    keys: {
      count: '12',
      bonus: '(+3)',
      title: 'Shugo Festival keys: 12, plus 3 bonus. Read at 9:05.',
    },
    energy: { base: '840', charged: '(+0)' },
  });
  const plain = { odyle: null, shugoKeys: { count: 1, bonus: 0 }, readAt: 1 };
  expect(resourceStrip(plain, '9:05')).toMatchObject({
    keys: { bonus: '', title: 'Shugo Festival keys: 1. Read at 9:05.' },
    energy: null,
  });
  expect(resourceStrip(plain, '9:05', true)?.energy).toBe(WAITING_ENERGY);
  expect(resourceStrip(null, '', true)).toEqual({ keys: WAITING_KEYS, energy: WAITING_ENERGY });
  expect(resourceStrip(null, '')).toBeNull();
});

test('resources are awaited of a character that the meter follows', () => {
  expect(resourcesAwaited({ ownName: 'Mira', state: 'waiting' })).toBe(true);
  expect(resourcesAwaited({ ownName: 'Mira', state: 'unavailable' })).toBe(false);
  expect(resourcesAwaited({ ownName: null, state: 'active' })).toBe(false);
  expect(resourcesAwaited(null)).toBe(false);
});

test.each([
  [90, [40, 30, 20], 'full'],
  [89, [40, 30, 20], 'energy'],
  [49, [40, 30, 20], 'base'],
  [29, [40, 30, 20], 'none'],
  [39, [40, 0, 0], 'none'],
  [49, [0, 30, 20], 'base'],
  [50, [0, 0, 0], 'none'],
  [Number.NaN, [40, 30, 20], 'none'],
])('in %d pixels, parts of %j pixels', (room, [keys, base, charged], fit) => {
  expect(resourcesFit(room, { keys: keys!, base: base!, charged: charged! })).toBe(fit);
});
