import { useSyncExternalStore } from 'react';

const CLOCK_MS = 30_000;

const listeners = new Set<() => void>();
let now = Date.now();
let timer: ReturnType<typeof setInterval> | undefined;

function tick() {
  now = Date.now();
  for (const listener of listeners) listener();
}

/** Tells every tick until it is stopped; the clock only runs while somebody listens. */
export function subscribeClock(listener: () => void): () => void {
  listeners.add(listener);
  if (timer === undefined) {
    now = Date.now();
    timer = setInterval(tick, CLOCK_MS);
  }
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    clearInterval(timer);
    timer = undefined;
  };
}

/** The time, in epoch milliseconds, to the half minute. */
export function useOverlayClock() {
  return useSyncExternalStore(subscribeClock, () => now);
}

/** A reading of the caller's own, taken at every tick. */
export function useOverlayClockStep<Reading>(read: () => Reading) {
  return useSyncExternalStore(subscribeClock, read);
}
