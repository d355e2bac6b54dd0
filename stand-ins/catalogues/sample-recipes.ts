/*
 * Builds a recipe catalog for each profession while the module loads, by combining quality words
 * with pieces, then adding the known sample recipes and some camping gear. Items get their ids by
 * name from one shared map, so a product of one profession and a reagent of another are the same
 * item when their names match. Icon ids are derived from item ids, which lets a lookup go back
 * from an icon to its item. Professions are looked up by the same key function that stored them,
 * and an unknown one gets an empty catalog.
 */
import type {
  RecipeCatalog,
  RecipeInfo,
  RecipeItem,
} from '@/lib/wow-forever-recipe-catalog/catalog';
import { wowForeverRecipeCatalogKey } from '@/lib/wow-forever-recipes';
import { namedItem, WOW_RECIPES } from '../backend/world/names';

/** What recipes are named after, with the grade of what comes of them. */
const CLOTHS = [
  ['Saltlinen', 'common'],
  ['Duskwool', 'uncommon'],
  ['Emberweave', 'uncommon'],
  ['Moonthread', 'rare'],
  ['Stormsilk', 'epic'],
] as const;
const HIDES = [
  ['Ridgehide', 'common'],
  ['Fenscale', 'uncommon'],
  ['Nightpelt', 'rare'],
  ['Wyrmhide', 'epic'],
] as const;
const METALS = [
  ['Deepvein', 'common'],
  ['Greysteel', 'uncommon'],
  ['Sunforged', 'rare'],
  ['Ninthbell', 'epic'],
] as const;
const STRENGTHS = [
  ['Lesser', 'common'],
  ['Greater', 'common'],
  ['Sovereign', 'uncommon'],
] as const;

type Words = readonly (readonly [word: string, quality: string])[];

interface Craft {
  words: Words;
  /** What is made of each, by its category. */
  pieces: Record<string, readonly string[]>;
  /** By the names of sample items. */
  reagents: readonly string[];
  /**
   * How many items one crafting makes; left out, it counts as 1.
   */
  yields?: number;
}

const CRAFTS: Record<string, Craft> = {
  Tailoring: {
    words: CLOTHS,
    pieces: {
      'Robes and Vests': ['Robe', 'Vest'],
      Gloves: ['Gloves'],
      Shoes: ['Slippers'],
      Leggings: ['Leggings'],
      Belts: ['Sash'],
      Spaulders: ['Mantle'],
      Hoods: ['Cowl'],
      Cloaks: ['Cloak'],
      Bags: ['Satchel'],
    },
    reagents: ['Bolt of Emberweave', 'Spool of Thread'],
  },
  Leatherworking: {
    words: HIDES,
    pieces: {
      'Leather Chestguards': ['Jerkin'],
      'Leather Gauntlets': ['Grips'],
      'Leather Boots': ['Treads'],
      'Leather Belts': ['Cinch'],
      'Leather Pauldrons': ['Shoulderpads'],
      'Mail Chestguards': ['Hauberk'],
      Quivers: ['Quiver'],
    },
    reagents: ['Cured Hide', 'Spool of Thread'],
  },
  Blacksmithing: {
    words: METALS,
    pieces: {
      'Plate Chestguards': ['Cuirass'],
      'Plate Gauntlets': ['Gauntlets'],
      'Plate Helmets': ['Greathelm'],
      'One-Handed Swords': ['Longsword'],
      'Two-Handed Axes': ['Greataxe'],
      Shields: ['Bulwark'],
    },
    reagents: ['Deepvein Bar', 'Coarse Whetstone'],
  },
  Alchemy: {
    words: STRENGTHS,
    pieces: {
      Elixirs: ['Elixir of Resolve', 'Elixir of the Fox', 'Elixir of Insight'],
      Potions: ['Potion of Stoneskin', 'Potion of Haste'],
      'Recovery Potions': ['Healing Draught', 'Mana Draught'],
      Flasks: ['Flask of the Long Night'],
    },
    reagents: ['Frostpetal', 'Glass Vial'],
  },
  Engineering: {
    words: METALS,
    pieces: {
      Explosives: ['Shrapnel Charge'],
      Ammunition: ['Shot'],
      Scopes: ['Scope'],
      Gadgets: ['Lantern', 'Clockwork Crab'],
    },
    reagents: ['Deepvein Bar', 'Handful of Bolts'],
    yields: 5,
  },
  Cooking: {
    words: [
      ['Roasted', 'common'],
      ['Spiced', 'common'],
      ['Smoked', 'uncommon'],
    ],
    pieces: {
      'Everyday Meals': ['Marsh Eel', 'Boar Shank'],
      'Stamina Food': ['Ridge Mutton'],
      "Fisherman's Delights": ['Silver Trout'],
    },
    reagents: ['Raw Cut', 'Pinch of Salt'],
    yields: 2,
  },
  'First Aid': {
    words: [
      ['Plain', 'common'],
      ['Heavy', 'common'],
      ['Soaked', 'common'],
    ],
    pieces: { Bandages: ['Duskwool Bandage', 'Saltlinen Bandage'], Curatives: ['Poultice'] },
    reagents: ['Bolt of Emberweave'],
  },
  Mining: { words: METALS, pieces: { 'Smelted Bars': ['Bar'] }, reagents: ['Lump of Ore'] },
  Enchanting: {
    words: STRENGTHS,
    pieces: {
      'Boots Enchants': ['Enchant Boots - Swiftness'],
      'Bracer Enchants': ['Enchant Bracer - Fortitude', 'Enchant Bracer - Wisdom'],
      'Weapon Enchants': ['Enchant Weapon - Emberbrand', 'Enchant Weapon - Winterbite'],
      'Chest Enchants': ['Enchant Chest - Vitality'],
    },
    reagents: ['Glimmering Dust'],
  },
  Herbalism: { words: [], pieces: {}, reagents: ['Frostpetal', 'Length of Rope'] },
  Skinning: { words: [], pieces: {}, reagents: ['Cured Hide', 'Length of Rope'] },
  Fishing: { words: [], pieces: {}, reagents: ['Driftwood', 'Length of Rope'] },
};

