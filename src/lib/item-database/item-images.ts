import { queryOptions } from '@tanstack/react-query';
import type { ConvexReactClient } from 'convex/react';
import { makeFunctionReference } from 'convex/server';

export interface ItemImage {
  itemKey: string;
  /** The address of a picture. */
  icon: string;
  /** A grade word. */
  rarity: string;
}

/** Leaves out the items that it doesn't know. */
const images = makeFunctionReference<
  'action',
  { gameSlug: string; itemKeys: string[] },
  ItemImage[]
>('itemDatabase/catalog:images');

/** What the catalogue says never changes while the app runs. */
export const catalogCache = { staleTime: Number.POSITIVE_INFINITY, gcTime: 3_600_000 } as const;

/** The pictures and grades of some items, in one request for all of them. */
export function itemImagesQuery(
  itemKeys: readonly string[],
  client: Pick<ConvexReactClient, 'action'>,
  gameSlug: string,
) {
  const keys = [...new Set(itemKeys)].sort();
  return queryOptions({
    queryKey: ['item-database', 'images', gameSlug, keys],
    queryFn: () => client.action(images, { gameSlug, itemKeys: keys }),
    enabled: keys.length > 0,
    retry: false,
    ...catalogCache,
  });
}
