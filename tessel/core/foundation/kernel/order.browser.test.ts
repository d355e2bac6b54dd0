import { afterEach, expect, test, vi } from 'vitest';
import { createOrder, inDocumentOrder } from './order';

afterEach(() => {
  document.body.replaceChildren();
});

function list(count: number) {
  const parent = document.createElement('div');
  const entries = Array.from({ length: count }, (_, key) => {
    const el = document.createElement('div');
    parent.append(el);
    return { key, el };
  });
  document.body.append(parent);
  return entries;
}

const keys = (entries: { key: unknown }[]) => entries.map(({ key }) => key);
const upTo = (count: number) => Array.from({ length: count }, (_, key) => key);

test.each([15, 16, 200])('%i entries are sorted', (count) => {
  const entries = list(count);
  expect(keys(inDocumentOrder(entries.toReversed()))).toEqual(upTo(count));
});

test('entries far apart, or in shadow trees, are sorted all the same', () => {
  const entries = list(16);
  entries[7]?.el.after(...Array.from({ length: 600 }, () => document.createElement('div')));
  expect(keys(inDocumentOrder(entries.toReversed()))).toEqual(upTo(16));
  const shadow = entries[15]!.el.attachShadow({ mode: 'open' });
  const inside = { key: 16, el: document.createElement('div') };
  shadow.append(inside.el);
  expect(inDocumentOrder([inside, ...entries])).toHaveLength(17);
});

test('the order is kept, and follows what comes, goes and moves', () => {
  const entries = list(100);
  const order = createOrder<{ key: number; el: Element }>();
  const removals = entries.toReversed().map((entry) => order.add(entry));
  const first = order.list();
  expect(keys(first)).toEqual(upTo(100));
  expect(order.list()).toBe(first);

  const compare = vi.spyOn(Node.prototype, 'compareDocumentPosition');
  const el = document.createElement('div');
  entries[3]?.el.before(el);
  order.add({ key: 100, el });
  // Its arrival is a move that the registry sees, so only the next one is a mere insertion.
  expect(keys(order.list()).slice(2, 5)).toEqual([2, 100, 3]);
  compare.mockClear();
  removals.at(-1)?.();
  const replaced = order.add({ key: 50, el: entries[50]!.el });
  expect(keys(order.list()).slice(0, 3)).toEqual([1, 2, 100]);
  expect(compare.mock.calls.length).toBeLessThan(10);
  compare.mockRestore();

  removals[49]?.();
  expect(order.get(50)).toBeDefined();
  replaced();
  expect(order.get(50)).toBeUndefined();
  entries[99]?.el.parentNode?.prepend(entries[99].el);
  expect(keys(order.list())[0]).toBe(99);
});

test('moves of groups count, also of groups that came later', () => {
  const groups = [0, 1].map((key) => {
    const group = document.createElement('div');
    group.append(document.createElement('i'), document.createElement('i'));
    document.body.append(group);
    return {
      key,
      group,
      entries: [...group.children].map((el, at) => ({ key: 2 * key + at, el })),
    };
  });
  const order = createOrder<{ key: number; el: Element }>();
  for (const entry of groups[0]!.entries) order.add(entry);
  order.list();
  for (const entry of groups[1]!.entries) {
    order.add(entry);
    order.list();
  }
  document.body.prepend(groups[1]!.group);
  expect(keys(order.list())).toEqual([2, 3, 0, 1]);
});

test('an entry outside the page returns with its element', () => {
  const entries = list(3);
  const order = createOrder<{ key: number; el: Element }>();
  for (const entry of entries) order.add(entry);
  const parent = entries[1]!.el.parentNode!;
  entries[1]?.el.remove();
  expect(keys(order.list())).toEqual([0, 2]);
  parent.append(entries[1]!.el);
  expect(keys(order.list())).toEqual([0, 2, 1]);
  expect(order.size()).toBe(3);
});
