import {
  array,
  either,
  list,
  made,
  maybe,
  maybeWords,
  number,
  only,
  type Read,
  type Reader,
  record,
  text,
  words,
} from '@/shared/readers';
import { action } from '../door';

type Game = { gameSlug: string };

const itemImage = record({
  itemKey: text,
  /** The address of a picture. */
  icon: text,
  /** A grade word. */
  rarity: text,
});

export const itemSummary = record({ name: words, icon: maybeWords, rarity: maybeWords });
export type ItemSummary = Read<typeof itemSummary>;

export const isItemKey = (key: unknown): key is string => /^\d+$/.test(String(key));

const keyed = record({ internalKey: only(isItemKey) });
const item: Reader<ItemSummary & { itemId: number }> = (value, at) => ({
  itemId: Number(keyed(value, at).internalKey),
  ...itemSummary(value, at),
});
export type CatalogItem = Read<typeof item>;

const source = record({
  id: either(text, (value) => `${number(value)}`),
  name: words,
  level: maybe(number),
  dbType: maybe(text),
  /** Between 0 and 1. */
  probability: maybe(number),
});

/** What an item comes from. */
const drop = made(source, ({ dbType, ...fields }) => ({ ...fields, monster: dbType === 'npc' }));
export type ItemDrop = Read<typeof drop>;

/** Without any list, the answer as a whole is none. */
const rows = <Row>(read: Reader<Row>) => made(array, list(read));

/** Lookups, though the backend has others answer them. What can't be read is null. */
export const itemDatabase = {
  /** Leaves out the items that it doesn't know. */
  images: action<Game & { itemKeys: string[] }>('itemDatabase/catalog:images').answers(
    list(itemImage),
  ),

  item: action<Game & { itemKey: string }>('itemDatabase/catalog:item').answers((value) => ({
    found: value === null ? null : item(value),
  })),

  search: action<Game & { search?: string; category?: string; subCategory?: string }>(
    'itemDatabase/catalog:items',
  ).answers(record({ items: rows(item) })),

  drops: action<Game & { itemKey: string; kind: 'drops'; offset: number }>(
    'itemDatabase/catalog:sources',
  ).answers(record({ items: rows(drop), nextOffset: maybe(number) })),
};
