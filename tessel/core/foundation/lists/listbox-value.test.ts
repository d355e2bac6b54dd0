/*
 * Tests how a selection turns values into keys, labels and saved state, along with the messages
 * and the loading of further items. The selection tests share createSelection, which joins a real
 * store, a filtered listbox and a value selection. State given to it sets the scene, and later
 * store changes stand for items that arrive or choices that are made. Formatting, describing and
 * loading are tested directly, without a listbox.
 */
import { expect, test, vi } from 'vitest';
import { withDerived } from '../kernel/derive';
import { createStore } from '../kernel/store';
import type { Values } from '../kernel/types';
import { createFilteredListbox } from './listbox';
import { itemKey, type ListItemEntry } from './listbox-engine';
import { createLoadMore, describeList } from './listbox-search';
import { createValueSelection, formatLabels, type ValueOptions } from './listbox-value';

function createSelection(state: Values, options: ValueOptions = {}) {
  // The defaults come first, so the state of a test can replace them.
  const store = createStore<Values>({ highlighted: null, items: [], multiple: false, ...state });
  // The listbox and the selection get this same function, so an item and a value made from it
  // agree on their key.
  const toKey = (value: unknown) => itemKey(value, options.itemToValue);
  const listbox = createFilteredListbox({
    store: store as never,
    focus: 'virtual',
    items: () => store.get().items as ListItemEntry[],
    query: () => '',
    filter: () => false,
    toKey,
    loop: () => true,
    active: () => false,
  });
  const selection = createValueSelection({
    store,
    options: () => options,
    listbox,
    toKey,
    onDestroy: () => {},
  });
  return { store, listbox, selection };
}

// The result of toggled is the next value; the store isn't written, which is why the second call
// still starts from a and b.
test('a toggled item is added at the end or taken out', () => {
  const { selection } = createSelection({ multiple: true, value: ['a', 'b'] });
  expect(selection.toggled('c', 'c')).toEqual(['a', 'b', 'c']);
  expect(selection.toggled('a', 'a')).toEqual(['b']);
});

// Item 2 and value 1 have different keys but the same name, and the custom equality looks at the
// name alone. So value 1 is the one taken out, and value 3 stays.
test('an item can be taken out through a value that equals it under another key', () => {
  const isItemEqualToValue = (item: Values, value: Values) => item.name === value.name;
  const value = [
    { id: 1, name: 'x' },
    { id: 3, name: 'y' },
  ];
  const { selection } = createSelection({ multiple: true, value }, { isItemEqualToValue });
  const item = { id: 2, name: 'x' };
  expect(selection.isSelected('2', item)).toBe(true);
  expect(selection.toggled('2', item)).toEqual([{ id: 3, name: 'y' }]);
});

test('a value has the label of its item, else its own text, else its key', () => {
  const items = [{ value: 'a', label: 'Alpha' }];
  const { selection } = createSelection({ multiple: true, value: ['a', 'b', { id: 5 }], items });
  expect(selection.labels()).toEqual(['Alpha', 'b', '5']);
  // Uses toBe on purpose: with nothing changed in between, labels must answer the same array, not
  // an equal one.
  expect(selection.labels()).toBe(selection.labels());
  // Neither b nor the object has an item yet; learn then brings a label for the object, and its
  // text changes from 5 to Five.
  expect(selection.needsItems()).toBe(true);
  expect(selection.learn(() => [{ value: { id: 5 }, label: 'Five' }])).toBe(true);
  expect(selection.labels()).toEqual(['Alpha', 'b', 'Five']);
});

// Each row has the saved text, whether several values are allowed, the value right after
// restoring, and the value once item L has arrived. The key late stands in as the value until
// then. A single control takes the first key, entries such as 7 and null are dropped, and text
// that holds no list gives an empty value.
test.each([
  ['["a","late"]', true, ['A', 'late'], ['A', 'L']],
  ['["late","a"]', false, 'late', 'L'],
  ['["a",7,null]', true, ['A'], ['A']],
  ['{"a":1}', true, [], []],
  ['no list', false, null, null],
])('saved keys %s come back, also those of later items', (saved, multiple, first, filled) => {
  const item = (value: string, label: string) => ({ value, label });
  const items = [item('A', 'a')];
  // Item A has the key a and item L the key late, so a restored key can be told from the item
  // value that replaces it.
  const itemToValue = (value: string) => ({ A: 'a', L: 'late' })[value] ?? value;
  const { store, selection } = createSelection(
    { multiple, value: selectionStart(multiple), items },
    { itemToValue },
  );
  selection.restore(saved, (value) => store.set({ value }));
  expect(store.get().value).toEqual(first);
  // Copied before the items arrive, to show that filling in changes the values but not their keys.
  const keys = [...selection.keys()];
  let filling = false;
  store.subscribe((_live, _delivered, changed) => {
    // Sampled during the notification, since isFilling is about the change being delivered.
    if (changed.includes('value')) filling = selection.isFilling();
  });
  store.set({ items: [...items, item('L', 'l')] });
  expect(store.get().value).toEqual(filled);
  expect(selection.keys()).toEqual(keys);
  // Filling is expected only where the contents differ, as in the first two rows. The arrays of
  // the third and fourth are distinct objects with equal contents, hence the comparison as JSON.
  expect(filling).toBe(first !== filled && JSON.stringify(first) !== JSON.stringify(filled));
});

