import { expect, test } from 'vitest';
import {
  arranged,
  formatted,
  normalized,
  percentOf,
  type SliderRange,
  thumbBounds,
  thumbTarget,
} from './slider-values';

const range = (more: Partial<SliderRange> = {}): SliderRange => ({
  min: 0,
  max: 100,
  step: 1,
  minStepsBetweenThumbs: 0,
  ...more,
});

test.each([
  ['past where a neighbour was', [10, 50], [60, 90], {}, [60, 90]],
  ['back before where one was', [60, 90], [10, 20], {}, [10, 20]],
  ['closer than they may come', [10, 50], [60, 62], { minStepsBetweenThumbs: 5 }, [60, 65]],
  ['too close to the end', [10, 50], [98, 99], { minStepsBetweenThumbs: 5 }, [95, 100]],
  ['off the grid', [0, 50], [12, 34], { step: 10 }, [10, 30]],
  ['one of two', [10, 50], [70], {}, [50, 50]],
])('thumbs that are all sent %s', (_case, current, requested, more, expected) => {
  expect(arranged(current, requested, range(more))).toEqual(expected);
});

test('a thumb stays between its neighbours, on the grid and free of noise', () => {
  const apart = range({ minStepsBetweenThumbs: 5 });
  expect(thumbBounds([20, 80], 0, apart)).toEqual({ min: 0, max: 75 });
  expect(thumbBounds([20, 80], 1, apart)).toEqual({ min: 25, max: 100 });
  expect(thumbTarget([5], 0, 10, range({ max: 10, step: 3 }))).toBe(9);
  const fine = range({ max: 1, step: 0.1, minStepsBetweenThumbs: 2 });
  expect(thumbBounds([0.1, 0.9], 1, fine).min).toBe(0.3);
});

test('values come into the range without changing their shape', () => {
  expect(normalized([120, -5], range())).toEqual([0, 100]);
  expect(normalized([7.5], range())).toEqual([7.5]);
  expect(normalized(120, range())).toBe(100);
});

test('values as they are seen and spoken', () => {
  expect(percentOf(1, range({ max: 3 }))).toBe(33.3333);
  expect(percentOf(5, range({ max: 0 }))).toBe(0);
  const percent = {
    format: { style: 'percent' },
    step: 0.01,
    locale: 'en',
    pageLocale: null,
  } as const;
  expect(formatted(0.25, percent)).toBe('25%');
  expect(formatted(3, { ...percent, format: (value) => `${value} s` })).toBe('3 s');
});
