import { useSyncExternalStore } from 'react';

const SECOND_MS = 1000;

const listeners = new Set<() => void>();
let pending: ReturnType<typeof setTimeout> | undefined;
let lastTick = Date.now();

function schedule() {
  pending = setTimeout(tick, SECOND_MS - (Date.now() % SECOND_MS));
}

function tick() {
  pending = undefined;
  lastTick = Date.now();
  for (const listener of listeners) listener();
  if (listeners.size > 0 && pending === undefined) schedule();
}

/** One clock for the whole page, so that all ages and countdowns change in the same instant. */
export function subscribeSecond(listener: () => void) {
  listeners.add(listener);
  if (pending === undefined) {
    lastTick = Date.now();
    schedule();
  }
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    clearTimeout(pending);
    pending = undefined;
  };
}

/** The time, in epoch milliseconds, as of the last whole second; the plain time without followers. */
export const overlaySecond = () => (listeners.size > 0 ? lastTick : Date.now());

const never = () => () => {};

/** The same for components. */
export function useOverlaySecond(running = true) {
  return useSyncExternalStore(running ? subscribeSecond : never, () => lastTick);
}
