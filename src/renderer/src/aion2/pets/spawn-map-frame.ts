import type { MapMarker, MapWorld } from '@/shared/readings/aion2-pet-map';

/** A position on a world's map image, in the image's own units. */
export type MapPoint = readonly [x: number, y: number];

/** The part of a map that is shown. */
export interface MapFrame {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Spawns that lie close together are still shown with some land around them. */
const LEAST_SHARE = 0.15;
const ROOM = 1.4;

export function mapSize(world: MapWorld) {
  return {
    width: world.tileMaxLng - world.tileMinLng,
    height: world.tileMaxLat - world.tileMinLat,
  };
}

export function pointOnMap(world: MapWorld, [x, y]: readonly number[]): MapPoint {
  if (!Number.isFinite(x) || !Number.isFinite(y)) {
    throw new Error('Map coordinate pair is incomplete');
  }
  const { width, height } = mapSize(world);
  return [
    ((x! - world.gameMinX) * width) / (world.gameMaxX - world.gameMinX) || 0,
    ((y! - world.gameMinY) * height) / (world.gameMaxY - world.gameMinY) || 0,
  ];
}

export function pointsInWorld(world: MapWorld, markers: readonly MapMarker[]): MapPoint[] {
  return markers
    .filter(({ worldId }) => worldId === world.id)
    .flatMap(({ points }) => points.map((point) => pointOnMap(world, point)));
}

function within(value: number, most: number) {
  return Math.max(0, Math.min(value, most));
}

/** A square around all of the points, as far as the map reaches. */
export function spawnFrame(world: MapWorld, points: readonly MapPoint[]): MapFrame {
  const { width, height } = mapSize(world);
  const least = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY] as [number, number];
  const most = [Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY] as [number, number];
  for (const point of points) {
    for (const axis of [0, 1] as const) {
      least[axis] = Math.min(least[axis], point[axis]);
      most[axis] = Math.max(most[axis], point[axis]);
    }
  }
  const span = Math.max(LEAST_SHARE * width, most[0] - least[0], most[1] - least[1]);
  const side = Math.min(width, span * ROOM);
  return {
    x: within((least[0] + most[0] - side) / 2, width - side),
    y: within((least[1] + most[1] - side) / 2, height - side),
    width: side,
    height: side,
  };
}

export function wholeMap(world: MapWorld): MapFrame {
  return { x: 0, y: 0, ...mapSize(world) };
}

const CLOSEST_SHARE = 0.04;

/** The frame after a turn of the wheel: the spot under the pointer stays where it is. */
export function zoomedFrame(
  { x, y, width, height }: MapFrame,
  factor: number,
  [spotX, spotY]: MapPoint,
  map: { width: number; height: number },
): MapFrame {
  const least = (map.width * CLOSEST_SHARE) / width;
  const most = Math.max(map.width / width, map.height / height);
  const scale = Math.max(least, Math.min(factor, most));
  return movedFrame(
    {
      x: spotX - (spotX - x) * scale,
      y: spotY - (spotY - y) * scale,
      width: width * scale,
      height: height * scale,
    },
    [0, 0],
    map,
  );
}

/** The frame after a move; its middle never leaves the map. */
export function movedFrame(
  { x, y, width, height }: MapFrame,
  [moveX, moveY]: MapPoint,
  map: { width: number; height: number },
): MapFrame {
  return {
    x: within(x + moveX + width / 2, map.width) - width / 2,
    y: within(y + moveY + height / 2, map.height) - height / 2,
    width,
    height,
  };
}
