import { beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { itemDatabase } from '../../backend/functions/item-database';
import { savedPins, togglePin } from './farming-pins';
import {
  rememberName,
  savedNames,
  useItemDrops,
  useItemSearch,
  useItemSummary,
} from './item-catalog';

const NAMES_KEY = 'bv-overlay:aion2-item-names';
const PINS_KEY = 'bv-overlay:farming-pins';
const ORE = 610620013;
/** The first call also loads the local world. */
const LOADED = { timeout: 5000 };
const known = (name: string) => ({ name, icon: null, rarity: null });

beforeEach(() => localStorage.clear());

function open() {
  const backend = openPageBackend();
  const wrapper = ({ children }: { children: React.ReactNode }) => backend.around(children);
  return { ...backend, options: { wrapper } };
}

test('a name is asked for once, by all windows together', async () => {
  const { sent, options } = open();
  const first = await renderHook(() => useItemSummary(ORE), options);
  await expect.poll(() => first.result.current.data?.name, LOADED).toBe('Orichalcum Ore');
  expect(sent).toHaveLength(1);

  const other = open();
  const second = await renderHook(() => useItemSummary(ORE), other.options);
  expect(second.result.current.data).toEqual(first.result.current.data);
  const missing = await renderHook(() => useItemSummary(7), other.options);
  await vi.waitFor(() => expect(missing.result.current.data).toBeNull());
  expect(other.sent.map(({ args }) => args.itemKey)).toEqual(['7']);
  expect([...savedNames().keys()]).toEqual([`${ORE}`]);
});

test('the names kept are those of the highest ids', () => {
  const many = Array.from({ length: 2000 }, (_, index) => [index + 100, known('Old')]);
  localStorage.setItem(NAMES_KEY, JSON.stringify(Object.fromEntries(many)));
  rememberName(99, known('Lower'));
  expect(savedNames().size).toBe(2000);
  expect(savedNames().has('99')).toBe(false);
  rememberName(4_294_967_295, known('Higher'));
  expect([...savedNames().keys()].slice(0, 1)).toEqual(['101']);
  expect(savedNames().get('4294967295')).toEqual(known('Higher'));
});

test.each(['no JSON', 'null', '5', '{"1x":{"name":"A"},"2":{"name":""},"3":null}'])(
  'nothing is read from %s',
  (stored) => {
    localStorage.setItem(NAMES_KEY, stored);
    expect(savedNames().size).toBe(0);
    rememberName(5, known('New'));
    expect(Object.keys(JSON.parse(localStorage.getItem(NAMES_KEY)!))).toEqual(['5']);
  },
);

test('a search runs when there is something to search for', async () => {
  const { sent, options } = open();
  const search = await renderHook(
    (props?: { term: string; kind: 'all' | 'pets' | 'currency' }) =>
      useItemSearch(props?.term ?? 'a', props?.kind ?? 'all'),
    options,
  );
  expect(sent).toEqual([]);
  await search.rerender({ term: ' ', kind: 'currency' });
  await vi.waitFor(() => expect(search.result.current.data).toHaveLength(1));
  await search.rerender({ term: ' g', kind: 'pets' });
  expect(search.result.current.data).toHaveLength(1);
  await vi.waitFor(() => expect(search.result.current.isPlaceholderData).toBe(false));
  const gameSlug = 'aion-2';
  expect(sent.map(({ args }) => args)).toEqual([
    { gameSlug, category: 'currency' },
    { gameSlug, search: 'g', category: 'usable', subCategory: 'vehiclesoul' },
  ]);
});

test('drops come page by page, until a page leads nowhere new', async () => {
  const { client, options } = open();
  const page = (nextOffset: unknown) => ({ items: [{ id: 5, name: 'Moth' }, null], nextOffset });
  const action = vi.spyOn(client, 'action').mockResolvedValueOnce(page(1) as never);
  const drops = await renderHook(() => useItemDrops(ORE), options);
  await vi.waitFor(() => expect(drops.result.current.hasNextPage).toBe(true));
  action.mockResolvedValueOnce(page(1) as never);
  await drops.result.current.fetchNextPage();
  await vi.waitFor(() => expect(drops.result.current.hasNextPage).toBe(false));
  expect(drops.result.current.data?.pages.map((one) => one.drops.length)).toEqual([1, 1]);
});

test('records are taken over field by field', () => {
  const items = [
    { internalKey: '12', name: 'Ore', icon: '', rarity: 5 },
    { internalKey: '1a', name: 'Ore' },
    { internalKey: '12', name: '' },
  ];
  expect(itemDatabase.search.read({ items })).toEqual({ items: [{ itemId: 12, ...known('Ore') }] });
  expect(itemDatabase.search.read({ items: null })).toBeNull();
  const drops = [
    { id: 7, name: 'Moth', level: '3', dbType: 'npc', probability: 0.5 },
    { id: null, name: 'Moth' },
  ];
  expect(itemDatabase.drops.read({ items: drops })).toEqual({
    items: [{ id: '7', name: 'Moth', level: null, monster: true, probability: 0.5 }],
    nextOffset: null,
  });
});

test('the oldest of too many pins makes room', () => {
  localStorage.setItem(PINS_KEY, '[3, 0, -1, 1.5, "4", 5]');
  expect(savedPins()).toEqual([3, 5]);
  let pins: number[] = [];
  for (let id = 1; id <= 51; id++) pins = togglePin(pins, id);
  expect(pins).toHaveLength(50);
  expect(pins[0]).toBe(2);
  expect(togglePin(pins, 51)).not.toContain(51);
  expect(savedPins()).toHaveLength(49);
  localStorage.setItem(PINS_KEY, '{');
  expect(savedPins()).toEqual([]);
});
