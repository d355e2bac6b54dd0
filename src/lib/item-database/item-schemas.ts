/*
 * Describes the data of the item database: search input, catalogue answers and single item
 * records. Small shared pieces are put together into larger schemas; a catalogue item is widened
 * for the detail view with its sources, enchanting and potential. Plain objects drop keys they
 * don't declare, so a new field has to be added here before a reader of the parsed result can see
 * it. A wrong value in a nested field fails the whole parse, unless a catch stands on it.
 */
import { z } from 'zod';
import { baseString, safeString } from '../validation-utils';
import { anyNumber, itemSourcesSchema } from './item-source-schema';

const text = z.string();
/**
 * Refuses NaN and the infinities, unlike anyNumber, which lets an infinite value through.
 */
const finite = z.number();
const texts = z.array(text);
const finites = z.array(finite);
const mapOf = <Value extends z.ZodType>(value: Value) => z.record(text, value);

// Asking for items.

export const ITEM_GAMES = ['aion-2', 'throne-and-liberty', 'wow-forever', 'kathana'] as const;

/**
 * Takes in the grade words of several games, and "none" besides, so it is wider than
 * ItemRaritySchema further down.
 */
export const ITEM_RARITIES = [
  'poor',
  'legendary',
  'heirloom',
  'none',
  'uncommon',
  'heroic',
  'artifact',
  'common',
  'rare',
  'epic',
  'legend',
  'mythic',
  'unique',
  'special',
] as const;

/**
 * Lower-case letters, digits, underscores and hyphens: "trade-goods" fits, "Armor" and "trade
 * goods" don't. Shared by the category and the subcategory of a search.
 */
const category = baseString(60).regex(/^[a-z\d_-]*$/);

/**
 * Sort and order have defaults, so they are set in the parsed result even when the caller leaves
 * them out. The other optional fields stay absent.
 */
export const itemSearchSchema = z.object({
  gameSlug: z.enum(ITEM_GAMES),
  search: safeString(100).optional(),
  category: category.optional(),
  subCategory: category.optional(),
  rarity: z.enum(ITEM_RARITIES).optional(),
  patchDate: text
    .max(10)
    .regex(/^\d{4}-\d{2}-\d{2}$/)
    .optional(),
  sort: z.enum(['name', 'rarity', 'itemLevel', 'requiredLevel']).default('rarity'),
  order: z.enum(['asc', 'desc']).default('desc'),
  cursor: baseString(4096).optional(),
});

/**
 * Allows capitals too, unlike the category pattern, but no spaces, colons or slashes.
 */
export const itemKeySchema = baseString(100).regex(/^[\w-]*$/);

/**
 * A missing, fractional or out-of-range level becomes 0 instead of failing the parse: 120 stays
 * 120, while 121 and "ten" give 0. The catch covers the level alone, so a filter that isn't an
 * object still fails.
 */
export const itemLevelFilterSchema = z.object({
  level: z.number().int().min(0).max(120).catch(0),
});

/** The top level of the catalogue of WoW Forever; none of them has categories below it. */
export const foreverCategories = (
  [
    ['weapon', 'Weapons'],
    ['armor', 'Armor'],
    ['consumable', 'Consumables'],
    ['container', 'Containers'],
    ['trade-goods', 'Trade goods'],
    ['recipe', 'Recipes'],
    ['reagent', 'Reagents'],
    ['projectile', 'Projectiles'],
    ['quiver', 'Quivers'],
    ['quest', 'Quest items'],
    ['key', 'Keys'],
    ['miscellaneous', 'Miscellaneous'],
    ['wow-token', 'WoW Tokens'],
  ] as const
).map(([value, label]) => ({ value, label, children: [] as never[] }));

// Stats, enchanting and potential.

const statMap = mapOf(finite);

/**
 * Shared by the three random stat groups below. Just the stat's id is required; the rest, like the
 * list itself, may be null or absent.
 */
