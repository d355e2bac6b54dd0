import { characters } from './characters';
import { namedItem, WOW_RECIPES } from './names';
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
    points: number;
    picks: { name: string; rank: number; spellId?: number }[];
  }[];
  gear: { slot: string; itemId: number; enchantId?: number; bonusIds: number[] }[];
  professions: { name: string; skill: number; max: number; primary: boolean; recipes: string[] }[];
}

const CRAFTS = [...new Set(WOW_RECIPES.map(({ profession }) => profession))];
const MAX_SKILL = 300;

const GEAR = [
  { slot: 'HEAD', itemId: namedItem('Hood of the Long Winter').id, bonusIds: [] },
  { slot: 'FINGER_1', itemId: namedItem('Signet of the Sunken Court').id, bonusIds: [] },
  { slot: 'FEET', itemId: namedItem('Boots of the Patient Hunter').id, bonusIds: [] },
];

export const gameProfiles = defineTable<GameProfile>('gameProfiles', ({ now, random, rows }) =>
  rows(characters)
    .filter(({ gameSlug, accountId }) => gameSlug === 'wow-forever' && accountId)
    .map(({ id, itemLevel }, place): GameProfile => {
      const crafts = [CRAFTS[place % CRAFTS.length]!, CRAFTS[(place + 2) % CRAFTS.length]!];
      return {
        id,
        fetchedAt: now - random.int(1, 20) * HOUR,
        itemLevel,
        honorableKills: random.int(0, 2400),
        pvpRank: random.int(0, 10),
        talents: [],
        gear: random.chance(0.8) ? GEAR : GEAR.slice(1),
        professions: crafts.map((name) => ({
          name,
          skill: random.int(150, MAX_SKILL),
          max: MAX_SKILL,
          primary: true,
          recipes: WOW_RECIPES.filter(({ profession }) => profession === name).map(
            (recipe) => recipe.name,
          ),
        })),
      };
    }),
);
