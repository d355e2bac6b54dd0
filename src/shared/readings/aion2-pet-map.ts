import { buildSettings } from '../build-settings';
import { distinct, isCount, isFiniteNumber, isRecord, isWholeBetween } from '../value-rules';

const MARKERS = 63_652;
const ICONS = 16;
const MAX_ICON_BYTES = 512_000;
const ICON_SIZE = 256;
const MONOLITH_ICON = { raw: '/map/icon/monolith.webp', path: 'icons/monolith.webp' };
const SHA256 = /^[0-9a-f]{64}$/;
/** The game's path of an item's texture, which names the texture twice. */
const ITEM_TEXTURE = /^\/assets\/Game\/UI\/Resource\/Texture\/Item\/ETC\/(\w+)\.\1$/;

/** The release's folder, which is named after the digest of the release itself. */
export const MAP_BASE = `${buildSettings.cdnOrigin}/aion-2/map/${buildSettings.petMapDigest}/`;

// biome-ignore format: one world a row would say no more
export const WORLD_IDS: readonly string[] = [
  '1000', '1010', '1011', '1100', '1110', '1111', '20', '22', '23', '50', '60', '61', '62', '63',
  '64', '200001', '200002', '200003', '200004', '200005', '200006', '210001', '210004', '210006',
  '210007', '210008', '210009', '210010', '210011', '210012', '210014', '210017', '210018',
  '210019', '220001', '220002', '220006', '220007', '220008', '220009', '220010', '220011',
  '220014', '220019', '220020', '220021', '220022',
];

const WORLD_GROUPS = [
  'elyos',
  'asmodians',
  'abyss',
  'dungeons',
  'elyos-dungeons',
  'asmodian-dungeons',
  'pvp',
] as const;

const MARKER_TYPES = [
  'service',
  'npc',
  'monster',
  'gatherable',
  'collectable',
  'location',
] as const;

const BOUNDS = [
  'gameMinX',
  'gameMaxX',
  'gameMinY',
  'gameMaxY',
  'tileMinLng',
  'tileMaxLng',
  'tileMinLat',
  'tileMaxLat',
] as const;

interface ReleaseFile {
  path: string;
  sha256: string;
  bytes: number;
}

/** A world with the game coordinates that its image covers, and the image's own. */
export interface MapWorld extends Record<(typeof BOUNDS)[number], number> {
  id: string;
  name: string;
  group: (typeof WORLD_GROUPS)[number];
  image: ReleaseFile;
}

export interface MapMarker {
  id: string;
  name: string;
  worldId: string;
  type: (typeof MARKER_TYPES)[number];
  category: string;
  /** Game coordinates. */
  points: [x: number, y: number][];
  subtitle?: string;
  icon?: string;
  /** What the marker shows, in the database of items. */
  db?: { type: string; id: string };
}

export interface MapIcon extends ReleaseFile {
  /** The game's own path of the picture. */
  raw: string;
  width: number;
  height: number;
}

/** Where monsters, gatherables and services are found in the game's worlds. */
export interface MapRelease {
  version: 1;
  worlds: MapWorld[];
  markers: MapMarker[];
  /** How many markers a world has of each category. */
  counts: Record<string, Record<string, number>>;
  categoryLabels: Record<string, string>;
  icons: MapIcon[];
}

type Fields = Record<string, unknown>;

function requireThat(holds: boolean, failure: string): asserts holds {
  if (!holds) throw new Error(failure);
}

function isText(value: unknown): value is string {
  return typeof value === 'string';
}

/** The address of a world's map image. */
export function mapImageUrl({ id, image }: Pick<MapWorld, 'id' | 'image'>): string {
  const sound =
    WORLD_IDS.includes(id) && image.path === `images/${id}.webp` && SHA256.test(image.sha256);
  requireThat(sound, 'Invalid world image reference');
  return MAP_BASE + image.path;
}

export function mapIconUrl({ raw, path, sha256, bytes, width, height }: MapIcon): string {
  const texture = ITEM_TEXTURE.exec(raw)?.[1];
  const expected =
    raw === MONOLITH_ICON.raw ? MONOLITH_ICON.path : texture && `icons/resource-${texture}.webp`;
  const sound =
    path === expected &&
    SHA256.test(sha256) &&
    isWholeBetween(bytes, 1, MAX_ICON_BYTES) &&
    width === ICON_SIZE &&
    height === ICON_SIZE;
  requireThat(sound, 'Invalid map icon reference');
  return MAP_BASE + path;
}

function releaseFile(value: unknown): ReleaseFile | null {
  if (!isRecord(value) || !isText(value.path) || !isText(value.sha256)) return null;
  const { path, sha256, bytes } = value;
  return isFiniteNumber(bytes) ? { path, sha256, bytes } : null;
}