const randomStats = z
  .array(
    z.object({
      stat_id: text,
      levels: finites.nullish(),
      max_level: finite.nullish(),
      base_value: finite.nullish(),
      probability: finite.nullish(),
    }),
  )
  .nullish();

/**
 * One shape for both hands. A weapon without the hand leaves it null or out, but when it is there,
 * both bounds and the stat's id are needed.
 */
const handDamage = z.object({ min: finite, max: finite, statId: text }).nullish();

/**
 * Most groups are maps with keys that aren't checked, and maps of stat maps need two lookups to
 * reach a number. Null is allowed for all groups but mainStats and subStats, which can only be
 * left out. A stat under enchants is either a bare number or an object holding it as value, so
 * readers must handle both 5 and { value: 5 }.
 */
export const throneItemStatsSchema = z.object({
  artifact: mapOf(statMap).nullish(),
  uniqueTraits: mapOf(finites).nullish(),
  random_stat_group_1: randomStats,
  random_stat_group_2: randomStats,
  random_stat_group_3: randomStats,
  main: mapOf(
    z.object({
      armor: statMap.nullish(),
      extra: statMap.nullish(),
      shield: z.object({ statId: text, value: finite }).nullish(),
      mainhand: handDamage,
      offhand: handDamage,
    }),
  ).nullish(),
  extra: mapOf(statMap).nullish(),
  traits: mapOf(finites).nullish(),
  resonance: mapOf(z.object({ tiers: finites, probability: finite })).nullish(),
  exceedEnchants: z.array(z.object({ level: finite, stats: statMap })).nullish(),
  mainStats: statMap.optional(),
  subStats: z
    .array(
      z.object({
        id: text,
        minValue: finite,
        maxValue: finite,
        randomWeight: finite.optional(),
      }),
    )
    .optional(),
  enchants: z
    .array(
      z.object({
        level: finite,
        itemLevel: finite.optional(),
        stats: mapOf(z.union([finite, z.object({ value: finite })])),
      }),
    )
    .nullish(),
});

/**
 * One entry for each level, with its cost and its possible results. The two inner lists must be
 * present but may be empty.
 */
export const throneEnchantingSchema = z.array(
  z.object({
    level: finite,
    requiredGold: finite,
    requiredItems: z.array(
      z.object({
        id: text,
        name: text,
        icon: text.nullish(),
        grade: finite.nullish(),
        quantity: finite,
        catalogAvailable: z.boolean().optional(),
      }),
    ),
    resultProbabilities: z.array(
      z.object({ probability: finite, enchantPoint: finite, enchantResultType: text }),
    ),
  }),
);

/**
 * Stats and skills are separate lists, and either may be null or absent. Each of their entries has
 * a probability of its own, besides addProbability for the whole.
 */
export const thronePotentialSchema = z.object({
  addProbability: finite,
  inheritanceMaxCount: finite.nullish(),
  stats: z.array(z.object({ statId: text, value: finite, probability: finite })).nullish(),
  skills: z
    .array(
      z.object({
        id: text,
        name: text,
        icon: text.nullish(),
        description: text.nullish(),
        weapon: text.nullish(),
        probability: finite,
        increaseSkillLevel: finite.nullish(),
      }),
    )
    .nullish(),
});

// Items of the catalogue.

export const foreverItemFields = {
  build: text.optional(),
  slot: text.optional(),
  material: text.optional(),
  binds: text.optional(),
  armor: anyNumber.optional(),
  effects: texts.optional(),
  stats: z.array(z.tuple([text, anyNumber, z.boolean().optional()])).optional(),
};

/**
 * Nothing here is required, so an empty object passes. The values of statistics are texts, not
 * numbers to reckon with.
 */
const kathana = z.object({
  classes: texts.optional(),
  shopPrice: finite.optional(),
  taneyPrice: finite.optional(),
  maxDurability: finite.optional(),
  statistics: z.array(z.object({ name: text, value: text })).optional(),
  dropDescription: text.optional(),
});

