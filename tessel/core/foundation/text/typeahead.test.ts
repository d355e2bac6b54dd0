import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTypeahead, isTypeaheadKey } from './typeahead';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Types keys one after another, moving to each item found. */
function type(labels: string[], from: number, keys: string) {
  const typeahead = createTypeahead();
  let current = from;
  return [...keys].map((key) => {
    const found = typeahead(key, labels, current);
    if (found >= 0) current = found;
    return found;
  });
}

const FRUIT = ['Apple', 'Avocado', 'Banana'];

test.each([
  [['Apple', 'Avocado', 'Aardvark'], 0, 'aa', [1, 2]],
  [FRUIT, 0, 'aaa', [1, 0, 1]],
  [FRUIT, -1, 'a', [0]],
  [FRUIT, 1, 'av', [0, 1]],
  [FRUIT, 0, 'z', [-1]],
  [['', 'Émile'], -1, 'e', [1]],
  [['New Delhi', 'New York'], -1, 'new y', [0, 0, 0, 0, 1]],
  [FRUIT, 0, ' a', [-1, 1]],
  [[], -1, 'a', [-1]],
])('over %j from %i, %j goes to %j', (labels, from, keys, found) => {
  expect(type(labels, from, keys)).toEqual(found);
});

test('a pause starts a new query and leaves no timer', () => {
  const typeahead = createTypeahead();
  typeahead('b', FRUIT, 0);
  vi.advanceTimersByTime(400);
  expect(typeahead('ArrowDown', FRUIT, 2)).toBe(-1);
  vi.advanceTimersByTime(99);
  expect(typeahead.active()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(typeahead.active()).toBe(false);
  expect(typeahead('a', FRUIT, 2)).toBe(0);
  typeahead.reset();
  expect(typeahead.active()).toBe(false);
  expect(vi.getTimerCount()).toBe(0);
});

test('only a plain character is typed', () => {
  const event = { key: 'a', ctrlKey: false, metaKey: false, altKey: false };
  expect(isTypeaheadKey(event)).toBe(true);
  expect(isTypeaheadKey({ ...event, key: 'ArrowDown' })).toBe(false);
  for (const held of ['ctrlKey', 'metaKey', 'altKey']) {
    expect(isTypeaheadKey({ ...event, [held]: true })).toBe(false);
  }
});
