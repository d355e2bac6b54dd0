import { CDN_ORIGIN } from '@/shared/build-settings';

export const WOW_FOREVER_RECIPE_ICON_PATH = 'Brevane/wow-forever/icons';

/** The icon of a recipe or an item. */
export function wowForeverIconUrl(iconId: number | string): string {
  return `${CDN_ORIGIN}/${WOW_FOREVER_RECIPE_ICON_PATH}/${iconId}.webp`;
}

/**
 * Professions are written in many ways, such as "First Aid" and "first_aid"; this is what they have
 * in common, and the name of their recipe catalogue.
 */
export function wowForeverRecipeCatalogKey(profession: string): string {
  return profession
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
}
