import { isBrowser } from '../platform/env';
import type { Cleanup, Optional, Part } from './types';
import { watchers } from './watchers';

type Start = () => Optional<Cleanup>;

interface Lifecycle {
  starts: Start[];
  /** Present while the instance is kept. */
  stops?: Cleanup[];
}

const lifecycles = new WeakMap<object, Lifecycle>();
let making: Lifecycle | undefined;
let deferring = false;
let destroying = 0;

function whileMaking<Result>(lifecycle: Lifecycle, run: () => Result) {
  const outer = making;
  making = lifecycle;
  try {
    return run();
  } finally {
    making = outer;
  }
}

/** Makes an instance. One made while another is being made lives along with it. */
export function withLifecycle<Instance extends object>(make: () => Instance) {
  const outer = making;
  const lifecycle: Lifecycle = { starts: [] };
  const instance = whileMaking(lifecycle, make);
  lifecycles.set(instance, lifecycle);
  if (outer) {
    outer.starts.push(() => {
      keep(instance);
      return () => release(instance);
    });
  } else if (!deferring && isBrowser) {
    keep(instance);
  }
  return instance;
}

/** Makes instances that someone else keeps later. */
export function unwatched<Result>(make: () => Result) {
  const outer = deferring;
  deferring = true;
  try {
    return make();
  } finally {
    deferring = outer;
  }
}

/** Registers work that the instance being made does whenever, and as long as, it is kept. */
export function whenKept(start: Start) {
  making?.starts.push(start);
}

function run(start: Start, stops: Cleanup[]) {
  const stop = start();
  if (stop) stops.push(stop);
}

/** Runs more construction of an instance that exists already. */
export function extendLifecycle(instance: object, build: () => void) {
  const more: Lifecycle = { starts: [] };
  whileMaking(more, build);
  const lifecycle = lifecycles.get(instance);
  if (!lifecycle) return;
  lifecycle.starts.push(...more.starts);
  for (const start of more.starts) if (lifecycle.stops) run(start, lifecycle.stops);
}

export function keep(instance: object) {
  const lifecycle = lifecycles.get(instance);
  if (!lifecycle || lifecycle.stops) return;
  const stops: Cleanup[] = [];
  lifecycle.stops = stops;
  // A copy: a start that wakes the instance adds starts, which then have run already.
  for (const start of [...lifecycle.starts]) run(start, stops);
}

export function release(instance: object) {
  const lifecycle = lifecycles.get(instance);
  const stops = lifecycle?.stops;
  if (!stops) return;
  lifecycle.stops = undefined;
  for (const stop of stops) stop();
}

/** Releases an instance for good. */
export function discard(instance: object) {
  release(instance);
  lifecycles.delete(instance);
}

export function whileDestroying(cleanup: () => void) {
  destroying += 1;
  try {
    cleanup();
  } finally {
    destroying -= 1;
  }
}

export function isDestroying() {
  return destroying > 0;
}

const SWEEP_EVERY = 1000;

/** Instances that were kept while no development tool watched, and how it can still join. */
export const earlier = new Set<WeakRef<object>>();
const watchLater = new WeakMap<object, () => void>();

function sweepEarlier() {
  if (earlier.size % SWEEP_EVERY !== 0) return;
  for (const reference of earlier) if (!reference.deref()) earlier.delete(reference);
}

/** Shows an instance to the development tool, if there is one, while it is kept. */
export function watchWhileKept(instance: object, parts: Map<string, Part>, definition: object) {
  whenKept(() => {
    let unwatch: Optional<Cleanup>;
    let reference: WeakRef<object> | undefined;
    const add = () => {
      unwatch = watchers.add?.(instance, parts, definition);
    };
    if (watchers.add) {
      add();
    } else if (isBrowser) {
      reference = new WeakRef(instance);
      earlier.add(reference);
      watchLater.set(instance, add);
      sweepEarlier();
    }
    return () => {
      unwatch?.();
      unwatch = undefined;
      if (reference) earlier.delete(reference);
      watchLater.delete(instance);
    };
  });
}