/** Every profession knows how to make itself at home outdoors. */
const CAMPING = ['Camp Stool', 'Rain Canvas', 'Lantern Pole'];

const ENCHANTMENT_ICON = 135913;
const FIRST_ITEM = 930_000;
const FIRST_ICON = 9_000_000;

/**
 * Shared by all catalogs and never emptied, since its size decides the next free id.
 */
const ids = new Map<string, number>();

/** Known sample items keep their id; the others get the next one when they are first named. */
function itemId(name: string): number {
  // An unknown name is expected to throw here, and the catch then gives it an id of its own.
  try {
    return namedItem(name).id;
  } catch {
    // The size is read before the name is added, so the first new name gets 930000 and the second
    // 930001. A name seen before keeps its id.
    const id = ids.get(name) ?? FIRST_ITEM + ids.size;
    ids.set(name, id);
    return id;
  }
}

/**
 * Returns the recipe's name and the name of the item it makes, which is empty for an enchantment.
 * Saltlinen and Robe give Saltlinen Robe for both.
 */
function recipe(profession: string, piece: string, word: string): [name: string, makes: string] {
  // Smelting is named after the metal but makes the bar: Smelt Deepvein makes Deepvein Bar, the
  // very name that other crafts list as a reagent.
  if (profession === 'Mining') return [`Smelt ${word}`, `${word} ${piece}`];
  const [slot, effect] = piece.split(' - ');
  // The word goes between slot and effect: Enchant Boots - Swiftness with Lesser becomes Enchant
  // Boots - Lesser Swiftness. Only pieces with the spaced dash take this path.
  return effect ? [`${slot} - ${word} ${effect}`, ''] : [`${word} ${piece}`, `${word} ${piece}`];
}

function sampleCatalog(profession: string, craft: Craft): RecipeCatalog {
  const recipes: Record<string, RecipeInfo> = {};
  const items: Record<string, RecipeItem> = {};

  function item(name: string, quality = 'common') {
    const id = itemId(name);
    // The first mention of an item in a catalog fixes its quality, and later mentions reuse the
    // entry. The icon is the id plus a fixed offset, which sampleItemOfIcon subtracts again.
    items[id] ??= [name, quality, FIRST_ICON + id];
    return id;
  }
  function add(category: string, name: string, makes: string, quality: string, yields = 1) {
    // The product is entered before the reagents, so it keeps its own quality rather than the
    // common default. Id 0 means that no item is made.
    const made = makes ? item(makes, quality) : 0;
    const reagents = craft.reagents.map((reagent, index) => {
      // Amounts vary with the length of the recipe's name but stay the same on every run:
      // Saltlinen Robe has 14 letters and spaces, so it takes 1 and 2, while Duskwool Robe has 13
      // and takes 7 and 8.
      return [item(reagent), index + 1 + (name.length % 7)] as const;
    });
    // Recipes are keyed by name, so a later one with the same name replaces the earlier. Only a
    // recipe without a product carries an icon of its own.
    recipes[name] = [category, made, yields, reagents, made ? 0 : ENCHANTMENT_ICON];
  }

  // Gathering professions have no pieces, so this adds nothing for them and their reagents serve
  // the recipes below.
  for (const [category, pieces] of Object.entries(craft.pieces)) {
    for (const piece of pieces) {
      for (const [word, quality] of craft.words) {
        const [name, makes] = recipe(profession, piece, word);
        // Where the craft sets no yield, undefined is passed and the default of 1 applies.
        add(category, name, makes, quality, makes ? craft.yields : 1);
      }
    }
  }
  // Each known recipe makes the item of the same name. The item lookup is not guarded here, so a
  // name without a sample item would stop the module from loading.
  for (const { name } of WOW_RECIPES.filter((known) => known.profession === profession)) {
    add('Miscellaneous', name, name, namedItem(name).rarity);
  }
  for (const name of CAMPING) {
    // The profession is part of the name so that each one gets its own item; Camp Stool alone
    // would share one id among all of them.
    const own = `${profession} ${name}`;
    add('Camping', own, own, 'common');
  }
  return { recipes, items };
}

/**
 * Runs at load time, so the word lists, the id map and the first ids have to be defined above it.
 */
const catalogs = new Map(
  Object.entries(CRAFTS).map(([profession, craft]) => [
    wowForeverRecipeCatalogKey(profession),
    sampleCatalog(profession, craft),
  ]),
);

/** Made-up recipes, for a world in which nobody has the game's own. */
export function sampleRecipes(profession: string): RecipeCatalog {
  return catalogs.get(wowForeverRecipeCatalogKey(profession)) ?? { recipes: {}, items: {} };
}

/** The item that an icon of these recipes stands for. */
export function sampleItemOfIcon(iconId: number): RecipeItem | undefined {
  for (const { items } of catalogs.values()) {
    // Icon 9930000 leads to item 930000. The enchantment icon lies below the offset, so it gives a
    // negative key and finds nothing.
    const found = items[iconId - FIRST_ICON];
    if (found) return found;
  }
  return undefined;
}
