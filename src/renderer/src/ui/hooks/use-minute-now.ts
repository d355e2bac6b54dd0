import { useSyncExternalStore } from 'react';
import { backendNow, MINUTE_MS } from '@/shared/clock';
import { every, ticking } from './ticking';
import { never } from './use-store';

/** Tells the backend's time: what screens compare with it are nearly always moments from there. */
export const secondClock = ticking(every(1000), backendNow);

export function currentMinute() {
  const now = secondClock.now();
  return now - (now % MINUTE_MS);
}

const zero = () => 0;

/**
 * The start of the current minute, also while nobody sees the page; 0, and no clock, when not enabled.
 * Screens take `useNowMinute`, which rests then.
 */
export function useMinuteNow(enabled = true) {
  return useSyncExternalStore(
    enabled ? secondClock.subscribe : never,
    enabled ? currentMinute : zero,
  );
}