/**
 * Differs from the outcome in each row, so a restore that did nothing would fail the test.
 */
function selectionStart(multiple: boolean) {
  return multiple ? ['start'] : 'start';
}

test('a choice ends the wait for restored items', () => {
  const { store, selection } = createSelection({ value: null });
  selection.restore('["late"]', (value) => store.set({ value }));
  // Replaces the restored key by a choice; the item for late that arrives next must not overwrite
  // it.
  store.set({ value: 'other' });
  store.set({ items: [{ value: 'late', label: 'Late' }] });
  expect(store.get().value).toBe('other');
});

test('a value keeps its meaning between one and several', () => {
  const { store } = createSelection({ value: 'a', initial: null });
  const state = store.get();
  // Switching to several wraps a in a list and turns an empty initial value into an empty list.
  expect(withDerived(store, {}, { multiple: true }, state)).toMatchObject({
    value: ['a'],
    initial: [],
  });
  const several = { ...state, multiple: true, value: ['a', 'b'], initial: ['b'] };
  // The value c set in the same change wins over a and b, while initial, which wasn't set, is
  // reduced to its first entry.
  expect(withDerived(store, { value: 'c' }, { multiple: false, value: 'c' }, several)).toEqual({
    multiple: false,
    value: 'c',
    initial: 'b',
  });
});

// The locale is de throughout, yet the built-in wording stays English; the German und appears only
// with a getMoreLabel of one's own. A maxLabels of 0 shows just the count.
test.each([
  [{}, 'Red, Green, Blue'],
  [{ maxLabels: 2 }, 'Red, Green, and 1 more'],
  [{ maxLabels: 0 }, '3 more'],
  [{ maxLabels: 1, getMoreLabel: (more: number) => `${more} weitere` }, 'Red und 2 weitere'],
])('labels shown with %j', (options, text) => {
  expect(formatLabels(['Red', 'Green', 'Blue'], options, 'de')).toBe(text);
});

test.each([
  [{ type: 'removed', label: 'Red' }, 'Red removed'],
  [{ type: 'results', count: 5, query: 'a', loading: true }, 'Loading'],
  [{ type: 'results', count: 0, query: 'a', loading: false }, 'No results'],
  [{ type: 'results', count: 1, query: 'a', loading: false }, '1 result'],
  [{ type: 'results', count: 5, query: 'a', loading: false }, '5 results'],
] as const)('%j is told as %s', (change, text) => {
  expect(describeList(change)).toBe(text);
});

test('more items are asked for once for each length of a list', () => {
  const store = createStore<Values>({ query: '', count: 20, status: 'idle' });
  const load = vi.fn();
  const more = createLoadMore({
    store,
    query: () => store.get().query,
    count: () => store.get().count,
    status: () => store.get().status,
    onLoadMore: () => load,
  });
  const asks = (patch: Values) => {
    store.set(patch);
    // Cleared after the store change, so the result counts only the two calls of reached below.
    load.mockClear();
    more.reached();
    more.reached();
    return load.mock.calls.length;
  };
  expect(asks({})).toBe(1);
  expect(asks({})).toBe(0);
  // Nothing is asked during a load, whatever the length.
  expect(asks({ status: 'loading' })).toBe(0);
  expect(asks({ status: 'idle', count: 40 })).toBe(1);
  // A new search may bring as many items, and so may a list that was emptied.
  expect(asks({ query: 'a' })).toBe(1);
  store.set({ count: 0 });
  expect(asks({ count: 40 })).toBe(1);
  store.set({ status: 'error' });
  more.reached();
  // One call comes from the last asks, the other from the retry after the error at the unchanged
  // length of 40.
  expect(load).toHaveBeenCalledTimes(2);
});
