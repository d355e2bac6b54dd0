import { definitionOf, view } from './part-view';
import { join, sameValue, subscribeSkipping } from './store';
import type { Cleanup, Part, PartView, Selection, Store, StoreListener, Values } from './types';

/** Notifies the values that a change concerns; answers whether to run the test's own listeners. */
export type Moved = (
  before: unknown,
  after: unknown,
  notify: (value: unknown) => void,
  // biome-ignore lint/suspicious/noConfusingVoidType: most tests answer nothing
) => boolean | void;

export interface Reader {
  values(view: PartView): readonly unknown[];
  moved: Moved;
}

/** State key to the values that a part reads of it; none when the slot's parts never do. */
export type Reads = Record<
  string,
  readonly unknown[] | ((view: PartView) => readonly unknown[]) | Reader
>;

interface Mover {
  watching: number;
  listeners: Set<StoreListener>;
}

interface Narrowed {
  selectors: Map<string, Set<StoreListener>>;
  selecting: Map<string, Map<Moved, Mover>>;
}

const narrowed = new WeakMap<Store, Narrowed>();

/** The store's narrowed listeners. */
export function narrowedOf(store: Store): Narrowed {
  const known = narrowed.get(store);
  if (known) return known;
  const registry: Narrowed = { selectors: new Map(), selecting: new Map() };
  narrowed.set(store, registry);
  store.setFanout((changed, previous, notify) => {
    for (const key of changed) {
      for (const [moved, mover] of registry.selecting.get(key) ?? []) {
        const concerns = moved(previous[key], store.get()[key], (value) => {
          registry.selectors.get(`${key}:${String(value)}`)?.forEach(notify);
        });
        if (concerns) mover.listeners.forEach(notify);
      }
    }
  });
  return registry;
}

function isRecord(value: unknown): value is Values {
  return (
    typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype
  );
}

function emptyLike(value: unknown) {
  if (Array.isArray(value)) return [];
  return isRecord(value) ? {} : undefined;
}

function recordsMoved(before: Values, after: Values, notify: (value: unknown) => void) {
  for (const name in before) {
    if (!Object.hasOwn(after, name) || !sameValue(before[name], after[name])) notify(name);
  }
  for (const name in after) if (!Object.hasOwn(before, name)) notify(name);
}

/** Notifies what a value, a list or a record lost and gained. */
export function eachMoved(before: unknown, after: unknown, notify: (value: unknown) => void) {
  const from = before ?? emptyLike(after) ?? before;
  const to = before == null ? after : (after ?? emptyLike(before) ?? after);
  if (isRecord(from) && isRecord(to)) {
    recordsMoved(from, to, notify);
    return;
  }
  if (!Array.isArray(from) || !Array.isArray(to)) {
    notify(from);
    notify(to);
    return;
  }
  const shorter = Math.min(from.length, to.length);
  let head = 0;
  while (head < shorter && Object.is(from[head], to[head])) head += 1;
  let tail = 0;
  while (tail < shorter - head && Object.is(from.at(-1 - tail), to.at(-1 - tail))) tail += 1;
  for (const value of from.slice(head, from.length - tail)) notify(value);
  for (const value of to.slice(head, to.length - tail)) notify(value);
}

function watch(store: Store, key: string, moved: Moved) {
  const { selecting } = narrowedOf(store);
  let tests = selecting.get(key);
  if (!tests) {
    tests = new Map();
    selecting.set(key, tests);
  }
  let mover = tests.get(moved);
  if (!mover) {
    mover = { watching: 0, listeners: new Set() };
    tests.set(moved, mover);
  }
  mover.watching += 1;
  const leave = () => {
    mover.watching -= 1;
    if (mover.watching === 0) tests.delete(moved);
    if (tests.size === 0 && selecting.get(key) === tests) selecting.delete(key);
  };
  return { mover, leave };
}

/** Hears when a state key moves to or from a value. */
export function select(
  store: Store,
  key: string,
  value: unknown,
  listener: StoreListener,
  moved: Moved = eachMoved,
): Cleanup {
  const unwatch = watch(store, key, moved).leave;
  const leave = join(narrowedOf(store).selectors, `${key}:${String(value)}`, listener);
  return () => {
    leave();
    unwatch();
  };
}

/** Hears when a movement test of a state key answers true. */
export function joinMover(
  store: Store,
  key: string,
  moved: Moved,
  listener: StoreListener,
): Cleanup {
  const { mover, leave } = watch(store, key, moved);
  mover.listeners.add(listener);
  return () => {
    mover.listeners.delete(listener);
    leave();
  };
}

function isReader(read: Reads[string]): read is Reader {
  return typeof read === 'object' && !Array.isArray(read);
}

/** Lets the parts of a slot hear only the changes that concern them. */
export function selects(reads: Reads): Selection {
  const valuesOf = (read: Reads[string], seen: PartView) => {
    if (typeof read === 'function') return read(seen);
    return isReader(read) ? read.values(seen) : read;
  };
  const narrowing = Object.entries(reads).filter(
    ([, read]) => !Array.isArray(read) || read.length > 0,
  );

  return {
    reading(part, props) {
      const seen = view(part, props);
      const plain = Object.entries(reads).filter(([, read]) => !isReader(read));
      return new Map(plain.map(([key, read]) => [key, valuesOf(read, seen)]));
    },
    selection(part, props) {
      if (narrowing.length === 0) return '';
      const seen = view(part, props);
      return JSON.stringify(narrowing.map(([key, read]) => [key, valuesOf(read, seen)]));
    },
    subscribe(part, listener, props) {
      const seen = view(part, props);
      const leaves = [subscribeSkipping(part.store, reads, listener)];
      for (const [key, read] of narrowing) {
        const moved = isReader(read) ? read.moved : eachMoved;
        for (const value of valuesOf(read, seen)) {
          leaves.push(select(part.store, key, value, listener, moved));
        }
        if (isReader(read)) leaves.push(joinMover(part.store, key, moved, listener));
      }
      return () => {
        for (const leave of leaves) leave();
      };
    },
  };
}

/** A text that changes with the values that a part selects. */
export function selectedKeys(part: Part, props: Values = part.props) {
  return definitionOf(part).selects?.selection(part, props) ?? '';
}
