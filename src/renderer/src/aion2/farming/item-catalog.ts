import { keepPreviousData, useInfiniteQuery, useQuery } from '@tanstack/react-query';
import { json, made, mapOf, named } from '@/shared/readers';
import { send } from '../../backend/door';
import {
  type ItemSummary,
  isItemKey,
  itemDatabase,
  itemSummary,
} from '../../backend/functions/item-database';
import { storedText, storeText } from '../../ui/hooks/stored-value';

type ItemFilter = {
  category?: 'misc' | 'usable' | 'currency';
  subCategory?: 'vehiclesoul';
};

export type ItemKind = 'all' | 'materials' | 'pets' | 'usables' | 'currency';

export const ITEM_KINDS: readonly { value: ItemKind; label: string; filter: ItemFilter }[] = [
  { value: 'all', label: 'All', filter: {} },
  { value: 'materials', label: 'Materials', filter: { category: 'misc' } },
  {
    value: 'pets',
    label: 'Pets',
    filter: { category: 'usable', subCategory: 'vehiclesoul' },
  },
  { value: 'usables', label: 'Usables', filter: { category: 'usable' } },
  { value: 'currency', label: 'Currency', filter: { category: 'currency' } },
];

const GAME = { gameSlug: 'aion-2' };

const NAMES_KEY = 'bv-overlay:aion2-item-names';
const MAX_NAMES = 2000;
const SEARCH_FRESH_MS = 300_000;
/** After a failure, such as one without a connection, a row still waits for its name. */
const NAME_RETRY_MS = 30_000;

function understood<Answer>(answer: Answer | null): Answer {
  if (answer === null) throw new Error('The Item Database answered unexpectedly.');
  return answer;
}

type Names = ReadonlyMap<string, ItemSummary>;

const readNames = named(
  NAMES_KEY,
  json(
    made(
      mapOf(itemSummary),
      (names): Names => new Map([...names].filter(([itemId]) => isItemKey(itemId))),
    ),
  ),
);

/** Every row of a list asks for its name, and they are many. */
let lastRead: { stored: string; names: Names } = { stored: '{}', names: new Map() };

/** The names that any window of the overlay has ever looked up, by item id. */
export function savedNames(): Names {
  const stored = storedText(NAMES_KEY) ?? '{}';
  if (stored !== lastRead.stored) lastRead = { stored, names: readNames(stored) };
  return lastRead.names;
}

export function rememberName(itemId: number, known: ItemSummary) {
  const names = new Map(savedNames()).set(`${itemId}`, known);
  const kept = [...names].sort(([one], [other]) => Number(one) - Number(other)).slice(-MAX_NAMES);
  storeText(NAMES_KEY, JSON.stringify(Object.fromEntries(kept)));
}

/** Null for an item that the database doesn't have. */
export function useItemSummary(itemId: number) {
  return useQuery({
    queryKey: ['aion2', 'item-summary', itemId],
    initialData: () => savedNames().get(`${itemId}`),
    async queryFn(): Promise<ItemSummary | null> {
      const { found } = understood(
        await send(itemDatabase.item, { ...GAME, itemKey: `${itemId}` }),
      );
      if (found === null) return null;
      const { name, icon, rarity } = found;
      rememberName(itemId, { name, icon, rarity });
      return { name, icon, rarity };
    },
    staleTime: Number.POSITIVE_INFINITY,
    retry: 1,
    refetchInterval: ({ state }) => state.status === 'error' && NAME_RETRY_MS,
  });
}

export function canSearchItems(search: string, kind: ItemKind) {
  return kind !== 'all' || search.trim().length >= 2;
}

/** Until a new search is answered, the items of the one before stay. */
export function useItemSearch(search: string, kind: ItemKind) {
  const term = search.trim();
  return useQuery({
    queryKey: ['aion2', 'item-search', term, kind],
    async queryFn() {
      const filter = ITEM_KINDS.find(({ value }) => value === kind)?.filter;
      const wanted = { ...GAME, ...(term && { search: term }), ...filter };
      return understood(await send(itemDatabase.search, wanted)).items;
    },
    enabled: canSearchItems(search, kind),
    placeholderData: keepPreviousData,
    staleTime: SEARCH_FRESH_MS,
    retry: 3,
  });
}

export function useItemDrops(itemId: number) {
  return useInfiniteQuery({
    queryKey: ['aion2', 'item-drops', itemId],
    async queryFn({ pageParam: offset }) {
      const page = { ...GAME, itemKey: `${itemId}`, kind: 'drops', offset } as const;
      const { items: drops, nextOffset } = understood(await send(itemDatabase.drops, page));
      // An answer that leads nowhere new would be asked for again and again.
      return { drops, nextOffset: nextOffset !== null && nextOffset > offset ? nextOffset : null };
    },
    initialPageParam: 0,
    getNextPageParam: ({ nextOffset }) => nextOffset,
    staleTime: Number.POSITIVE_INFINITY,
    retry: 1,
  });
}
