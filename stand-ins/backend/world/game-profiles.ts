/*
 * Creates a game profile for each WoW Forever character that has an account. Professions and their
 * recipes come from the sample recipe catalogue, talents from the sample talent trees, and gear
 * from a fixed set. A character's place in the filtered list decides its professions, while level
 * and class decide its talents.
 */
import { WOW_FOREVER_REVISION, wowTalentClasses } from '@/lib/wow-talents/game-rules';
import { sampleRecipes } from '../../catalogues/sample-recipes';
import { sampleTalentCatalog } from '../../catalogues/sample-talents';
import { type Character, characters } from './characters';
import { namedItem, WOW_RECIPES } from './names';
import type { Random } from './random';
import { defineTable, type Entry } from './store';
import { HOUR } from './time';

/** What Battle.net says about a WoW Forever character, by its id. */
export interface GameProfile extends Entry {
  fetchedAt: number;
  itemLevel: number;
  honorableKills: number;
  pvpRank: number;
  talents: {
    name: string;
    /**
     * The sum of the ranks in the picks of this tree.
     */
    points: number;
    picks: { name: string; rank: number; spellId?: number }[];
  }[];
  gear: { slot: string; itemId: number; enchantId?: number; bonusIds: number[] }[];
  professions: { name: string; skill: number; max: number; primary: boolean; recipes: string[] }[];
}

/**
 * The set removes repeats among the recipes' professions only, not against the three names after
 * it.
 */
const CRAFTS = [
  ...new Set(WOW_RECIPES.map((recipe): string => recipe.profession)),
  'Enchanting',
  'Engineering',
  'Mining',
];
const MAX_SKILL = 300;

/**
 * Profiles are given this very array and not a copy, so treat it as read-only.
 */
const GEAR = [
  { slot: 'HEAD', itemId: namedItem('Hood of the Long Winter').id, bonusIds: [] },
  { slot: 'FINGER_1', itemId: namedItem('Signet of the Sunken Court').id, bonusIds: [] },
  { slot: 'FEET', itemId: namedItem('Boots of the Patient Hunter').id, bonusIds: [] },
];

/** After the two that a character has chosen. */
const SECONDARY = ['Cooking', 'First Aid', 'Fishing'];

function profession(name: string, primary: boolean, random: Random) {
  const skill = random.int(150, MAX_SKILL);
  const shared = WOW_RECIPES.filter((recipe) => recipe.profession === name);
  const names = Object.keys(sampleRecipes(name).recipes);
  // Recipes from the shared sample list are known whatever the skill. Each other one depends on
  // it: a skill of 150 out of 300 gives a chance of one half. A shared recipe that the catalogue
  // lacks is not added.
  const recipes = names.filter(
    (recipe) => shared.some((known) => known.name === recipe) || random.chance(skill / MAX_SKILL),
  );
  return { name, skill, max: MAX_SKILL, primary, recipes };
}

/** Most points in one tree, the rest in the next, each filled from its top. */
function talentsOf({ classId, level }: Character, random: Random): GameProfile['talents'] {
  const classSlug = wowTalentClasses.find((name) => name === classId);
  if (!classSlug) return [];
  const { trees } = sampleTalentCatalog(WOW_FOREVER_REVISION, classSlug);
  const lead = random.int(0, trees.length - 1);
  // Points begin at level 10: level 60 has 51 and level 9 has none. Both calls that spend points
  // draw on this one count, so the leading tree must go first.
  let left = Math.max(0, level - 9);
  const spend = (place: number, most: number) => {
    const picks: GameProfile['talents'][number]['picks'] = [];
    let points = 0;
    for (const { name, maxRank } of trees[place]!.talents) {
      // Limited by the talent, the points left and the tree's share. With 28 of 31 spent, a talent
      // of five ranks gets three.
      const rank = Math.min(maxRank, left, most - points);
      if (rank <= 0) break;
      picks.push({ name, rank });
      points += rank;
      left -= rank;
    }
    return { place, name: trees[place]!.name, points, picks };
  };
  const second = (lead + 1) % trees.length;
  // At 51 points, large enough trees get 31, 20 and 0. The empty one is kept so that all three are
  // listed, and sorting brings back the catalogue's order before the place is dropped.
  return [spend(lead, 31), spend(second, 51), spend((lead + 2) % trees.length, 0)]
    .sort((one, other) => one.place - other.place)
    .map(({ place: _, ...tree }) => tree);
}

export const gameProfiles = defineTable<GameProfile>('gameProfiles', ({ now, random, rows }) =>
  rows(characters)
    .filter(({ gameSlug, accountId }) => gameSlug === 'wow-forever' && accountId)
    .map((character, place): GameProfile => {
      // Two places apart in a list of at least three, so never the same entry twice. With five
      // entries, place 4 takes entries 4 and 1.
      const crafts = [CRAFTS[place % CRAFTS.length]!, CRAFTS[(place + 2) % CRAFTS.length]!];
      return {
        id: character.id,
        fetchedAt: now - random.int(1, 20) * HOUR,
        itemLevel: character.itemLevel,
        honorableKills: random.int(0, 2400),
        pvpRank: random.int(0, 10),
        talents: talentsOf(character, random),
        gear: random.chance(0.8) ? GEAR : GEAR.slice(1),
        professions: [
          ...crafts.map((name) => profession(name, true, random)),
          profession(SECONDARY[place % SECONDARY.length]!, false, random),
        ],
      };
    }),
);
