import { describe, expect, test, vi } from 'vitest';
import { createStore } from '../kernel/store';
import { optionId, SELECT_ALL } from './list-keys';
import { createFilteredListbox, filterAttribute, filterData, listStep } from './listbox';
import {
  highlightFromCode,
  type ItemMeta,
  itemKey,
  type ListboxConfig,
  type ListFilter,
  type ListGroup,
  type ListItemEntry,
  type ListStep,
} from './listbox-engine';

const separator = (name: string) => ({ type: 'separator', name }) as const;
const [one, two, three] = [separator('1'), separator('2'), separator('3')];
const tea: ListItemEntry = { value: 'tea', label: '  Green tea', keywords: ['sencha'] };

describe('filtering', () => {
  const fruit = { type: 'group', label: 'Fruit', items: ['Apple', 'Pear', 'Äpfel'] } as const;

  test.each<[ListItemEntry[], string, ListFilter, ListItemEntry[]]>([
    [['A', one, 'B'], 'b', 'contains', ['B']],
    [[one, 'A', two, three, 'AB', one], 'a', 'contains', ['A', three, 'AB']],
    [[fruit], 'ap', 'startsWith', [{ ...fruit, items: ['Apple', 'Äpfel'] }]],
    [[fruit, 'Plum'], 'plum', 'contains', ['Plum']],
    [[tea], 'green', 'startsWith', [tea]],
    [[tea], 'tea', 'startsWith', []],
    [[tea], 'SENCHA', 'fuzzy', [tea]],
    [['A', 'B'], 'x', ({ label }) => (label === 'A' ? -2 : 'yes'), ['B']],
  ])('%j by %j leaves what matches', (data, query, filter, left) => {
    expect(filterData(data, query, filter)).toEqual(left);
  });

  test.each([
    [{ A: 1, B: 3, C: 3 }, ['B', 'C', 'A']],
    [{ A: 2, B: 2, C: 1 }, ['A', one, 'B', 'C']],
  ])('ranks by %j', (scores: Record<string, number>, ranked) => {
    const filter: ListFilter = ({ label }) => scores[label];
    expect(filterData(['A', one, 'B', 'C'], 'x', filter, { rank: true })).toEqual(ranked);
  });

  test('a blank query gives the very same list', () => {
    const data = ['A'];
    expect(filterData(data, ' \t', 'contains')).toBe(data);
  });

  test.each([
    [null, undefined],
    ['false', false],
    ['startsWith', 'startsWith'],
    ['fuzzy', 'contains'],
  ])('the attribute %j means %j', (text, filter) => {
    expect(filterAttribute(['contains', 'startsWith'], 'contains')(text)).toBe(filter);
  });
});

test.each([
  [{ key: 'ArrowDown' }, 1, 1],
  [{ key: 'ArrowUp', metaKey: true }, 'first', 'first'],
  [{ key: 'PageDown' }, 10, 10],
  [{ key: 'n', ctrlKey: true }, 1, undefined],
  [{ key: 'p', ctrlKey: true, shiftKey: true }, undefined, undefined],
  [{ key: 'Home' }, undefined, undefined],
])('the step of %j', (keys, onApple, elsewhere) => {
  const event = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: false, ...keys };
  expect(listStep(event, { apple: true })).toBe(onApple);
  expect(listStep(event)).toBe(elsewhere);
});

test.each([
  [null, ''],
  ['a', 'a'],
  [7, '7'],
  [{ value: 5, id: 6 }, '5'],
  [{ value: {}, id: 6 }, '6'],
  [{ name: 'x' }, '[object Object]'],
])('the key of %j is %j', (value, key) => {
  expect(itemKey(value)).toBe(key);
});

test('the ids of options hold no white space', () => {
  expect(optionId('s', 'a b%')).toBe('s-option-a%20b%25');
  expect(optionId('s', `${SELECT_ALL} x`)).toBe('s-select-all-x');
});

function createList(items: ListItemEntry[], config: Partial<ListboxConfig> = {}) {
  const store = createStore<{ highlighted: string | null }>({ highlighted: null });
  const listbox = createFilteredListbox({
    store,
    focus: 'virtual',
    items: () => items,
    query: () => '',
    filter: () => 'contains',
    toKey: (value) => itemKey(value),
    loop: () => true,
    active: () => false,
    ...config,
  });
  return { store, listbox };
}

