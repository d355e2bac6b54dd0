/*
 * Makes a full talent catalog for a class from its tree names and talent counts. Each tree is laid
 * out in seven rows, and its talents get names and ranks by stepping through word and number lists
 * from an offset that depends on the tree's place among all trees. Nothing is random, so the same
 * class and revision give the same catalog.
 */
import type {
  TalentCatalogTalent,
  TalentCatalogTree,
  TalentClassCatalog,
} from '@/lib/wow-talents/catalog-types';
import { type WowTalentClass, wowTalentClasses } from '@/lib/wow-talents/game-rules';
import { CDN_ORIGIN } from '@/shared/build-settings';

/** The trees of each class, with how many talents they have. */
const TREES: Record<WowTalentClass, Record<string, number>> = {
  warrior: { Arms: 17, Fury: 18, Protection: 19 },
  paladin: { Holy: 18, Protection: 16, Retribution: 18 },
  hunter: { 'Beast Mastery': 16, Marksmanship: 16, Survival: 18 },
  rogue: { Assassination: 17, Combat: 17, Subtlety: 19 },
  priest: { Discipline: 18, Holy: 17, 'Shadow Magic': 18 },
  shaman: { 'Elemental Combat': 16, Enhancement: 18, Restoration: 16 },
  mage: { Arcane: 18, Fire: 17, Frost: 19 },
  warlock: { Affliction: 17, Demonology: 19, Destruction: 16 },
  druid: { Balance: 17, 'Feral Combat': 19, Restoration: 16 },
};

const FIRST_WORDS = ['Quiet', 'Iron', 'Patient', 'Burning', 'Hollow', 'Swift', 'Sworn', 'Rising'];
const SECOND_WORDS = [
  'Resolve',
  'Cadence',
  'Verdict',
  'Focus',
  'Instinct',
  'Vigil',
  'Lantern',
  'Current',
  'Bargain',
  'Echo',
  'Threshold',
  'Reserve',
  'Momentum',
  'Discipline',
  'Horizon',
  'Ember',
  'Anchor',
  'Harvest',
  'Oath',
];
const MAX_RANKS = [5, 3, 2, 5, 3, 1, 2, 5, 3, 2];
/** Where the talents of a row stand, by how many there are. */
const COLUMNS = [[], [2], [2, 3], [1, 2, 3], [1, 2, 3, 4]];
/** Every other row leans to the right. */
const columns = (size: number, row: number) =>
  COLUMNS[size]!.map((column) => (size === 3 && row % 2 === 0 ? column + 1 : column));

const ART = 'Brevane/world-of-warcraft-forever/talents/demo-2026-09-13';

export const slug = (name: string) =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

/** How many talents each row has; the last one always has a single talent. */
function rowSizes(count: number) {
  // These six rows and the single last talent make 16, the smallest tree this can build.
  const sizes = [3, 3, 2, 3, 2, 2];
  // Spreads the talents beyond 16 over the fifth, sixth and third rows, in turn from the end of
  // the count. For 18 the sixth and then the fifth grow, giving 3, 3, 2, 3, 3, 3 and 1. Beyond 22
  // a row would need five columns, which COLUMNS doesn't have.
  for (let rest = count - 16; rest > 0; rest -= 1) sizes[[2, 4, 5][rest % 3]!]! += 1;
  return [...sizes, 1];
}

function talentTree(name: string, count: number, place: number): TalentCatalogTree {
  const id = slug(name);
  const talents: TalentCatalogTalent[] = [];
  rowSizes(count).forEach((size, index) => {
    for (const column of columns(size, index + 1)) {
      const nth = talents.length;
      // The lists have 8 and 19 words, which share no factor, so a pair of words comes back only
      // after 152 talents. Ids built from the names therefore stay unique within a tree. The first
      // talent of place 0 is Quiet Resolve, that of place 1 Burning Vigil.
      const talent = `${FIRST_WORDS[(nth + place * 3) % 8]} ${SECOND_WORDS[(nth + place * 5) % 19]}`;
      // The talent of the last row has one rank whatever the list says.
      const maxRank = index === 6 ? 1 : MAX_RANKS[(nth + place) % 10]!;
      talents.push({
        id: `${id}-${slug(talent)}`,
        name: talent,
        maxRank,
        row: index + 1,
        column,
        icon: `${CDN_ORIGIN}/${ART}/icons/${slug(talent)}.jpg`,
        ranks: Array.from({ length: maxRank }, (_, rank) => ({
          rank: rank + 1,
          text: `A sample talent: ${name} does ${(rank + 1) * 2}% more of what it does best.`,
          estimated: rank > 0,
        })),
        ...(maxRank === 1 && { cost: 'Instant | 2 min cooldown' }),
      });
    }
  });
  const last = talents.at(-1)!;
  // The last talent stands in column 2, and the row above fills that column whether it has two,
  // three or four talents, so the prerequisite is its direct neighbour.
  const above = talents.findLast(({ row, column }) => row < last.row && column === last.column);
  if (above) last.prerequisite = above.id;
  return {
    id,
    name,
    icon: `${CDN_ORIGIN}/${ART}/icons/${id}.jpg`,
    background: `${CDN_ORIGIN}/${ART}/backgrounds/${100 + place}.jpg`,
    talents,
  };
}

/** Made-up talents in the real trees, for a world in which nobody has the game's own. */
export function sampleTalentCatalog(
  revision: string,
  classSlug: WowTalentClass,
): TalentClassCatalog {
  // Assumes three trees in each class, so that no two trees share a place: the class at index 2
  // gets places 6, 7 and 8.
  const first = wowTalentClasses.indexOf(classSlug) * 3;
  return {
    game: 'wow-forever',
    revision,
    classSlug,
    className: classSlug.charAt(0).toUpperCase() + classSlug.slice(1),
    icon: `${CDN_ORIGIN}/${ART}/icons/class_${classSlug}.jpg`,
    reviewedAt: revision.slice(-10),
    source: '',
    sourceDigest: '0'.repeat(64),
    maxLevel: 60,
    trees: Object.entries(TREES[classSlug]).map(([name, count], index) =>
      talentTree(name, count, first + index),
    ),
    rules: { minimumLevel: 10, firstPointLevel: 10, pointsPerLevel: 1, pointsPerRow: 5 },
    raceIds: ['horde:orc', 'alliance:human', 'alliance:dwarf'],
  };
}

export function sampleTalents(revision: string): Record<string, TalentClassCatalog> {
  return Object.fromEntries(
    wowTalentClasses.map((name) => [name, sampleTalentCatalog(revision, name)]),
  );
}
