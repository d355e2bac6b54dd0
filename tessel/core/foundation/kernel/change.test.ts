/*
 * These tests run the change functions and the action runner against a real store and a hand-made
 * context instead of a mounted component. The context collects the option listeners, so a test can
 * play the author: it asks for a change, then delivers the synced options itself and reads what
 * the listeners answer. The `watchers` object is shared by the whole module graph, so its hook is
 * cleared after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { canceledAction, popupResult, runAction } from './actions';
import { changeFrom, createCommit, resolveSource, withSource } from './change';
import { createStore } from './store';
import type { ChangeDetails, OptionsListener, Values } from './types';
import { watchers } from './watchers';

afterEach(() => {
  watchers.change = undefined;
});

function fixture(options: Values = {}) {
  const listeners: OptionsListener[] = [];
  const store = createStore<Values>({ open: false, size: 1 });
  const context = {
    id: 'tessel-test',
    store,
    options: () => options,
    onOptions: (listener: OptionsListener) => void listeners.push(listener),
  };
  // The resolver ignores the event and offers `mouse`, so a change gets that source unless its
  // reason is a programmatic one or an outer cause is `agent`.
  const change = changeFrom(context, (reason) => resolveSource(reason, () => 'mouse'));
  const deliver = (synced: Values) => listeners.map((listener) => listener(options, synced));
  return { store, context, change, deliver };
}

const press = { reason: 'trigger-press' };

test('an uncontrolled change is reported, then written', () => {
  const onOpenChange = vi.fn();
  watchers.change = vi.fn();
  const { store, change } = fixture({ onOpenChange });
  // Checked inside the callback: the store must still hold the old value there, because the write
  // waits until the author had the chance to cancel.
  onOpenChange.mockImplementation(() => expect(store.get().open).toBe(false));
  expect(change('open', true, press)).toBe(true);
  expect(store.get().open).toBe(true);
  expect(onOpenChange.mock.calls).toMatchObject([[true, { ...press, source: 'mouse' }]]);
  expect(watchers.change).toHaveBeenCalledOnce();
  // The store already holds `true`, so the call ends before any callback.
  expect(change('open', true, press)).toBe(false);
});

test('a canceled change leaves no trace', () => {
  watchers.change = vi.fn();
  const onOpenChange = (_open: boolean, details: ChangeDetails) => details.cancel();
  const { store, change } = fixture({ onOpenChange });
  expect(change('open', true, press)).toBe(false);
  expect(store.get().open).toBe(false);
  expect(watchers.change).not.toHaveBeenCalled();
});

test("a controlled key waits for the author's value, which carries the source of its request", () => {
  const { store, change, deliver } = fixture({ open: false });
  // An option of `false` still counts as controlled, since only `undefined` leaves a key free. The
  // request is reported and remembered, hence `true`, but the store stays as it was.
  expect(change('open', true, press)).toBe(true);
  expect(store.get().open).toBe(false);
  // A sync without `open` keeps the request pending. The first one with the requested value
  // answers its source and forgets it, so the same sync again answers nothing.
  expect(deliver({ size: 2 })).toEqual([undefined]);
  expect(deliver({ open: true })).toEqual(['mouse']);
  expect(deliver({ open: true })).toEqual([undefined]);
});

test('a callback that asks for the same change is ignored, one that asks for another wins', () => {
  const again: boolean[] = [];
  const { store, change } = fixture({
    onSizeChange: (size: number) => {
      again.push(change('size', size, press));
      if (size === 2) change('size', 5, press);
    },
  });
  change('size', 2, press);
  // The request for 2 calls back, and asking for 2 again is refused. Asking for 5 raises the ask
  // count, calls back in turn (refused again) and writes 5. Back in the outer call the count no
  // longer matches, so 2 is never written.
  expect(again).toEqual([false, false]);
  expect(store.get().size).toBe(5);
});

test.each([
  ['reset', 'keyboard', undefined, 'programmatic'],
  ['trigger-press', undefined, undefined, 'programmatic'],
  ['trigger-press', 'keyboard', undefined, 'keyboard'],
  ['trigger-press', 'keyboard', 'mouse', 'mouse'],
  ['trigger-press', 'keyboard', 'programmatic', 'keyboard'],
  ['reset', 'agent', 'mouse', 'agent'],
] as const)('the source of %s amid %s with a %s event is %s', (reason, cause, event, source) => {
  // Without an event no resolver is passed at all, so the result falls back to the cause, then to
  // `programmatic`.
  const resolve = () => resolveSource(reason, event && (() => event));
  expect(withSource(cause, resolve)).toBe(source);
});

test('a commit is told but writes nothing', () => {
  const onSizeCommit = vi.fn();
  const { store, context } = fixture({ onSizeCommit });
  createCommit(context, () => 'touch')('size', 9, { reason: 'drag', source: 'mouse' });
  // The commit's own resolver overrides the source that was given, and the details have no
  // `cancel`.
  expect(onSizeCommit).toHaveBeenCalledExactlyOnceWith(9, { reason: 'drag', source: 'touch' });
  expect(store.get().size).toBe(1);
});

test('actions report how they go', async () => {
  const heard: unknown[] = [];
  const run = (action: () => unknown) =>
    runAction(action, 'mouse', {
      pending: (pending) => heard.push(pending),
      done: () => heard.push(`done by ${resolveSource('press')}`),
      failed: (error) => heard.push(error),
    });
  run(() => 1);
  run(() => canceledAction);
  run(() => popupResult(Promise.reject(new Error('closed')).catch(() => {})));
  run(() => {
    throw 'at once';
  });
  // Read without awaiting: these outcomes arrive at once and none of them reports pending.
  expect(heard.splice(0)).toEqual(['done by mouse', 'done by mouse', 'at once']);
  run(() => Promise.resolve());
  await vi.waitFor(() => expect(heard).toHaveLength(3));
  expect(heard.splice(0)).toEqual([true, false, 'done by mouse']);
  run(() => Promise.reject('later'));
  await vi.waitFor(() => expect(heard).toEqual([true, false, 'later']));
});