describe('the highlight', () => {
  const letters = [...'ABCDEFGHIJKL'];
  const off = (value: string): ListItemEntry => ({ value, label: value, disabled: true });

  test.each<[string | null, ListStep, string, boolean?]>([
    [null, 1, 'A'],
    [null, -1, 'L'],
    ['gone', 1, 'A'],
    ['L', 1, 'A'],
    ['L', 1, 'L', false],
    ['A', -1, 'L'],
    ['H', 10, 'L'],
    ['C', -10, 'A'],
    ['C', 'last', 'L'],
    ['C', 'first', 'A'],
  ])('from %s by %s is %s', (from, step, to, loop = true) => {
    const { store, listbox } = createList(letters, { loop: () => loop });
    store.set({ highlighted: from });
    listbox.move(step);
    expect(store.get().highlighted).toBe(to);
  });

  test.each<[string, ListStep, string]>([
    ['A', 1, 'C'],
    ['B', 1, 'C'],
    ['B', -1, 'A'],
    ['D', -1, 'C'],
    ['D', 1, 'A'],
    ['A', 'last', 'C'],
  ])('from %s by %s passes over disabled entries to %s', (from, step, to) => {
    const items = ['A', off('B'), 'C', off('D')];
    const { store, listbox } = createList(items, { skipDisabled: true });
    store.set({ highlighted: from });
    listbox.move(step);
    expect(store.get().highlighted).toBe(to);
  });

  test('reports where it is, and the end of the list', () => {
    const onHighlight = vi.fn();
    const onLastReached = vi.fn();
    const { listbox } = createList(['A', 'B', off('C')], {
      skipDisabled: true,
      onHighlight,
      onLastReached,
    });
    for (const key of ['A', 'B', null]) listbox.highlight(key);
    expect(onHighlight.mock.calls.map((call) => call.slice(0, 2))).toEqual([
      ['A', 0],
      ['B', 1],
      [null, -1],
    ]);
    expect(onLastReached).toHaveBeenCalledOnce();
  });

  test('typeahead and code reach no entry that is disabled or blocked', () => {
    const { listbox } = createList([off('Red'), 'Rose', 'Ruby'], {
      blocked: ({ key }) => key === 'Rose',
    });
    expect(listbox.search('r', null)?.key).toBe('Ruby');
    expect(listbox.firstEnabled()).toBe('Ruby');
    expect(highlightFromCode(listbox, 'Rose', null)).toBe(false);
    expect(highlightFromCode(listbox, 'Ruby', null)).toBe(true);
    listbox.resetTyping();
  });
});

describe('the data', () => {
  const group: ListGroup = { type: 'group', items: ['B', { value: 'c', label: 'C' }] };

  test('is flattened once, and its labels stay known while a query hides them', () => {
    let query = '';
    const { listbox } = createList(['A', one, group], { query: () => query });
    expect(listbox.entries().map(({ key, group: of }) => [key, of])).toEqual([
      ['A', undefined],
      ['B', 'group-2'],
      ['c', 'group-2'],
    ]);
    expect(listbox.entries()).toBe(listbox.entries());
    query = 'a';
    expect(listbox.count()).toBe(1);
    expect(listbox.labelOf('c')).toBe('C');
  });

  test('gives way to the empty items until something is searched for', () => {
    let query = ' ';
    const { listbox } = createList(['A', 'B'], { query: () => query, emptyItems: () => ['Last'] });
    expect(listbox.entries().map(({ key }) => key)).toEqual(['Last']);
    query = 'b';
    expect(listbox.entries().map(({ key }) => key)).toEqual(['B']);
  });

  test('the listing tells what each item must show', () => {
    const { listbox } = createList(['A', 'B', 'C']);
    const meta: ItemMeta = { value: 'B', index: 1 };
    expect(listbox.matches('B', meta)).toBe(true);
    expect(listbox.listing((key) => (key === 'A' ? 's' : ''))).toEqual({ A: 's', B: '3' });
  });
});
