import { queryOptions } from '@tanstack/react-query';
import { ownEntry } from '../own-entry';
import { WOW_FOREVER_PROFESSIONS } from '../wow-forever-professions';
import { wowForeverRecipeCatalogKey } from '../wow-forever-recipes';
import { wowQualityTextColor } from '../wow-quality-colors';

/** Lists instead of records, since a profession has hundreds of them. */
export type RecipeInfo = readonly [
  category: string,
  /** 0 when the recipe makes no item, as an enchantment does. */
  createdItemId: number,
  yieldCount: number,
  reagents: readonly (readonly [itemId: number, count: number])[],
  /** 0 when the crafted item's icon is meant. */
  recipeIconId: number,
];

export type RecipeItem = readonly [name: string, quality: string, iconId: number];

/** What the game says about the recipes of one profession. Names and ids may be missing in it. */
export interface RecipeCatalog {
  readonly recipes: Readonly<Record<string, RecipeInfo>>;
  /** By item id. */
  readonly items: Readonly<Record<string, RecipeItem>>;
}

/** By catalogue key. */
export type RecipeCatalogs = ReadonlyMap<string, RecipeCatalog>;

const documents = import.meta.glob<RecipeCatalog>(
  '../../../data/wow-forever-recipe-catalog/*.json',
  { import: 'default' },
);

/** Each profession's catalogue is a file of its own, and loaded when it is first needed. */
export const catalogLoaders: ReadonlyMap<string, () => Promise<RecipeCatalog>> = new Map(
  Object.entries(documents).map(([file, load]) => [
    file.slice(file.lastIndexOf('/') + 1, -'.json'.length),
    load,
  ]),
);

export function recipeCatalogQuery(profession: string) {
  const key = wowForeverRecipeCatalogKey(profession);
  return queryOptions({
    queryKey: ['wow-forever-recipe-catalog', key],
    queryFn: async () => (await catalogLoaders.get(key)?.()) ?? null,
    staleTime: Number.POSITIVE_INFINITY,
  });
}

export function catalogFor(catalogs: RecipeCatalogs, profession: string): RecipeCatalog | null {
  return catalogs.get(wowForeverRecipeCatalogKey(profession)) ?? null;
}

export function recipeNamed(catalog: RecipeCatalog | null | undefined, name: string) {
  return ownEntry(catalog?.recipes, name) ?? null;
}

export function catalogItem(catalog: RecipeCatalog | null | undefined, itemId: number) {
  return ownEntry(catalog?.items, itemId) ?? null;
}

export function craftedItem(
  catalog: RecipeCatalog | null | undefined,
  info: RecipeInfo | null | undefined,
): RecipeItem | null {
  const itemId = info?.[1];
  return itemId ? catalogItem(catalog, itemId) : null;
}

/** An epic item's colour is too dark for the small texts of lists. */
export const QUALITY_TEXT_COLOR = { ...wowQualityTextColor, epic: '#c58bff' };

export function qualityTextColor(quality: string | null | undefined): string | undefined {
  return ownEntry(QUALITY_TEXT_COLOR, quality ?? '');
}

export function professionImage(name: string): string | undefined {
  const picture = name.toLowerCase().replace(/\s+/g, '_');
  return WOW_FOREVER_PROFESSIONS.find(({ key }) => key === picture)?.imageUrl;
}