function mapWorld(value: unknown): MapWorld {
  const failure = 'Invalid map world';
  requireThat(isRecord(value), failure);
  const { id, name, group } = value;
  const image = releaseFile(value.image);
  const bounds = Object.fromEntries(BOUNDS.map((bound) => [bound, value[bound]]));
  requireThat(
    isText(id) &&
      WORLD_IDS.includes(id) &&
      isText(name) &&
      image !== null &&
      Object.values(bounds).every(Number.isFinite) &&
      bounds.gameMinX !== bounds.gameMaxX &&
      bounds.gameMinY !== bounds.gameMaxY &&
      WORLD_GROUPS.includes(group as MapWorld['group']),
    failure,
  );
  const world = { id, name, group, ...bounds, image } as MapWorld;
  mapImageUrl(world);
  return world;
}

function mapIcon(value: unknown): MapIcon {
  const file = releaseFile(value);
  const { raw, width, height } = (value ?? {}) as Fields;
  requireThat(
    file !== null && isText(raw) && Number.isFinite(width) && Number.isFinite(height),
    'Invalid map icon table',
  );
  const icon = { raw, ...file, width: width as number, height: height as number };
  mapIconUrl(icon);
  return icon;
}

function isPoint(value: unknown): value is [number, number] {
  return (
    Array.isArray(value) &&
    value.length === 2 &&
    Number.isFinite(value[0]) &&
    Number.isFinite(value[1])
  );
}

function mapMarker(value: unknown, worldIds: Set<string>, icons: Set<unknown>): MapMarker {
  const failure = 'Invalid map marker';
  requireThat(isRecord(value), failure);
  const { id, name, worldId, type, category, points, subtitle, icon, db } = value;
  requireThat(isText(id) && isText(name) && isText(worldId) && isText(category), failure);
  requireThat(worldIds.has(worldId) && MARKER_TYPES.includes(type as MapMarker['type']), failure);
  const isMonolith = category === 'monolith';
  if (icon === undefined) requireThat(!isMonolith, failure);
  else {
    requireThat(icons.has(icon) && (isMonolith || type === 'gatherable'), failure);
    requireThat(!isMonolith || icon === MONOLITH_ICON.path, failure);
  }
  requireThat(Array.isArray(points) && points.length > 0 && points.every(isPoint), failure);
  const marker: MapMarker = {
    id,
    name,
    worldId,
    type: type as MapMarker['type'],
    category,
    points: points.map(([x, y]) => [x, y]),
  };
  if (isText(subtitle)) marker.subtitle = subtitle;
  if (icon !== undefined) marker.icon = icon as string;
  if (isRecord(db) && isText(db.type) && isText(db.id)) marker.db = { type: db.type, id: db.id };
  return marker;
}

function worldCounts(value: unknown): Record<string, number> {
  requireThat(isRecord(value), 'Invalid map counts');
  requireThat(Object.values(value).every(isCount), 'Invalid category count');
  return { ...value } as Record<string, number>;
}

/** A copy of a parsed release that holds nothing but sound entries; throws for any other. */
export function acceptMapRelease(value: unknown): MapRelease {
  requireThat(isRecord(value), 'Invalid map release envelope');
  const { version, worlds, markers, icons, counts, categoryLabels } = value;
  const isList = (list: unknown, length: number): list is unknown[] =>
    Array.isArray(list) && list.length === length;
  requireThat(
    version === 1 &&
      isList(worlds, WORLD_IDS.length) &&
      isList(markers, MARKERS) &&
      isList(icons, ICONS) &&
      isRecord(counts) &&
      isRecord(categoryLabels),
    'Invalid map release envelope',
  );

  const accepted = worlds.map(mapWorld);
  const worldIds = new Set(accepted.map((world) => world.id));
  requireThat(worldIds.size === WORLD_IDS.length, 'Duplicate map worlds');

  const table = icons.map(mapIcon);
  requireThat(
    table.some((icon) => icon.raw === MONOLITH_ICON.raw) &&
      distinct(table.map((icon) => icon.raw)) &&
      distinct(table.map((icon) => icon.path)),
    'Incomplete or duplicated map icon table',
  );
  const iconPaths = new Set<unknown>(table.map((icon) => icon.path));

  const labels = Object.entries(categoryLabels);
  return {
    version,
    worlds: accepted,
    markers: markers.map((marker) => mapMarker(marker, worldIds, iconPaths)),
    counts: Object.fromEntries(
      [...worldIds]
        .filter((id) => counts[id] !== undefined)
        .map((id) => [id, worldCounts(counts[id])]),
    ),
    categoryLabels: Object.fromEntries(
      labels.map(([category, label]) => {
        requireThat(isText(label), 'Invalid category label');
        return [category, label];
      }),
    ),
    icons: table,
  };
}