const equipmentInfo = z.object({
  itemLevel: finite.optional(),
  magicStoneSlotCount: finite.optional(),
  godStoneSlotCount: finite.optional(),
  weaponAttackRange: finite.optional(),
  weaponAttackHeightRange: finite.optional(),
  soulbindRandomStatCount: finite.optional(),
  soulbindRandomSkillCount: finite.optional(),
  useSubStatSkill: z.boolean().optional(),
});

/**
 * Passes with any part of the cost missing; if costItem is given, it needs at least a name.
 */
const itemSoulAdd = z.object({
  costGold: finite.optional(),
  costItemCount: finite.optional(),
  successProb: finite.optional(),
  costItem: z.object({ name: text, icon: text.optional() }).optional(),
});

/**
 * Fields of all the games side by side, nearly all optional because an item has just those of its
 * own game. Sources aren't declared here, so parsing a list drops them; the detail schema adds
 * them.
 */
const gameSpecific = z.object({
  ...foreverItemFields,
  sourceUrl: z.url().optional(),
  sourceNotice: text.optional(),
  kathana: kathana.optional(),
  passives: z.object({ name: text, text: text.optional(), icon: text.nullish() }).nullish(),
  mainCategory: text.optional(),
  subCategory: text.optional(),
  createdAt: text.optional(),
  raceId: text.optional(),
  exchangeType: text.optional(),
  itemTier: text.optional(),
  grade: finite.optional(),
  sellPrice: finite.optional(),
  maxStackCount: finite.optional(),
  isExchangeable: z.boolean().optional(),
  isStorable: z.boolean().optional(),
  isLockable: z.boolean().optional(),
  // Not the same as `isStorable`, however alike they read.
  isStoragable: z.boolean().optional(),
  isGuildStoragable: z.boolean().optional(),
  isSellable: z.boolean().optional(),
  isDecomposable: z.boolean().optional(),
  isDestructable: z.boolean().optional(),
  equipmentInfo: equipmentInfo.optional(),
  itemStats: throneItemStatsSchema.optional(),
  itemSoulAdd: itemSoulAdd.nullish(),
});

/**
 * Just the key and the name are required. Rarity is any text rather than one of ITEM_RARITIES, so
 * an unfamiliar grade word doesn't fail a whole list.
 */
export const catalogItemSchema = z.object({
  internalKey: text,
  name: text,
  icon: text.optional(),
  description: text.optional(),
  rarity: text.optional(),
  itemLevel: finite.optional(),
  requiredLevel: finite.optional(),
  set: z
    .object({
      name: text,
      setBonuses: z.array(z.object({ requiredPieces: finite, description: text })).optional(),
    })
    .optional(),
  gameSpecific: gameSpecific.optional(),
});

export const catalogListSchema = z.object({ items: z.array(catalogItemSchema) });

/**
 * Adds the paging state to a plain list. The cursor is optional, but hasMore has to be there.
 */
export const catalogPageSchema = catalogListSchema.extend({
  pagination: z.object({ cursor: text.optional(), hasMore: z.boolean() }),
});

/**
 * Puts a wider gameSpecific in place of the one in catalogItemSchema. A source list such as
 * itemIsDroppedByNpcs therefore survives here, while the list and page schemas drop it.
 */
export const catalogDetailSchema = z.object({
  items: z.array(
    catalogItemSchema.extend({
      gameSpecific: gameSpecific
        .extend(itemSourcesSchema.shape)
        .extend({
          itemEnchant: throneEnchantingSchema.nullish(),
          itemPotential: thronePotentialSchema.nullish(),
        })
        .optional(),
    }),
  ),
});

/**
 * Reads the sources alone, without the item's name or key. Here gameSpecific itself is required.
 */
