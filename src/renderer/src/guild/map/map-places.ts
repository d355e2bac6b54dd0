import { MINUTE_MS } from '@/shared/clock';
import zoneRows from './wow-forever-map-zones.json';

/** A point on the picture of the world, in shares of its width and height. */
export interface MapPoint {
  u: number;
  v: number;
}

export interface MapView {
  center: MapPoint;
  /** How wide the whole world is on screen, in pixels. */
  width: number;
}

export interface MapFrame {
  width: number;
  height: number;
}

interface Zone {
  id: number;
  name: string;
  left: number;
  right: number;
  top: number;
  bottom: number;
}

export const WORLD_ASPECT = 1.5;
/** The world's width in the pixels of its finest tiles. */
export const DEEPEST_WIDTH = 12_288;
export const MAX_WIDTH = 2 * DEEPEST_WIDTH;
export const RECENT_MS = 15 * MINUTE_MS;

const GROUP_PX = 22;
const CLEAR_PX = 30;
const FIRST_LEVEL_WIDTH = 1536;
const FIRST_LEVEL_COLUMNS = 6;
const DEEPEST_LEVEL = 3;
/** Some of the frame's edge stays free around the points that a view is made for. */
const FILLED = 0.7;
const LEAST_SPAN = 0.03;

type ZoneRow = [name: string, left: number, right: number, top: number, bottom: number];

const zones = Object.entries(zoneRows).map(([id, row]): Zone => {
  const [name, left, right, top, bottom] = row as ZoneRow;
  return { id: Number(id), name, left, right, top, bottom };
});

const zonesById = new Map(zones.map((zone) => [zone.id, zone]));

const limit = (value: number, least: number, most: number) =>
  Math.max(least, Math.min(most, value));

export function zoneName(uiMapId: number): string | null {
  return zonesById.get(uiMapId)?.name ?? null;
}

/** Where a place of the game lies in the world; null on a map that the world doesn't show. */
export function worldPoint(uiMapId: number, x: number, y: number): MapPoint | null {
  const zone = zonesById.get(uiMapId);
  if (!zone) return null;
  const { left, right, top, bottom } = zone;
  return { u: left + x * (right - left), v: top + y * (bottom - top) };
}

/** The smallest zone around a point: a city wins over the land that it lies in. */
export function zoneAt({ u, v }: MapPoint): string | null {
  let found: string | null = null;
  let smallest = Number.POSITIVE_INFINITY;
  for (const { name, left, right, top, bottom } of zones) {
    const area = (right - left) * (bottom - top);
    if (u < left || u > right || v < top || v > bottom || area >= smallest) continue;
    found = name;
    smallest = area;
  }
  return found;
}

/** The least width at which the world fills the frame. */
export function coverWidth({ width, height }: MapFrame): number {
  return Math.max(width, height * WORLD_ASPECT);
}

const allowedWidth = (width: number, frame: MapFrame) =>
  Math.min(MAX_WIDTH, Math.max(width, coverWidth(frame)));

/** The nearest view that shows nothing beyond the world. */
export function clampView(view: MapView, frame: MapFrame): MapView {
  const width = allowedWidth(view.width, frame);
  const halfU = frame.width / 2 / width;
  const halfV = ((frame.height / 2) * WORLD_ASPECT) / width;
  return {
    width,
    center: {
      u: limit(view.center.u, halfU, 1 - halfU),
      v: limit(view.center.v, halfV, 1 - halfV),
    },
  };
}

export function worldView(frame: MapFrame): MapView {
  return clampView({ center: { u: 0.5, v: 0.5 }, width: 0 }, frame);
}

/** Shows all of the points, as near as they allow. */
export function viewAround(points: readonly MapPoint[], frame: MapFrame): MapView {
  if (points.length === 0) return worldView(frame);
  const across = points.map(({ u }) => u);
  const down = points.map(({ v }) => v);
  const [left, right] = [Math.min(...across), Math.max(...across)];
  const [top, bottom] = [Math.min(...down), Math.max(...down)];
  const spanU = Math.max(right - left, LEAST_SPAN);
  const spanV = Math.max(bottom - top, LEAST_SPAN / WORLD_ASPECT);
  const width = Math.min(
    (frame.width * FILLED) / spanU,
    (frame.height * WORLD_ASPECT * FILLED) / spanV,
  );
  return clampView({ center: { u: (left + right) / 2, v: (top + bottom) / 2 }, width }, frame);
}

export function framePoint(point: MapPoint, { center, width }: MapView, frame: MapFrame) {
  return {
    x: (point.u - center.u) * width + frame.width / 2,
    y: ((point.v - center.v) * width) / WORLD_ASPECT + frame.height / 2,
  };
}

