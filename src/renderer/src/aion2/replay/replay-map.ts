import type { ArenaBounds, ReplayFrame, ReplayMarker } from './replay-frame';

/** A place on the map, in percent of its width and height; y points down. */
interface MapPlace {
  x: number;
  y: number;
}

/** Where the arena lies on the map. */
const PLOT = { left: 14, top: 18, size: 72 } as const;

/** The length of the scale, which is read as ten metres. */
export const SCALE_UNITS = 1000;

/** How near a player's marker may come to a boss's. */
const NEAREST_PX = 36;
const NEAREST_UNMEASURED = 9;
const LABEL_ROOM = { x: 7, y: 9 };
/** Beyond this many, the lines would only be a haze. */
const MOST_LINES = 200;

/** World units per percent of the map. */
export function mapScale({ minX, maxX }: ArenaBounds) {
  return (maxX - minX) / PLOT.size;
}

export function mapPlace(arena: ArenaBounds, x: number, y: number): MapPlace {
  const scale = mapScale(arena);
  return {
    x: PLOT.left + (x - arena.minX) / scale,
    y: PLOT.top + (arena.maxY - y) / scale,
  };
}

function multiplesBetween(low: number, high: number) {
  const first = Math.ceil(low / SCALE_UNITS);
  const count = Math.floor(high / SCALE_UNITS) - first + 1;
  if (count > MOST_LINES) return [];
  return Array.from({ length: Math.max(0, count) }, (_, i) => (first + i) * SCALE_UNITS);
}

/** The lines of the grid as one path over the whole map. */
export function gridPath(arena: ArenaBounds) {
  const { minX, maxY } = arena;
  const scale = mapScale(arena);
  const left = minX - PLOT.left * scale;
  const top = maxY + PLOT.top * scale;
  const upright = multiplesBetween(left, left + 100 * scale);
  const level = multiplesBetween(top - 100 * scale, top);
  return [
    ...upright.map((x) => `M${mapPlace(arena, x, 0).x} 0V100`),
    ...level.map((y) => `M0 ${mapPlace(arena, 0, y).y}H100`),
  ].join('');
}

/** A marker where the map shows it, so that players and bosses don't cover one another. */
export interface PlacedMarker extends ReplayMarker {
  place: MapPlace;
  /** Its name stands above it. */
  above: boolean;
  /** A boss hit this player last. */
  hit: boolean;
}

function pushedAway(place: MapPlace, boss: MapPlace, nearest: number): MapPlace {
  const x = place.x - boss.x;
  const y = place.y - boss.y;
  const distance = Math.hypot(x, y);
  if (distance >= nearest) return place;
  if (distance === 0) return { x: boss.x + nearest, y: boss.y };
  return { x: boss.x + (x * nearest) / distance, y: boss.y + (y * nearest) / distance };
}

export function placedMarkers(
  { markers, aims }: Pick<ReplayFrame, 'markers' | 'aims'>,
  arena: ArenaBounds,
  /** Of the map in px; 0 before it is measured. */
  width: number,
): PlacedMarker[] {
  const nearest = width > 0 ? (NEAREST_PX * 100) / width : NEAREST_UNMEASURED;
  const bosses = markers
    .filter(({ kind }) => kind === 'target')
    .map(({ x, y }) => mapPlace(arena, x, y));
  const placed = markers.map((marker) => {
    const place = mapPlace(arena, marker.x, marker.y);
    if (marker.kind === 'target') return { marker, place };
    return { marker, place: bosses.reduce((at, boss) => pushedAway(at, boss, nearest), place) };
  });
  return placed.map(({ marker, place }) => ({
    ...marker,
    place,
    above:
      marker.kind === 'player' &&
      placed.some(({ marker: other, place: { x, y } }) => {
        const below = y - place.y;
        const beside = Math.abs(x - place.x) < LABEL_ROOM.x;
        return other !== marker && beside && below >= 0 && below < LABEL_ROOM.y;
      }),
    hit: aims.some(({ to }) => to === marker.key),
  }));
}
