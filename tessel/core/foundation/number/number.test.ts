/*
 * Pins down number stepping and formatting with tables of inputs and exact results. Comparisons
 * are strict, so a result such as 0.30000000000000004 in place of 0.3 would fail.
 */
import { expect, test } from 'vitest';
import { displayOptions, formatNumber, numberFormatter } from './format';
import {
  decimalsOf,
  type Move,
  maxOnGrid,
  type StepRange,
  snapToStep,
  stepOnGrid,
  stepValue,
} from './steps';

const range = (min: number, max: number, step: number, more?: Partial<StepRange>): StepRange => ({
  min,
  max,
  step,
  ...more,
});

test.each([
  [2, 0],
  [0.25, 2],
  [1e-7, 7],
  [1.5e-7, 8],
  [Number.POSITIVE_INFINITY, 0],
  [Number.NaN, 0],
])('%d has %i decimals', (value, decimals) => {
  expect(decimalsOf(value)).toBe(decimals);
});

// The grid starts at the minimum, so with steps of 3 from 0 the value 10 lands on 9 and not on the
// maximum. A step of 0 only clamps: 4.2 becomes 4.
test.each([
  [0.25, range(0, 1, 0.1), 0.3],
  [0.35, range(0, 1, 0.1), 0.4],
  [10, range(0, 10, 3), 9],
  [-5, range(0, 10, 3), 0],
  [4.2, range(0, 4, 0), 4],
  [7.4, range(Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY, 5), 5],
  [0.1, range(-2.1, 2.1, 0.7), 0],
])('%d snaps on %j to %d', (value, on, snapped) => {
  expect(snapToStep(value, on)).toBe(snapped);
});

// From between two grid values a move goes to the neighbour: 3 on steps of 2 leads to 4 or 2, not
// to 5 or 1. With a step of 0, each move counts as 1.
test.each([
  [0.2, 1, range(0, 1, 0.1), 0.3],
  [3, 1, range(0, 10, 2), 4],
  [3, -1, range(0, 10, 2), 2],
  [0.7, 1, range(0.05, 1, 0.1), 0.75],
  [-19.8, 1, range(-20, 20, 0.1), -19.7],
  [10.15, -1, range(10, 20, 0.05), 10.1],
  [9, 1, range(0, 10, 3), 9],
  [10, -1, range(0, 10, 3), 9],
  [1.5, 2, range(0, 10, 0), 3.5],
])('%d moved by %i on %j is %d', (value, steps, on, moved) => {
  expect(stepValue(value, steps, on)).toBe(moved);
});

// Without a `largeStep` a large move is ten steps, and without a `smallStep` a small one is a
// plain step.
test.each([
  [3, { direction: 1, size: 'large' }, range(0, 100, 1), 13],
  [3.5, { direction: 1, size: 'large' }, range(0, 100, 1), 14],
  [3, { direction: -1, size: 'large' }, range(0, 100, 1, { largeStep: 2 }), 1],
  [3, { direction: 1, size: 'small' }, range(0, 100, 1), 4],
  [3, { direction: 1, size: 'small' }, range(0, 100, 1, { smallStep: 0.25 }), 3.25],
] as [number, Move, StepRange, number][])('%d after %j on %j is %d', (value, move, on, moved) => {
  expect(stepOnGrid(value, move, on)).toBe(moved);
});

test('the grid ends at its last full step', () => {
  expect(maxOnGrid(range(0, 10, 3))).toBe(9);
  expect(maxOnGrid(range(0.05, 1, 0.1))).toBe(0.95);
  // In floating point 1.4 - 1.3 is slightly less than 0.1, so simply rounding the quotient down
  // would lose the last step.
  expect(maxOnGrid(range(1.3, 1.4, 0.1))).toBe(1.4);
  expect(maxOnGrid(range(0, 10, 0))).toBe(10);
});

// The step can only add decimals: 0.25 needs two, but the default of three stays. A maximum given
// by the caller wins.
test.each([
  [undefined, 0.25, 3],
  [undefined, 0.0001, 4],
  [{ style: 'percent' }, 0.01, 0],
  [{ style: 'percent' }, 0.005, 1],
  [{ maximumFractionDigits: 1 }, 0.25, 1],
] as [Intl.NumberFormatOptions | undefined, number, number][])(
  '%j with steps of %d shows %i decimals',
  (options, step, decimals) => {
    expect(displayOptions(options, step).maximumFractionDigits).toBe(decimals);
  },
);

test('numbers read as the locale writes them, and always with their sign', () => {
  expect(formatNumber(1234.5, 'de')).toBe('1.234,5');
  expect(formatNumber(1234.5, 'de', (value) => `${value} px`)).toBe('1234.5 px');
  for (const none of [null, undefined, Number.NaN, Number.POSITIVE_INFINITY]) {
    // The custom format must not be called for these values, or its text would show up.
    expect(formatNumber(none, 'en', () => 'never')).toBe('');
  }
  // The value rounds to zero, yet its sign stays.
  expect(formatNumber(-0.2, 'en', { maximumFractionDigits: 0 })).toBe('-0');
});

test('equal options share one formatter', () => {
  // `toBe` compares identity, so two separate but equal option objects must lead to the same
  // cached instance.
  expect(numberFormatter('en', { style: 'percent' })).toBe(
    numberFormatter('en', { style: 'percent' }),
  );
});