export function pointAt(
  x: number,
  y: number,
  { center, width }: MapView,
  frame: MapFrame,
): MapPoint {
  return {
    u: (x - frame.width / 2) / width + center.u,
    v: ((y - frame.height / 2) * WORLD_ASPECT) / width + center.v,
  };
}

/** Zooms so that the point of the world at a place on screen stays there. */
export function zoomAt(
  view: MapView,
  factor: number,
  x: number,
  y: number,
  frame: MapFrame,
): MapView {
  const anchor = pointAt(x, y, view, frame);
  const width = allowedWidth(view.width * factor, frame);
  const center = {
    u: anchor.u - (x - frame.width / 2) / width,
    v: anchor.v - ((y - frame.height / 2) * WORLD_ASPECT) / width,
  };
  return clampView({ center, width }, frame);
}

export interface MapTile {
  key: string;
  src: string;
  /** Its corner on screen. */
  x: number;
  y: number;
  size: number;
}

/** The pictures of one level that can be seen. */
export function levelTiles(level: number, view: MapView, frame: MapFrame): MapTile[] {
  const columns = FIRST_LEVEL_COLUMNS * 2 ** level;
  const rows = columns / WORLD_ASPECT;
  const size = view.width / columns;
  const start = pointAt(0, 0, view, frame);
  const end = pointAt(frame.width, frame.height, view, frame);
  const last = { column: Math.ceil(end.u * columns) - 1, row: Math.ceil(end.v * rows) - 1 };
  const tiles: MapTile[] = [];
  for (
    let row = Math.max(0, Math.floor(start.v * rows));
    row <= Math.min(rows - 1, last.row);
    row++
  ) {
    for (
      let column = Math.max(0, Math.floor(start.u * columns));
      column <= Math.min(columns - 1, last.column);
      column++
    ) {
      const key = `${level}/${column}/${row}`;
      const corner = framePoint({ u: column / columns, v: row / rows }, view, frame);
      tiles.push({ key, src: `./wow-forever/map/${key}.webp`, ...corner, size });
    }
  }
  return tiles;
}

/** The tiles to draw, in this order: a coarser picture lies below while the fine one loads. */
export function visibleTiles(view: MapView, frame: MapFrame) {
  const wanted = Math.ceil(Math.log2(view.width / FIRST_LEVEL_WIDTH));
  const level = limit(wanted, 0, DEEPEST_LEVEL);
  const below = level > 0 ? levelTiles(level - 1, view, frame) : [];
  return { level, tiles: [...below, ...levelTiles(level, view, frame)] };
}

export interface PlacedPins<Pin> {
  x: number;
  y: number;
  pins: Pin[];
  /** Never part of a crowd. */
  alone: boolean;
}

/** Gathers pins that would cover each other, and keeps the crowds away from those that stand alone. */
export function pinGroups<Pin extends { point: MapPoint }>(
  pins: readonly Pin[],
  view: MapView,
  frame: MapFrame,
  alone: (pin: Pin) => boolean,
): PlacedPins<Pin>[] {
  const groups: PlacedPins<Pin>[] = [];
  for (const pin of pins) {
    const { x, y } = framePoint(pin.point, view, frame);
    const crowd =
      !alone(pin) &&
      groups.find((group) => !group.alone && Math.hypot(group.x - x, group.y - y) < GROUP_PX);
    if (crowd) crowd.pins.push(pin);
    else groups.push({ x, y, pins: [pin], alone: alone(pin) });
  }
  const singles = groups.filter((group) => group.alone);
  for (const group of groups) {
    if (group.alone) continue;
    for (const single of singles) keepClear(group, single);
  }
  return groups;
}

/** From where the pins of a crowd stand apart; null when they are too close for any zoom. */
export function viewApart(pins: readonly { point: MapPoint }[], frame: MapFrame): MapView | null {
  const around = viewAround(
    pins.map(({ point }) => point),
    frame,
  );
  const nearest = clampView({ ...around, width: MAX_WIDTH }, frame);
  const parts = (view: MapView) => pinGroups(pins, view, frame, () => false).length > 1;
  return [around, nearest].find(parts) ?? null;
}

function keepClear(group: { x: number; y: number }, single: { x: number; y: number }) {
  const [dx, dy] = [group.x - single.x, group.y - single.y];
  const distance = Math.hypot(dx, dy);
  if (distance >= CLEAR_PX) return;
  const isOnTop = distance === 0;
  group.x = single.x + (isOnTop ? CLEAR_PX : (dx / distance) * CLEAR_PX);
  group.y = single.y + (isOnTop ? -CLEAR_PX : (dy / distance) * CLEAR_PX);
}

export function seenAgo(seenAt: number, now: number): string {
  const minutes = Math.max(0, Math.round((now - seenAt) / MINUTE_MS));
  if (minutes < 1) return 'Just now';
  return minutes < 60 ? `${minutes} min ago` : `${Math.round(minutes / 60)} h ago`;
}
