import { expect, test, vi } from 'vitest';
import {
  createStore,
  heldState,
  renders,
  sameSlotState,
  sameValue,
  subscribeSkipping,
  touch,
} from './store';
import type { Values } from './types';

test('only a changed value replaces the state and notifies', () => {
  const store = createStore({ items: [1, 2], filter: { text: '' }, open: false });
  const listener = vi.fn();
  store.subscribe(listener);
  const before = store.get();
  store.set({ items: [1, 2], open: false });
  expect(store.get()).toBe(before);
  expect(listener).not.toHaveBeenCalled();
  store.set({ filter: { text: '' } });
  expect(listener).toHaveBeenCalledExactlyOnceWith(false, false, ['filter']);
  expect(before).toEqual({ items: [1, 2], filter: { text: '' }, open: false });
});

test('a change of live keys alone is no render', () => {
  const store = createStore({ highlighted: 'a', open: false }, ['highlighted']);
  const listener = vi.fn();
  store.subscribe(listener);
  store.set({ highlighted: 'b' });
  expect(listener).toHaveBeenLastCalledWith(true, false, ['highlighted']);
  expect(renders(store)).toBe(0);
  store.set({ highlighted: 'c', open: true });
  expect(renders(store)).toBe(1);
  touch(store);
  expect(listener).toHaveBeenLastCalledWith(false, false, []);
  expect(renders(store)).toBe(2);
});

test('skip groups hear what lies outside their record, after the plain listeners', () => {
  const store = createStore<Values>({ highlighted: 1, listing: 1, open: 1 });
  const heard: string[] = [];
  store.setFanout((changed) => heard.push(`fanout ${changed}`));
  const leave = subscribeSkipping(store, { highlighted: [], listing: [] }, () => {
    heard.push('skipping');
  });
  store.subscribe((_live, _delivered, changed) => {
    heard.push(`plain ${changed}`);
    // A nested change is told to the end first.
    if (changed.includes('open')) store.set({ listing: 3 });
  });
  store.set({ highlighted: 2, listing: 2 });
  expect(heard.splice(0)).toEqual(['plain highlighted,listing', 'fanout highlighted,listing']);
  store.set({ open: 2 });
  expect(heard.splice(0)).toEqual([
    'plain open',
    'plain listing',
    'fanout listing',
    'skipping',
    'fanout open',
  ]);
  touch(store);
  expect(heard.splice(0)).toEqual(['plain ', 'skipping', 'fanout ']);
  leave();
  touch(store);
  expect(heard).not.toContain('skipping');
});

test('a view answers its own record, also to reads inside it, and ends with a failure', () => {
  const store = createStore({ open: false });
  const shown = store.view({ open: true }, () => [
    store.get().open,
    store.view({ open: false }, () => store.get().open),
    store.get().open,
  ]);
  expect(shown).toEqual([true, false, true]);
  expect(() =>
    store.view({ open: true }, () => {
      throw new Error('broken');
    }),
  ).toThrow('broken');
  expect(store.get().open).toBe(false);
});

test('followed values lie over the state and become held before the next write', () => {
  const store = createStore({ open: false, value: 1 });
  const followed = { open: true };
  store.follow(() => followed);
  const merged = store.get();
  expect(merged).toEqual({ open: true, value: 1 });
  expect(store.get()).toBe(merged);
  const heard: unknown[] = [];
  store.subscribe((_live, delivered, changed) => heard.push([delivered, ...changed]));
  store.set({ value: 2 });
  expect(heard).toEqual([
    [true, 'open'],
    [false, 'value'],
  ]);
  expect(heldState(store)).toEqual({ open: true, value: 2 });
});

test('equality', () => {
  const item = {};
  expect(sameValue(Number.NaN, Number.NaN)).toBe(true);
  expect(sameValue(0, -0)).toBe(false);
  expect(sameValue([item], [item])).toBe(true);
  expect(sameValue({}, {})).toBe(false);

  const loop = (): Values => {
    const record: Values = { name: 'loop' };
    record.self = record;
    return record;
  };
  expect(sameSlotState(loop(), loop())).toBe(true);
  expect(sameSlotState({ list: [{ a: 1 }] }, { list: [{ a: 1 }] })).toBe(true);
  expect(sameSlotState(['a'], { 0: 'a' })).toBe(false);
  expect(sameSlotState({ a: undefined }, { b: undefined })).toBe(false);
  expect(sameSlotState(new Date(1), new Date(1))).toBe(false);
});
