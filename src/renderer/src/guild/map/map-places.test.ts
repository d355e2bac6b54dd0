import { expect, test } from 'vitest';
import {
  clampView,
  coverWidth,
  framePoint,
  levelTiles,
  MAX_WIDTH,
  pinGroups,
  pointAt,
  seenAgo,
  viewAround,
  visibleTiles,
  worldPoint,
  worldView,
  zoneAt,
  zoneName,
  zoomAt,
} from './map-places';

const FRAME = { width: 1000, height: 400 };
const MINUTE = 60_000;

test('places of the game lie in the world, and the smallest zone around them has the name', () => {
  const city = worldPoint(1454, 0.5, 0.5)!;
  expect(city.u).toBeCloseTo(0.2920285, 9);
  expect(city.v).toBeCloseTo(0.435162, 9);
  expect(zoneAt(city)).toBe('Orgrimmar');
  expect(zoneAt({ u: 0.238119, v: 0.5 })).toBe('Durotar');
  expect(zoneAt({ u: 0.01, v: 0.01 })).toBeNull();
  expect([zoneName(2652), zoneName(7)]).toEqual(["Shen'dralas", null]);
  expect(worldPoint(7, 0.5, 0.5)).toBeNull();
});

test('the world always fills the frame', () => {
  expect(worldView(FRAME)).toEqual({ center: { u: 0.5, v: 0.5 }, width: 1000 });
  expect(coverWidth({ width: 400, height: 400 })).toBe(600);
  const corner = clampView({ center: { u: 0, v: 1 }, width: 2000 }, FRAME);
  expect(corner).toEqual({ center: { u: 0.25, v: 0.85 }, width: 2000 });
  const near = viewAround([{ u: 0.5, v: 0.5 }], FRAME);
  expect(near.width).toBeCloseTo(Math.min(700 / 0.03, (400 * 1.5 * 0.7) / 0.02));
  expect(
    viewAround(
      [
        { u: 0.2, v: 0.4 },
        { u: 0.6, v: 0.5 },
      ],
      FRAME,
    ).width,
  ).toBeCloseTo(1750);
  expect(viewAround([], FRAME)).toEqual(worldView(FRAME));
});

test('zooming keeps the point under the pointer, within limits', () => {
  const view = clampView({ center: { u: 0.5, v: 0.5 }, width: 4000 }, FRAME);
  const point = pointAt(300, 100, view, FRAME);
  const closer = zoomAt(view, 2, 300, 100, FRAME);
  const { x, y } = framePoint(point, closer, FRAME);
  expect([x, y].map(Math.round)).toEqual([300, 100]);
  expect(zoomAt(view, 100, 0, 0, FRAME).width).toBe(MAX_WIDTH);
  expect(zoomAt(view, 0.01, 0, 0, FRAME).width).toBe(1000);
});

test.each([
  [1536, 0],
  [1537, 1],
  [3072, 1],
  [6145, 3],
  [24_576, 3],
])('a world %i pixels wide shows tiles of level %i', (width, level) => {
  const view = clampView({ center: { u: 0.5, v: 0.5 }, width }, FRAME);
  expect(visibleTiles(view, FRAME).level).toBe(level);
});

test('the tiles cover the frame, and no more', () => {
  const view = { center: { u: 0.5, v: 0.5 }, width: 1536 };
  const tiles = levelTiles(0, view, { width: 500, height: 256 });
  expect(tiles.map(({ key }) => key)).toEqual(['0/2/1', '0/3/1', '0/2/2', '0/3/2']);
  expect(tiles[0]).toMatchObject({
    x: -6,
    y: -128,
    size: 256,
    src: './wow-forever/map/0/2/1.webp',
  });
  const all = levelTiles(3, { ...view, width: 12_288 }, { width: 12_288, height: 8192 });
  expect(all).toHaveLength(48 * 32);
});

test('pins that would cover each other become one, away from those that stand alone', () => {
  const view = { center: { u: 0.5, v: 0.5 }, width: 1000 };
  const pin = (id: string, x: number, y = 200) => ({ id, point: pointAt(x, y, view, FRAME) });
  const placed = (pins: ReturnType<typeof pin>[]) =>
    pinGroups(pins, view, FRAME, ({ id }) => id === 'me').map(({ x, y, pins: members }) => [
      members.map(({ id }) => id).join(''),
      Math.round(x),
      Math.round(y),
    ]);
  expect(placed([pin('a', 100), pin('b', 121.9), pin('c', 122.1), pin('d', 143)])).toEqual([
    ['ab', 100, 200],
    ['cd', 122, 200],
  ]);
  expect(placed([pin('a', 310), pin('me', 300), pin('b', 500)])).toEqual([
    ['a', 330, 200],
    ['me', 300, 200],
    ['b', 500, 200],
  ]);
  expect(placed([pin('a', 300), pin('me', 300)])[0]).toEqual(['a', 330, 170]);
});

test.each([
  [0.48, 'Just now'],
  [0.5, '1 min ago'],
  [59, '59 min ago'],
  [60, '1 h ago'],
  [89, '1 h ago'],
  [90, '2 h ago'],
  [-5, 'Just now'],
])('%d minutes ago', (minutes, text) => {
  expect(seenAgo(0, minutes * MINUTE)).toBe(text);
});
