import { expect, test } from 'vitest';
import { createRankOrder, overtakingOrder } from './rank-order';

const ranked = (amounts: Record<string, number | null>) =>
  Object.entries(amounts)
    .map(([key, amount]) => ({ key, amount }))
    .sort((one, other) => (other.amount ?? -1) - (one.amount ?? -1));

test('a row passes only those that it clearly leads', () => {
  expect(overtakingOrder(['a', 'b'], ranked({ a: 100, b: 100.9 }))).toEqual(['a', 'b']);
  expect(overtakingOrder(['a', 'b'], ranked({ a: 100, b: 101.1 }))).toEqual(['b', 'a']);
  expect(overtakingOrder(['x', 'a', 'b'], ranked({ a: 5, b: 9, x: null }))).toEqual([
    'b',
    'a',
    'x',
  ]);
});

test('entries in the wrong order cannot hold up the page', () => {
  const entries = [
    { key: 'a', amount: 1 },
    { key: 'unknown', amount: null },
    { key: 'b', amount: 9 },
  ];
  expect(overtakingOrder(['a', 'unknown', 'b'], entries)).toHaveLength(3);
});

test('holds each order for a while, unless the rows or their meaning change', () => {
  let now = 0;
  const order = createRankOrder(() => now);
  const read = (amounts: Record<string, number>, basis = 'damage') =>
    order(ranked(amounts), basis).join('');
  expect(read({ a: 3, b: 2, c: 1 })).toBe('abc');
  now = 499;
  expect(read({ a: 3, b: 9, c: 1 })).toBe('abc');
  now = 500;
  expect(read({ a: 3, b: 9, c: 3.01 })).toBe('bac');
  now = 600;
  expect(read({ a: 3, b: 9, c: 20 })).toBe('bac');
  expect(read({ a: 3, b: 9, c: 20, d: 10 })).toBe('cdba');
  expect(read({ a: 30, b: 9, c: 20, d: 10 })).toBe('cdba');
  expect(read({ a: 30, b: 9, c: 20, d: 10 }, 'healing')).toBe('acdb');
});
