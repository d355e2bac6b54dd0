/*
 * Builds a map release out of seeded random numbers: worlds with drawn islands, icons, and markers
 * that stand on the land. Worlds and icons are made first, since markers refer to both, and the
 * counts are taken from the finished markers. The release is then turned into JSON once, and its
 * digest is that of those very bytes. Since the random numbers depend on fixed seeds and on the
 * order of the draws, a change to a name, a loop or a draw gives another digest, which the build
 * settings have to match.
 */
import { createHash } from 'node:crypto';
import { aion2FieldBosses } from '@/shared/aion2-combat/field-bosses';
import {
  type MapIcon,
  type MapMarker,
  type MapRelease,
  type MapWorld,
  WORLD_IDS,
} from '@/shared/readings/aion2-pet-map';
import { nameAndGroup } from './world/map-worlds';
import { createRandom, type Random } from './world/random';
import { WILD_MONSTERS } from './world/wild-monsters';

/** The app takes a release with exactly as many markers as the game's. */
const MARKERS = 63_652;
/**
 * World images run from 0 to 1024 on both axes, which makes 0 to 8192 in game coordinates.
 */
const IMAGE = 1024;
/** Game coordinates to one unit of the map's image. */
const SCALE = 8;

/**
 * The order matters: a name's place in the flattened list picks its icon and its home worlds.
 */
const GATHERED: Record<string, string[]> = {
  herb: ['Aria', 'Azpha', 'Calendula', 'Targena'],
  log: ['Asvata Log', 'Yggdrasil Log'],
  gemstone: ['Diamond Gemstone', 'Ruby Gemstone', 'Sapphire Gemstone'],
  ore: ['Odyle', 'Orichalcum Ore'],
  crop: [
    'Conide',
    'Coriolus',
    'Cypri',
    'Inina',
    'Kukuru',
    'Mela',
    'Morfa',
    'Ohkra',
    'Pujery',
    'Raydam',
  ],
};

const CATEGORIES: Record<string, string> = {
  monster: 'Monsters',
  'field-boss': 'Field bosses',
  herb: 'Herbs',
  log: 'Wood',
  gemstone: 'Gemstones',
  ore: 'Ore',
  crop: 'Crops',
  monolith: 'Monoliths',
  merchant: 'Merchants',
  landmark: 'Landmarks',
};

type Island = [x: number, y: number, radius: number][];

interface World {
  id: string;
  /** The land is a heap of discs, so that a spot on it is a spot on one of them. */
  island: Island;
  /**
   * The SVG text itself; `row.image` holds its path, hash and size, so the two have to be made
   * together.
   */
  picture: string;
  row: MapWorld;
}

function sha256(data: string | Buffer) {
  return createHash('sha256').update(data).digest('hex');
}

/**
 * Paints the same discs three times from the widest to the narrowest, each layer lighter than the
 * one below. A disc of radius 100 is drawn with 122, 106 and 86, which leaves rings like a shore
 * around the land.
 */
function picture(island: Island, hue: number) {
  const discs = (wider: number) =>
    island.map(([x, y, radius]) => `<circle cx="${x}" cy="${y}" r="${radius + wider}"/>`).join('');
  const layer = (lightness: number, wider: number) =>
    `<g fill="hsl(${hue} 26% ${lightness}%)">${discs(wider)}</g>`;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${IMAGE} ${IMAGE}" width="${IMAGE}" height="${IMAGE}"><rect width="${IMAGE}" height="${IMAGE}" fill="hsl(${hue} 30% 14%)"/>${layer(20, 22)}${layer(30, 6)}${layer(36, -14)}</svg>`;
}

function sampleWorld(id: string): World {
  const { int } = createRandom(`world ${id}`);
  const island: Island = [[512, 512, 170]];
  // New discs are placed around one that is already there, so the island grows outwards from the
  // big disc in the middle.
  while (island.length < 28) {
    const [x, y] = island[int(0, island.length - 1)]!;
    // The limits keep the drawing inside the image: the widest disc has radius 110 and its outer
    // layer adds 22, so a centre at 144 reaches down to 12 and one at 880 up to 1012.
    const place = (from: number) => Math.min(880, Math.max(144, from + int(-130, 130)));
    island.push([place(x), place(y), int(46, 110)]);
  }
  // The hue comes from the same sequence as the discs, so another number of draws above would
  // change the colour too.
  const drawn = picture(island, int(0, 359));
  const [name, group] = nameAndGroup(id);
  return {
    id,
    island,
    picture: drawn,
    row: {
      id,
      name,
      group,
      gameMinX: 0,
      gameMaxX: IMAGE * SCALE,
      gameMinY: 0,
      gameMaxY: IMAGE * SCALE,
      tileMinLng: 0,
      tileMaxLng: IMAGE,
      tileMinLat: 0,
      tileMaxLat: IMAGE,
      image: { path: `images/${id}.webp`, sha256: sha256(drawn), bytes: drawn.length },
    },
  };
}

function iconPicture(index: number) {
  // The hues of the 16 icons go from 0 to 15 × 23 = 345, so they all differ.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 256 256" width="256" height="256"><circle cx="128" cy="128" r="112" fill="hsl(${index * 23} 45% 30%)"/><path d="M128 56l60 72-60 72-60-72z" fill="hsl(${index * 23} 60% 70%)"/></svg>`;
}

/**
 * The monolith has to stay first: `sampleMarkers` takes icon 0 for monoliths and shares out the
 * rest among the gathered things.
 */