export const catalogSourcesSchema = z.object({ gameSpecific: itemSourcesSchema });

// One item of any game.

export const ItemBindTypeSchema = z.enum(['none', 'pickup', 'equip', 'account']);

/**
 * Differs from statMap in that infinite values pass.
 */
const numbers = mapOf(anyNumber);

/**
 * Each group may be missing, but damage or healing, once given, needs both its min and its max.
 */
export const DetailedStatsSchema = z.object({
  primary: numbers.optional(),
  secondary: numbers.optional(),
  defensive: numbers.optional(),
  damage: z
    .object({
      min: anyNumber,
      max: anyNumber,
      speed: anyNumber.optional(),
      dps: anyNumber.optional(),
    })
    .optional(),
  healing: z.object({ min: anyNumber, max: anyNumber }).optional(),
});

/**
 * The value may be a text or a number, so check its type before comparing it.
 */
export const ItemRequirementSchema = z.object({
  type: z.enum(['level', 'class', 'profession', 'reputation', 'achievement']),
  value: z.union([text, anyNumber]),
  min: anyNumber.optional(),
});

export const ItemEffectSchema = z.object({
  type: z.enum(['use', 'equip', 'chance_on_hit', 'passive']),
  description: text,
  cooldown: anyNumber.optional(),
  charges: anyNumber.optional(),
});

/**
 * Not to be confused with itemSourceSchema, whose name differs by the case of one letter: this one
 * is a short entry with a fixed type and turns no recipes into a common form.
 */
export const ItemSourceSchema = z.object({
  type: z.enum(['drop', 'quest', 'vendor', 'craft', 'achievement', 'dungeon', 'raid']),
  name: text,
  location: text.optional(),
  dropRate: anyNumber.optional(),
});

/**
 * The order of the union under requirements matters, for the first match wins: a typed list, then
 * an object with known keys, then an open map. With the map first, { professions: ["Mining"],
 * skill: 5 } would keep skill, which the second option drops. The record's own gameSpecific is
 * loose and keeps unknown keys, unlike that of a catalogue item.
 */
export const itemRecordSchema = z.object({
  id: text,
  internalKey: text,
  gameSlug: text,
  name: text,
  description: text.optional(),
  icon: text.optional(),
  rarity: text.optional(),
  itemType: text.optional(),
  tooltip: text.optional(),
  category: text.optional(),
  subCategory: text.optional(),
  level: anyNumber.optional(),
  requiredLevel: anyNumber.optional(),
  stackSize: anyNumber.optional(),
  value: anyNumber.optional(),
  bindType: ItemBindTypeSchema.optional(),
  stats: numbers.optional(),
  detailedStats: DetailedStatsSchema.optional(),
  requirements: z
    .union([
      z.array(ItemRequirementSchema),
      z.object({
        custom: mapOf(z.unknown()).optional(),
        professions: z.array(z.unknown()).optional(),
      }),
      mapOf(z.unknown()),
    ])
    .optional(),
  effects: z.array(ItemEffectSchema).optional(),
  sources: z.array(ItemSourceSchema).optional(),
  tags: texts.optional(),
  gameSpecific: z
    .looseObject({
      externalId: text.optional(),
      name: text.optional(),
      guid: text.optional(),
    })
    .optional(),
});

export const ItemRaritySchema = z.enum([
  'common',
  'uncommon',
  'rare',
  'epic',
  'legendary',
  'artifact',
  'heirloom',
]);

/**
 * "trade_goods" has an underscore here but a hyphen in foreverCategories, so the two can't be
 * compared as they are.
 */
export const ItemTypeSchema = z.enum([
  'weapon',
  'armor',
  'consumable',
  'material',
  'quest',
  'miscellaneous',
  'trade_goods',
  'recipe',
  'gem',
  'enchantment',
]);

export const ItemStatSchema = z.object({
  name: text,
  value: anyNumber,
  percentage: z.boolean().optional(),
});
