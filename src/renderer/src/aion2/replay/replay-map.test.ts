/*
 * Checks where things land on the map, using an arena in which one percent of the map is exactly
 * 100 world units. That keeps the expected places easy to work out by hand.
 */
import { expect, test } from 'vitest';
import type { ReplayMarker } from './replay-frame';
import { gridPath, mapPlace, placedMarkers } from './replay-map';

const arena = { minX: 0, maxX: 7200, minY: 0, maxY: 7200 };

function marker(key: string, x: number, y: number): ReplayMarker {
  const kind = key.startsWith('t') ? 'target' : 'player';
  return { key, kind, x, y, ageMs: 0, stale: false, trail: [], health: null, down: false };
}

test('the map shows the arena within its margins, north up', () => {
  // The lowest corner lies at the left margin of 14 and, as y is turned over, at 18 + 72 = 90.
  expect(mapPlace(arena, 0, 0)).toEqual({ x: 14, y: 90 });
  expect(mapPlace(arena, 7200, 7200)).toEqual({ x: 86, y: 18 });
});

test('the grid covers the margins too, and is left out where it would be a haze', () => {
  const lines = gridPath(arena).match(/M[^M]+/g)!;
  // From -1400 to 8600 across, and from -1000 to 9000 down.
  expect(lines.filter((line) => line.endsWith('V100'))).toHaveLength(10);
  expect(lines.filter((line) => line.endsWith('H100'))).toHaveLength(11);
  expect(gridPath({ minX: -1e7, maxX: 1e7, minY: -1e7, maxY: 1e7 })).toBe('');
});

test('players keep their distance from a boss', () => {
  const markers = [marker('t1', 3600, 3600), marker('on', 3600, 3600), marker('by', 3600, 3700)];
  const places = (width: number) =>
    placedMarkers({ markers, aims: [{ from: 't1', to: 'by' }] }, arena, width);
  // At 400 px, 36 px are 9 percent. The player right on the boss is moved to the right, the one
  // just north of it further north.
  expect(places(400).map(({ place }) => place)).toEqual([
    { x: 50, y: 54 },
    { x: 59, y: 54 },
    { x: 50, y: 45 },
  ]);
  expect(places(0)).toEqual(places(400));
  expect(places(720)[1]!.place.x).toBe(55);
  expect(places(400).map(({ hit }) => hit)).toEqual([false, false, true]);
});

test('a name moves above its marker where another one stands below', () => {
  const markers = [marker('a', 1000, 1000), marker('b', 1500, 500), marker('c', 5000, 1000)];
  const placed = placedMarkers({ markers, aims: [] }, arena, 500);
  // The second marker is 5 percent beside and 5 below the first, near enough to be in the way of
  // its name.
  expect(placed.map(({ above }) => above)).toEqual([true, false, false]);
});
