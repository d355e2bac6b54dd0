import { buildSettings } from '../build-settings';
import {
  array,
  count,
  every,
  everyEntry,
  named,
  number,
  oneOf,
  only,
  optional,
  orSay,
  type Read,
  type Reader,
  record,
  text,
  undefinedOr,
  where,
} from '../readers';
import { distinct, isRecord, isWholeBetween } from '../value-rules';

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

const worldIds: ReadonlySet<unknown> = new Set(WORLD_IDS);
const worldId = only((value): value is string => worldIds.has(value));
const releaseFile = { path: text, sha256: text, bytes: number };

/** A world with the game coordinates that its image covers, and the image's own. */
const world = where(
  record({
    id: worldId,
    name: text,
    group: oneOf(
      'elyos',
      'asmodians',
      'abyss',
      'dungeons',
      'elyos-dungeons',
      'asmodian-dungeons',
      'pvp',
    ),
    gameMinX: number,
    gameMaxX: number,
    gameMinY: number,
    gameMaxY: number,
    tileMinLng: number,
    tileMaxLng: number,
    tileMinLat: number,
    tileMaxLat: number,
    image: record(releaseFile),
  }),
  ({ gameMinX, gameMaxX, gameMinY, gameMaxY }) => gameMinX !== gameMaxX && gameMinY !== gameMaxY,
);
export type MapWorld = Read<typeof world>;

const icon = record({
  /** The game's own path of the picture. */
  raw: text,
  ...releaseFile,
  width: number,
  height: number,
});
export type MapIcon = Read<typeof icon>;

function isPoint(value: unknown) {
  return (
    Array.isArray(value) &&
    value.length === 2 &&
    Number.isFinite(value[0]) &&
    Number.isFinite(value[1])
  );
}

const marker = where(
  record({
    id: text,
    name: text,
    worldId,
    type: oneOf('service', 'npc', 'monster', 'gatherable', 'collectable', 'location'),
    category: text,
    /** Game coordinates. */
    points: only(
      (value): value is [x: number, y: number][] =>
        Array.isArray(value) && value.length > 0 && value.every(isPoint),
    ),
    subtitle: optional(text),
    icon: undefinedOr(text),
    /** What the marker shows, in the database of items. */
    db: optional(record({ type: text, id: text })),
  }),
  ({ type, category, icon: path }) =>
    category === 'monolith'
      ? path === MONOLITH_ICON.path
      : path === undefined || type === 'gatherable',
);
export type MapMarker = Read<typeof marker>;

const listOf = (entries: number) => where(array, ({ length }) => length === entries);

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

function requireThat(holds: boolean, failure: string): asserts holds {
  if (!holds) throw new Error(failure);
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

/** Reads a part of the release, or fails with what is wrong with it. */
const accepting = <Value>(read: Reader<Value>, failure: string) =>
  orSay(named('map release', read), failure);

const mapEnvelope = accepting(
  record({
    version: oneOf(1),
    worlds: listOf(WORLD_IDS.length),
    markers: listOf(MARKERS),
    icons: listOf(ICONS),
    counts: only(isRecord),
    categoryLabels: only(isRecord),
  }),
  'Invalid map release envelope',
);
const mapWorld = accepting(world, 'Invalid map world');
const mapIcon = accepting(icon, 'Invalid map icon table');
const mapMarkers = accepting(every(marker, MARKERS), 'Invalid map marker');
const worldCounts = accepting(only(isRecord), 'Invalid map counts');
const categoryCounts = accepting(everyEntry(count), 'Invalid category count');
const categoryLabels = accepting(everyEntry(text), 'Invalid category label');

/** A copy of a parsed release that holds nothing but sound entries; throws for any other. */
export function acceptMapRelease(value: unknown): MapRelease {
  const release = mapEnvelope(value);

  const worlds = Array.from(release.worlds, (entry) => {
    const known = mapWorld(entry);
    mapImageUrl(known);
    return known;
  });
  requireThat(distinct(worlds.map(({ id }) => id)), 'Duplicate map worlds');

  const icons = Array.from(release.icons, (entry) => {
    const known = mapIcon(entry);
    mapIconUrl(known);
    return known;
  });
  requireThat(
    icons.some(({ raw }) => raw === MONOLITH_ICON.raw) &&
      distinct(icons.map(({ raw }) => raw)) &&
      distinct(icons.map(({ path }) => path)),
    'Incomplete or duplicated map icon table',
  );

  const markers = mapMarkers(release.markers);
  const iconPaths = new Set<string | undefined>([undefined, ...icons.map(({ path }) => path)]);
  requireThat(
    markers.every((known) => iconPaths.has(known.icon)),
    'Invalid map marker',
  );

  const counted = WORLD_IDS.filter((id) => release.counts[id] !== undefined);
  return {
    version: release.version,
    worlds,
    markers,
    counts: Object.fromEntries(
      counted.map((id) => [id, categoryCounts(worldCounts(release.counts[id]))]),
    ),
    categoryLabels: categoryLabels(release.categoryLabels),
    icons,
  };
}