function sampleIcons() {
  const textures = Array.from({ length: 15 }, (_, index) => `Icon_Sample_Gather_${index + 1}`);
  const files = [
    { raw: '/map/icon/monolith.webp', path: 'icons/monolith.webp' },
    ...textures.map((name) => ({
      raw: `/assets/Game/UI/Resource/Texture/Item/ETC/${name}.${name}`,
      path: `icons/resource-${name}.webp`,
    })),
  ];
  return files.map((file, index): { row: MapIcon; picture: string } => {
    const drawn = iconPicture(index);
    // The drawing is plain ASCII, so its length in characters is also its length in bytes.
    const size = { bytes: drawn.length, width: 256, height: 256 };
    return { row: { ...file, sha256: sha256(drawn), ...size }, picture: drawn };
  });
}

/**
 * Picks a disc, then a point in a square around its centre, and scales it to game coordinates.
 */
function spot({ island }: World, { int, pick }: Random): [number, number] {
  const [x, y, radius] = pick(island);
  // With 0.7 of the radius even the corners of the square lie on the disc: for a radius of 100 a
  // corner is 70 away on both axes, which is about 99 from the centre.
  const reach = Math.floor(radius * 0.7);
  return [(x + int(-reach, reach)) * SCALE, (y + int(-reach, reach)) * SCALE];
}

type Sight = Omit<MapMarker, 'id' | 'points' | 'worldId'>;

function sampleMarkers(worlds: World[], icons: MapIcon[]): MapMarker[] {
  const random = createRandom('map markers');
  const markers: MapMarker[] = [];
  // Ids follow the order of adding, from m1 on. All spots come from one random sequence, so a
  // marker added early moves those after it.
  const add = (world: World, sight: Sight) =>
    markers.push({
      id: `m${markers.length + 1}`,
      worldId: world.id,
      ...sight,
      points: [spot(world, random)],
    });
  const npc = (code: number) => ({ type: 'npc', id: String(code) });

  for (const [code, { name, faction }] of aion2FieldBosses) {
    // A boss needs at least one world whose group equals its faction, or there is nothing to pick
    // from.
    const homes = worlds.filter((world) => world.row.group === faction);
    add(random.pick(homes), { name, type: 'monster', category: 'field-boss', db: npc(code) });
  }
  const gathered = Object.entries(GATHERED).flatMap(([category, names]) =>
    names.map((name) => ({ name, category })),
  );
  for (const world of worlds) {
    const icon = icons[0]!.path;
    for (let count = 0; count < 6; count++) {
      add(world, { name: 'Monolith', type: 'location', category: 'monolith', icon });
    }
    add(world, { name: 'General Goods', type: 'service', category: 'merchant' });
    add(world, { name: 'Old Lookout', type: 'location', category: 'landmark' });
  }
  // Everything grows in one land of each faction.
  const lands = ['elyos', 'asmodians'].map((faction) =>
    worlds.filter(({ row }) => row.group === faction),
  );
  for (const [index, sight] of gathered.entries()) {
    // Skips the monolith's icon and starts over when the textures run out: of 15 textures, things
    // 0 and 15 both get icon 1, thing 14 gets icon 15.
    const texture = icons[1 + (index % (icons.length - 1))]!.path;
    for (const homes of lands) {
      // Takes the faction's worlds in turn, so all 40 markers of a thing in that faction share one
      // world.
      const home = homes[index % homes.length]!;
      for (let count = 0; count < 40; count++) {
        add(home, { ...sight, type: 'gatherable', icon: texture });
      }
    }
  }
  // Monsters fill whatever room is left, going round their list as often as needed. This brings
  // the total to exactly `MARKERS` as long as the loops above stay below it.
  for (let index = 0; markers.length < MARKERS; index++) {
    const { code, name, level, world } = WILD_MONSTERS[index % WILD_MONSTERS.length]!;
    // `world` is a position in the list of worlds, so it depends on the order of `WORLD_IDS`.
    add(worlds[world]!, {
      name,
      type: 'monster',
      category: 'monster',
      subtitle: `Level ${level}`,
      db: npc(code),
    });
  }
  return markers;
}

/**
 * Tallies markers by world and then by category. A pair without markers has no entry instead of a
 * zero.
 */
function counted(markers: MapMarker[]) {
  const counts: MapRelease['counts'] = {};
  for (const { worldId, category } of markers) {
    counts[worldId] ??= {};
    counts[worldId][category] = (counts[worldId][category] ?? 0) + 1;
  }
  return counts;
}

function makeRelease() {
  const worlds = WORLD_IDS.map(sampleWorld);
  const icons = sampleIcons();
  const rows = icons.map((icon) => icon.row);
  const markers = sampleMarkers(worlds, rows);
  const release: MapRelease = {
    version: 1,
    worlds: worlds.map((world) => world.row),
    markers,
    counts: counted(markers),
    categoryLabels: CATEGORIES,
    icons: rows,
  };
  // The keys are the paths that the release itself names, so a request for one of them can be
  // answered straight from this map.
  const pictures = new Map([
    ...worlds.map((world) => [world.row.image.path, world.picture] as const),
    ...icons.map((icon) => [icon.row.path, icon.picture] as const),
  ]);
  // The digest holds for these bytes alone; turning the release into JSON again with other spacing
  // or key order would break it.
  const body = Buffer.from(JSON.stringify(release));
  return { body, digest: sha256(body), pictures };
}

/**
 * Kept as long as the module is loaded, so all callers share one object and must not change it.
 */
let made: ReturnType<typeof makeRelease> | null = null;

/** Sample worlds with as many markers as the game's; made when somebody first asks for them. */
export function sampleMapRelease() {
  made ??= makeRelease();
  return made;
}
