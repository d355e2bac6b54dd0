import { beforeEach, expect, test } from 'vitest';
import { createStore } from '../kernel/store';
import type { Cleanup, Part } from '../kernel/types';
import { createRovingFocus, type RovingOptions } from './roving-focus';

interface State {
  stop: string | null;
  other: number;
}

/** A group whose items a test adds one by one. */
function createGroup(options: Partial<RovingOptions<State>> = {}) {
  const store = createStore<State>({ stop: null, other: 0 });
  const group = createRovingFocus<State>(
    { store, onDestroy() {} },
    { key: 'stop', disabled: ({ props }) => !!props.disabled, ...options },
  );
  function add(key: string, props = {}, el = document.createElement('button')) {
    el.textContent = key;
    if (!el.isConnected) document.body.append(el);
    const leave = group.bind(el, { key, props } as unknown as Part);
    return { el, leave };
  }
  const press = (key: string, init: KeyboardEventInit = {}) => {
    const event = new KeyboardEvent('keydown', { key, cancelable: true, ...init });
    return { result: group.keydown(event, document.activeElement as HTMLElement), event };
  };
  return { store, group, add, press, stop: () => store.get().stop };
}

const focused = () => document.activeElement?.textContent;
const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

beforeEach(() => document.body.replaceChildren());

test('before any item has an element, the first that may claims the stop', () => {
  const { group, store } = createGroup();
  const part = (key: string, props = {}) => group.tabIndex(store.get(), { key, props });
  expect([part('a', { disabled: true }), part('b'), part('c'), part('b')]).toEqual([
    '-1',
    '0',
    '-1',
    '0',
  ]);
});

test('a group returns to where focus was, until it is told to forget', async () => {
  const { add, press, stop, store } = createGroup({ preferred: ({ key }) => key === 'b' });
  const { el } = add('a', { disabled: true });
  for (const key of ['b', 'c']) add(key);
  await settled();
  expect(stop()).toBe('b');
  el.focus();
  expect(press('ArrowDown', { ctrlKey: true }).event.defaultPrevented).toBe(false);
  expect(press('End').result).toEqual({ key: 'c', from: 'a', shift: false });
  expect([focused(), stop()]).toEqual(['c', 'c']);
  // At the end the key is still the group's.
  const { event, result } = press('ArrowDown');
  expect([event.defaultPrevented, result?.key]).toEqual([true, 'c']);
  store.set({ stop: null });
  store.set({ other: 1 });
  await settled();
  expect(stop()).toBe('b');
});

test('focus waits a moment for an item that is about to come', async () => {
  const { group, add, stop } = createGroup();
  add('a').el.focus();
  group.focus('b');
  expect(stop()).toBe('b');
  add('b');
  await settled();
  expect(focused()).toBe('b');
  group.focus('never');
  await settled();
  expect([focused(), stop()]).toEqual(['b', 'b']);
});

test('an item that leaves with the focus hands on the stop, or keeps it under a new key', async () => {
  const { add, stop } = createGroup();
  add('a');
  const leaving = add('b');
  leaving.el.focus();
  await settled();
  leaving.leave();
  const renamed: { leave: Cleanup } = add('c', {}, leaving.el);
  await settled();
  expect([focused(), stop()]).toEqual(['c', 'c']);
  renamed.leave();
  leaving.el.remove();
  await settled();
  expect(stop()).toBe('a');
});
