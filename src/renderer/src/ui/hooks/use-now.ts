import { useSyncExternalStore } from 'react';
import { createBucketStore, MINUTE_MS } from './use-minute-now';
import { whileSeen } from './while-seen';

/** To the millisecond, so every tick counts as a change. */
const clock = createBucketStore(1);
const subscribe = whileSeen(clock.subscribe);

const never = () => () => {};
const zero = () => 0;

/** The time, once a second; 0, and no clock, when not enabled. */
export function useNow(enabled = true) {
  return useSyncExternalStore(enabled ? subscribe : never, enabled ? clock.getSnapshot : zero);
}

/** The start of the current minute on the same clock. */
export function useNowMinute() {
  return useSyncExternalStore(subscribe, () => {
    const now = clock.getSnapshot();
    return now - (now % MINUTE_MS);
  });
}
