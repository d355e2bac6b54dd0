import { expect, test } from 'vitest';
import { type CartesianChartOptions, cartesianChartDefinition } from './chart-definitions';
import { ticks } from './chart-scales';

type Values = (number | null)[];

/** One series for each place in the rows. */
function define(rows: Values[], options: Partial<CartesianChartOptions<Values>> = {}) {
  const series = (rows[0] ?? [null]).map((_, place) => ({
    key: `s${place}`,
    value: (row: Values) => row[place],
  }));
  return cartesianChartDefinition({ data: rows, x: () => 'same', series, ...options });
}

const bars = [0, 1].map((place) => ({
  key: `s${place}`,
  kind: 'bar' as const,
  value: (row: Values) => row[place],
}));

test.each<[string, Values[], Partial<CartesianChartOptions<Values>>, [number, number]]>([
  ['starts at zero', [[50], [80]], {}, [0, 80]],
  ['may start at the data', [[50], [80]], { axes: { y: { zero: false } } }, [50, 80]],
  ['reaches up to zero', [[-80], [-50]], { axes: { y: { zero: false } } }, [-80, 0]],
  ['of equal values has a height', [[200], [200]], { axes: { y: { zero: false } } }, [200, 210]],
  ['without values', [[null], [Number.NaN]], {}, [0, 1]],
  ['without rows', [], {}, [0, 1]],
  [
    'of stacked bars',
    [
      [3, -2],
      [4, 1],
    ],
    { series: bars, stacked: true },
    [-2, 5],
  ],
  ['ends at round numbers', [[61_234]], {}, [0, 65_000]],
  ['that is fixed', [[61_234]], { axes: { y: { domain: [0, 61_000] } } }, [0, 61_000]],
])('a value domain %s', (_name, rows, options, domain) => {
  expect(define(rows, options).scales.y).toMatchObject({ domain });
});

test('the thirteenth series has the colour of the first', () => {
  const row = Array.from({ length: 13 }, (_, i) => i);
  const colors = define([row]).marks.map(
    (mark) => mark.type !== 'bar' && mark.observations[0]?.color,
  );
  expect(new Set(colors).size).toBe(12);
  expect(colors[12]).toBe(colors[0]);
});

test('rows with the same x value are told apart', () => {
  const { marks } = define([[1], [2]]);
  const keys = marks.flatMap((mark) =>
    mark.type === 'bar' ? [] : mark.observations.map(({ key }) => key),
  );
  expect(keys).toEqual(['s0:string:same:0', 's0:string:same:1']);
});

test('ticks are free of rounding errors', () => {
  expect(ticks([-0.1, 0.35], 0.1)).toEqual([-0.1, 0, 0.1, 0.2, 0.3]);
});
