import { expect, test } from 'vitest';
import { moveIndex, radioStep, rovingStop, scrollToShow, stepFor } from './collection';

test.each([
  ['ArrowLeft', 'horizontal', true, 1],
  ['ArrowRight', 'horizontal', false, 1],
  ['ArrowDown', 'horizontal', false, undefined],
  ['ArrowRight', 'vertical', false, undefined],
  ['ArrowUp', 'vertical', true, -1],
  ['ArrowRight', 'both', false, 1],
  ['End', 'both', false, 'last'],
  ['Home', 'vertical', false, 'first'],
  ['a', 'both', false, undefined],
] as const)('%s in a %s list (rtl: %s) steps %s', (key, orientation, rtl, step) => {
  expect(stepFor(key, orientation, rtl)).toBe(step);
});

test('radios step in both directions and no further', () => {
  expect(['ArrowDown', 'ArrowLeft', 'Home'].map((key) => radioStep(key, false))).toEqual([
    1,
    -1,
    undefined,
  ]);
});

test('the tab stop', () => {
  const item = (key: string, more = {}) => ({
    key,
    disabled: false,
    focusable: true,
    preferred: false,
    ...more,
  });
  const items = [item('a', { disabled: true }), item('b'), item('c', { preferred: true })];
  expect(rovingStop(items)).toBe('c');
  expect(rovingStop(items, 'b')).toBe('b');
  expect(rovingStop(items, 'gone')).toBe('c');
  expect(rovingStop(items.slice(0, 1))).toBe('a');
  expect(rovingStop([item('a', { focusable: false })], 'a')).toBeNull();
});

test('moving past an end wraps or stays', () => {
  expect(moveIndex(0, -1, 5, true)).toBe(4);
  expect(moveIndex(0, -1, 5, false)).toBe(0);
  expect(moveIndex(4, 1, 5, true)).toBe(0);
  expect(moveIndex(2, 'last', 5, false)).toBe(4);
  expect(moveIndex(1, 10, 5, false)).toBe(4);
  expect(moveIndex(1, -12, 5, true)).toBe(4);
});

test.each([
  ['above', [100, 200, 50, 20, 8, 8], 42],
  ['below', [0, 200, 190, 40], 30],
  ['in view', [0, 200, 50, 20], 0],
  ['longer than the view', [0, 100, 50, 300], 50],
  ['longer, at its start', [50, 100, 50, 300], 50],
] as const)('scrolling to an item %s', (_where, numbers, scroll) => {
  const [from, viewport, start, size, before, after] = numbers;
  expect(scrollToShow(from, viewport, start, size, before, after)).toBe(scroll);
});
