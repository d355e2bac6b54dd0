import { queryOptions } from '@tanstack/react-query';
import { HOUR_MS } from '@/shared/clock';
import { send } from '../backend/door';
import { itemDatabase } from '../backend/functions/item-database';

/** The pictures and grades of some items, in one request for all of them. */
export function itemImagesQuery(itemIds: readonly number[], gameSlug: string) {
  const itemKeys = [...new Set(itemIds)].map(String).sort();
  return queryOptions({
    queryKey: ['item-database', 'images', gameSlug, itemKeys],
    queryFn: async () => (await send(itemDatabase.images, { gameSlug, itemKeys })) ?? [],
    enabled: itemKeys.length > 0,
    retry: false,
    // What the catalogue says never changes while the app runs.
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: HOUR_MS,
  });
}
