/*
 * Reads the places an item comes from or goes into and gives their recipes one common form. A
 * source is first checked as written, with fields for cooking, for crafting and for choices of
 * materials; a transform then derives grouped inputs, a flat list of them and a single output
 * shape. Readers of the result needn't know which kind of recipe it was. The last schema applies
 * this to each list of sources that an item can have.
 */
import { z } from 'zod';

/** Any number: a rate may also be written as endless. */
export const anyNumber = z.custom<number>(
  (value) => typeof value === 'number' && !Number.isNaN(value),
  'Must be a number',
);

const text = z.string();
/**
 * Numbers and texts both end up as text, 7 as "7", so compare parsed ids with strings.
 */
const id = z.union([text, z.number()]).transform(String);

const material = z.object({
  id,
  name: text,
  icon: text.nullish(),
  quantity: anyNumber.nullish(),
  grade: anyNumber.nullish(),
  catalogAvailable: z.boolean().optional(),
});

type ItemMaterial = z.infer<typeof material>;

/**
 * A material within a group of alternatives, with its amount beside it rather than in it.
 */
const choice = z.object({ item: material, count: anyNumber });

const craftingResult = z.object({
  resultItem: material,
  criticalResultItem: material.nullish(),
  criticalSuccessRate: anyNumber.nullish(),
  failureRate: anyNumber.nullish(),
});

const product = z.object({
  productItem: material.nullish(),
  comboProductItem: material.nullish(),
  comboProbability: anyNumber.nullish(),
});

/**
 * Both unions depend on their order or shape. The crafting result must be tried before product:
 * product has no required field, so it would accept a crafting result and drop its resultItem.
 * Inputs are either plain materials or lists of choices.
 */
const writtenSource = z.object({
  id,
  name: text,
  icon: text.nullish(),
  mainCategory: text.nullish(),
  subCategory: text.nullish(),
  dbType: text.nullish(),
  dropType: text.nullish(),
  dropCondition: text.nullish(),
  difficulty: text.nullish(),
  weapon: text.nullish(),
  catalogAvailable: z.boolean().optional(),
  grade: anyNumber.nullish(),
  quantity: anyNumber.nullish(),
  probability: anyNumber.nullish(),
  enchantLevel: anyNumber.nullish(),
  level: anyNumber.nullish(),
  passive: z.object({ name: text, icon: text.nullish(), text: text.nullish() }).nullish(),
  cookingRecipeInputItems: z.array(z.object({ item: material, quantity: anyNumber })).nullish(),
  cookingRecipeOutputItems: z.array(material).nullish(),
  recipeInputItems: z.union([z.array(material), z.array(z.array(choice))]).nullish(),
  recipeOutputItems: z.union([craftingResult, product]).nullish(),
});

type WrittenSource = z.infer<typeof writtenSource>;

/** Of each group, one item is needed. */
function inputGroups({ cookingRecipeInputItems, recipeInputItems }: WrittenSource) {
  // Cooking inputs win when both kinds are present, even as an empty list, which gives no groups.
  if (cookingRecipeInputItems) {
    // Each ingredient is needed, so each becomes a group of one. The amount beside the item
    // replaces any quantity within it.
    return cookingRecipeInputItems.map(({ item, quantity }): ItemMaterial[] => [
      { ...item, quantity },
    ]);
  }
  // A nested list stays one group of alternatives, its count renamed to quantity. A plain material
  // becomes a group of one and keeps the quantity it has, if any.
  return (recipeInputItems ?? []).map((input): ItemMaterial[] =>
    Array.isArray(input) ? input.map(({ item, count }) => ({ ...item, quantity: count })) : [input],
  );
}

function outputProduct(source: WrittenSource): z.infer<typeof product> {
  const { recipeOutputItems: output, cookingRecipeOutputItems: dishes } = source;
  // The key tells the two shapes apart. The check for a value comes first because "in" throws on
  // null.
  if (output && 'resultItem' in output) {
    const { resultItem, criticalResultItem, criticalSuccessRate } = output;
    // A critical result is shown only if it can happen: at a rate of 0 or none it is left out, at
    // 0.1 it is kept. The rate itself is passed on unchanged.
    return {
      productItem: resultItem,
      comboProductItem: (criticalSuccessRate ?? 0) > 0 ? criticalResultItem : undefined,
      comboProbability: criticalSuccessRate,
    };
  }
  // With no product given, the first dish stands in: dishes C and A give C. Without dishes the
  // product is undefined.
  return {
    productItem: output?.productItem ?? dishes?.[0],
    comboProductItem: output?.comboProductItem,
    comboProbability: output?.comboProbability,
  };
}

/** A place that an item comes from or goes into. Recipes of all kinds read alike. */
export const itemSourceSchema = writtenSource.transform((source) => {
  // Worked out once for both the groups and their flat list. The derived fields follow the spread
  // so that they replace the written ones of the same name.
  const recipeInputGroups = inputGroups(source);
  return {
    ...source,
    recipeInputGroups,
    recipeInputItems: recipeInputGroups.flat(),
    recipeOutputItems: outputProduct(source),
  };
});

/** The words that sources are asked for by. */
export const ITEM_SOURCE_KINDS = [
  'perks',
  'perkOutputs',
  'perkInputs',
  'cookingUses',
  'cooking',
  'lithographRewards',
  'lithographs',
  'sets',
  'contents',
  'towers',
  'expeditions',
  'contracts',
  'codexChapters',
  'codexPages',
  'soloDungeons',
  'guildDungeons',
  'dungeons',
  'recipes',
  'drops',
  'quests',
  'achievements',
  'uses',
  'vendors',
  'containers',
  'gathering',
] as const;

/**
 * A list may be null or absent, but one malformed source in it fails the parse.
 */
const sources = z.array(itemSourceSchema).nullish();

/**
 * Its shape is also spread into the detail schema, so a kind of source added here is read there
 * too.
 */
export const itemSourcesSchema = z.object({
  itemAvailablePerks: sources,
  itemConvertsToPerks: sources,
  itemConvertsFromPerks: sources,
  itemIsInputOfCookingRecipes: sources,
  itemIsOutputOfCookingRecipes: sources,
  // Spelled like this in the records.
  itemIsOutputOfLitographs: sources,
  itemIsInputOfLitographs: sources,
  itemIsPartOfItemSets: sources,
  itemContainsItems: sources,
  itemIsRewardOfTowers: sources,
  itemIsRewardOfAmitoiExpeditions: sources,
  itemIsRewardedByContracts: sources,
  itemIsRewardOfCodexChapters: sources,
  itemIsRewardOfCodexPages: sources,
  itemIsRewardOfSoloDungeons: sources,
  itemIsRewardOfGuildDungeons: sources,
  itemIsRewardOfDungeons: sources,
  itemDroppedFromNpcs: sources,
  itemIsSoldByNpcs: sources,
  itemIsContainedInItems: sources,
  itemIsDroppedFromResources: sources,
  itemIsOutputOfRecipes: sources,
  itemIsDroppedByNpcs: sources,
  itemIsRewardOfQuests: sources,
  itemIsRewardOfAchievements: sources,
  itemIsInputOfRecipes: sources,
  extendedDetails: z
    .object({
      sha256: text.regex(/^[\da-f]{64}$/).optional(),
      fields: z.record(text, z.object({ count: anyNumber })),
    })
    .optional(),
});
