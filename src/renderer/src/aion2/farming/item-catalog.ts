import { keepPreviousData, useInfiniteQuery, useQuery } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { isRecord } from '@/shared/value-rules';
import { storedText, storeText } from '../../ui/hooks/stored-value';

export interface ItemSummary {
  name: string;
  /** The address of a picture. */
  icon: string | null;
  /** A grade word. */
  rarity: string | null;
}

export interface CatalogItem extends ItemSummary {
  itemId: number;
}

/** What an item comes from. */
export interface ItemDrop {
  id: string;
  name: string;
  level: number | null;
  monster: boolean;
  /** Between 0 and 1. */
  probability: number | null;
}

export interface ItemDropPage {
  drops: ItemDrop[];
  /** Where the next page begins; null at the end. */
  nextOffset: number | null;
}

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
type Game = typeof GAME;

const catalogApi = {
  item: makeFunctionReference<'action', Game & { itemKey: string }, unknown>(
    'itemDatabase/catalog:item',
  ),
  items: makeFunctionReference<'action', Game & ItemFilter & { search?: string }, unknown>(
    'itemDatabase/catalog:items',
  ),
  sources: makeFunctionReference<
    'action',
    Game & { itemKey: string; kind: 'drops'; offset: number },
    unknown
  >('itemDatabase/catalog:sources'),
};

const NAMES_KEY = 'bv-overlay:aion2-item-names';
const MAX_NAMES = 2000;
const SEARCH_FRESH_MS = 300_000;
const DIGITS = /^\d+$/;

function field(value: unknown, key: string) {
  return isRecord(value) ? value[key] : undefined;
}

function text(value: unknown) {
  return typeof value === 'string' && value !== '' ? value : null;
}

function finite(value: unknown) {
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
}

function summary(value: unknown): ItemSummary | null {
  const name = text(field(value, 'name'));
  if (name === null) return null;
  return { name, icon: text(field(value, 'icon')), rarity: text(field(value, 'rarity')) };
}

export function catalogItem(value: unknown): CatalogItem | null {
  const key = text(field(value, 'internalKey'));
  const known = summary(value);
  return key && DIGITS.test(key) && known ? { itemId: Number(key), ...known } : null;
}

export function itemDrop(value: unknown): ItemDrop | null {
  const id = field(value, 'id');
  const name = text(field(value, 'name'));
  if ((typeof id !== 'string' && typeof id !== 'number') || !name) return null;
  return {
    id: `${id}`,
    name,
    level: finite(field(value, 'level')),
    monster: field(value, 'dbType') === 'npc',
    probability: finite(field(value, 'probability')),
  };
}

function unexpected(): never {
  throw new Error('The Item Database answered unexpectedly.');
}

function rows<Row>(answer: unknown, read: (value: unknown) => Row | null): Row[] {
  const items = field(answer, 'items');
  if (!Array.isArray(items)) unexpected();
  return items.map(read).filter((row) => row !== null);
}

type Names = ReadonlyMap<string, ItemSummary>;

function parsedNames(stored: string): Names {
  try {
    const entries = Object.entries(JSON.parse(stored) ?? {});
    return new Map(
      entries.flatMap(([itemId, value]) => {
        const known = DIGITS.test(itemId) ? summary(value) : null;
        return known ? [[itemId, known]] : [];
      }),
    );
  } catch {
    return new Map();
  }
}

/** Every row of a list asks for its name, and they are many. */
let lastRead: { stored: string; names: Names } = { stored: '{}', names: new Map() };

/** The names that any window of the overlay has ever looked up, by item id. */
export function savedNames(): Names {
  const stored = storedText(NAMES_KEY) ?? '{}';
  if (stored !== lastRead.stored) lastRead = { stored, names: parsedNames(stored) };
  return lastRead.names;
}

export function rememberName(itemId: number, known: ItemSummary) {
  const names = new Map(savedNames()).set(`${itemId}`, known);
  const kept = [...names].sort(([one], [other]) => Number(one) - Number(other)).slice(-MAX_NAMES);
  storeText(NAMES_KEY, JSON.stringify(Object.fromEntries(kept)));
}

/** Null for an item that the database doesn't have. */
export function useItemSummary(itemId: number) {
  const backend = useConvex();
  return useQuery({
    queryKey: ['aion2', 'item-summary', itemId],
    initialData: () => savedNames().get(`${itemId}`),
    async queryFn(): Promise<ItemSummary | null> {
      const answer = await backend.action(catalogApi.item, { ...GAME, itemKey: `${itemId}` });
      if (answer === null) return null;
      const { name, icon, rarity } = catalogItem(answer) ?? unexpected();
      rememberName(itemId, { name, icon, rarity });
      return { name, icon, rarity };
    },
    staleTime: Number.POSITIVE_INFINITY,
    retry: 1,
  });
}

export function canSearchItems(search: string, kind: ItemKind) {
  return kind !== 'all' || search.trim().length >= 2;
}

/** Until a new search is answered, the items of the one before stay. */
export function useItemSearch(search: string, kind: ItemKind) {
  const backend = useConvex();
  const term = search.trim();
  return useQuery({
    queryKey: ['aion2', 'item-search', term, kind],
    async queryFn() {
      const filter = ITEM_KINDS.find(({ value }) => value === kind)?.filter;
      const wanted = { ...GAME, ...(term && { search: term }), ...filter };
      return rows(await backend.action(catalogApi.items, wanted), catalogItem);
    },
    enabled: canSearchItems(search, kind),
    placeholderData: keepPreviousData,
    staleTime: SEARCH_FRESH_MS,
    retry: 3,
  });
}

export function useItemDrops(itemId: number) {
  const backend = useConvex();
  return useInfiniteQuery({
    queryKey: ['aion2', 'item-drops', itemId],
    async queryFn({ pageParam: offset }): Promise<ItemDropPage> {
      const answer = await backend.action(catalogApi.sources, {
        ...GAME,
        itemKey: `${itemId}`,
        kind: 'drops',
        offset,
      });
      const next = finite(field(answer, 'nextOffset'));
      // An answer that leads nowhere new would be asked for again and again.
      return {
        drops: rows(answer, itemDrop),
        nextOffset: next !== null && next > offset ? next : null,
      };
    },
    initialPageParam: 0,
    getNextPageParam: ({ nextOffset }) => nextOffset,
    staleTime: Number.POSITIVE_INFINITY,
    retry: 1,
  });
}
