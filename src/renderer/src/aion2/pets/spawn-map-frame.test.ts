import { expect, test } from 'vitest';
import type { MapWorld } from '@/shared/readings/aion2-pet-map';
import { type MapPoint, movedFrame, pointOnMap, spawnFrame, zoomedFrame } from './spawn-map-frame';

const world: MapWorld = {
  id: '20',
  name: 'Vale',
  group: 'pvp',
  gameMinX: -100,
  gameMaxX: 100,
  gameMinY: 0,
  gameMaxY: 400,
  tileMinLng: 0,
  tileMaxLng: 1000,
  tileMinLat: -500,
  tileMaxLat: 500,
  image: { path: 'images/20.webp', sha256: '', bytes: 1 },
};

test('game coordinates lie on the image in proportion', () => {
  expect(pointOnMap(world, [-100, 0])).toEqual([0, 0]);
  expect(pointOnMap(world, [50, 100])).toEqual([750, 250]);
  expect(() => pointOnMap(world, [50])).toThrow('Map coordinate pair is incomplete');
});

test.each<[string, MapPoint[], [x: number, y: number, side: number]]>([
  ['a single spawn, with some land around it', [[500, 400]], [395, 295, 210]],
  ['a spawn in a corner', [[0, 1000]], [0, 790, 210]],
  [
    'spawns far from each other',
    [
      [400, 200],
      [600, 700],
    ],
    [150, 100, 700],
  ],
  [
    'spawns all over the map',
    [
      [50, 200],
      [900, 300],
    ],
    [0, 0, 1000],
  ],
])('frames %s', (_name, points, [x, y, side]) => {
  const frame = spawnFrame(world, points);
  for (const [key, value] of Object.entries({ x, y, width: side, height: side })) {
    expect(frame[key as keyof typeof frame]).toBeCloseTo(value);
  }
});

test('zooming keeps the spot under the pointer, and neither leaves the map', () => {
  const map = { width: 1000, height: 1000 };
  const frame = { x: 200, y: 200, width: 400, height: 400 };
  const closer = zoomedFrame(frame, 0.5, [300, 500], map);
  expect(closer).toEqual({ x: 250, y: 350, width: 200, height: 200 });
  expect(zoomedFrame(frame, 100, [300, 500], map).width).toBe(1000);
  expect(zoomedFrame(frame, 0, [300, 500], map).width).toBeCloseTo(40);
  expect(movedFrame(frame, [5000, -5000], map)).toMatchObject({ x: 800, y: -200 });
});
