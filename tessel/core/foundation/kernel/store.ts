import type { Cleanup, Fanout, Store, StoreListener, Values } from './types';

/** What the kernel may do with a store and components may not. */
interface Handles {
  held(): Values;
  renders(): number;
  touch(): void;
  groups: Map<object, Set<StoreListener>>;
}

const handles = new WeakMap<object, Handles>();

function handlesOf(owner: object) {
  const found = handles.get(owner);
  if (!found) throw new Error('This object stands for no store.');
  return found;
}

/** Whether two values count as unchanged: the same value, or lists of the same items. */
export function sameValue(a: unknown, b: unknown) {
  if (Object.is(a, b)) return true;
  if (!Array.isArray(a) || !Array.isArray(b) || a.length !== b.length) return false;
  return a.every((item, index) => Object.is(item, b[index]));
}

export function isPlainObject(value: unknown): value is Values {
  if (typeof value !== 'object' || value === null) return false;
  const base = Object.getPrototypeOf(value);
  return base === null || base === Object.prototype;
}

/** Deep equality of lists and plain records. Pairs that are being compared already count as equal. */
export function sameWithin(a: unknown, b: unknown, open: [unknown, unknown][]): boolean {
  if (Object.is(a, b)) return true;
  const lists = Array.isArray(a) && Array.isArray(b);
  if (!lists && !(isPlainObject(a) && isPlainObject(b))) return false;
  if (open.some(([left, right]) => left === a && right === b)) return true;
  open.push([a, b]);
  try {
    if (lists) {
      return a.length === b.length && a.every((item, index) => sameWithin(item, b[index], open));
    }
    const [left, right] = [a as Values, b as Values];
    const keys = Object.keys(left);
    return (
      keys.length === Object.keys(right).length &&
      keys.every((key) => Object.hasOwn(right, key) && sameWithin(left[key], right[key], open))
    );
  } finally {
    open.pop();
  }
}

export function sameSlotState(a: unknown, b: unknown) {
  return sameWithin(a, b, []);
}

/** A map of listeners, weak or not. */
interface Groups<Group, Listener> {
  get(group: Group): Set<Listener> | undefined;
  set(group: Group, listeners: Set<Listener>): unknown;
  delete(group: Group): unknown;
}

/** Adds a listener to a group, which exists while it has listeners. */
export function join<Group, Listener>(
  groups: Groups<Group, Listener>,
  group: Group,
  listener: Listener,
): Cleanup {
  let listeners = groups.get(group);
  if (!listeners) {
    listeners = new Set();
    groups.set(group, listeners);
  }
  const joined = listeners.add(listener);
  return () => {
    joined.delete(listener);
    if (joined.size === 0 && groups.get(group) === joined) groups.delete(group);
  };
}

/**
 * The state of one instance: a record that is replaced, never edited. Listeners run at once, plain
 * ones first. Changes of `live` keys alone don't count as renders.
 */
export function createStore<State extends object = Values>(
  initial: State,
  live: readonly string[] = [],
): Store<State> {
  let held: Values = initial;
  let renderCount = 0;
  let fanout: Fanout | undefined;
  let follower: ((state: State) => Partial<State> | undefined) | undefined;
  let reading = false;
  let shown: State | undefined;
  let merged: { held: Values; followed: Values; result: Values } | undefined;
  const listeners = new Set<StoreListener>();
  const groups: Handles['groups'] = new Map();

  function notify(changed: string[], previous: Values, delivered: boolean) {
    const liveOnly = changed.length > 0 && changed.every((key) => live.includes(key));
    if (!liveOnly) renderCount += 1;
    for (const listener of listeners) listener(liveOnly, delivered, changed);
    for (const [skip, group] of groups) {
      if (changed.length > 0 && changed.every((key) => Object.hasOwn(skip, key))) continue;
      for (const listener of group) listener(liveOnly, delivered, changed);
    }
    fanout?.(changed, previous, (listener) => listener(liveOnly, delivered, changed));
  }

  /** The held state with the follower's values over it; the same record for the same inputs. */
  function followedState() {
    if (!follower || reading) return held;
    let followed: Values | undefined;
    reading = true;
    try {
      followed = follower(held as State);
    } finally {
      reading = false;
    }
    if (!followed) return held;
    if (merged?.held === held && merged.followed === followed) return merged.result;
    const current = held;
    const differs = Object.keys(followed).some((key) => !sameValue(followed[key], current[key]));
    merged = { held, followed, result: differs ? { ...held, ...followed } : held };
    return merged.result;
  }

  function set(patch: Values, delivered = false) {
    if (follower && !delivered && !reading) {
      // The followed values become held first, so that the write lands on what readers saw.
      const current = followedState();
      if (current !== held) {
        const rest = Object.entries(current).filter(([key]) => !Object.hasOwn(patch, key));
        set(Object.fromEntries(rest), true);
      }
    }
    const changed = Object.keys(patch).filter((key) => !sameValue(patch[key], held[key]));
    if (changed.length === 0) return;
    const previous = held;
    held = { ...held, ...patch };
    notify(changed, previous, delivered);
  }

  const store: Store<State> = {
    get: () => shown ?? (followedState() as State),
    set,
    subscribe(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    setFanout(next) {
      fanout = next;
    },
    follow(read) {
      follower = read;
      merged = undefined;
    },
    view(next, read) {
      const outer = shown;
      shown = next;
      try {
        return read();
      } finally {
        shown = outer;
      }
    },
  };
  handles.set(store, {
    held: () => held,
    renders: () => renderCount,
    touch: () => notify([], held, false),
    groups,
  });
  return store;
}

/** Makes an object answer for a store in the functions below. */
export function standFor(owner: object, store: object) {
  handles.set(owner, handlesOf(store));
}

/** The state without what a follower or a view lays over it. */
export function heldState<State extends object>(store: Store<State>) {
  return handlesOf(store).held() as State;
}

/** How many changes so far may have changed what parts render. */
export function renders(owner: object) {
  return handlesOf(owner).renders();
}

/** Tells every listener, although no key changed. */
export function touch(owner: object) {
  handlesOf(owner).touch();
}

/** Hears the changes that touch a key outside `skip`; listeners with the same record are grouped. */
export function subscribeSkipping(owner: object, skip: object, listener: StoreListener) {
  return join(handlesOf(owner).groups, skip, listener);
}
