import { useSyncExternalStore } from 'react';

export const MINUTE_MS = 60_000;
const TICK_MS = 1000;

/** The time, floored to whole buckets. Its clock ticks only while somebody listens. */
export function createBucketStore(bucketMs: number) {
  const listeners = new Set<() => void>();
  let interval: ReturnType<typeof setInterval> | undefined;
  let bucket = currentBucket();

  function currentBucket() {
    return Math.floor(Date.now() / bucketMs) * bucketMs;
  }

  function tick() {
    const next = currentBucket();
    if (next === bucket) return;
    bucket = next;
    for (const listener of listeners) listener();
  }

  return {
    subscribe(listener: () => void) {
      if (listeners.size === 0) {
        bucket = currentBucket();
        interval = setInterval(tick, TICK_MS);
      }
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
        if (listeners.size === 0) clearInterval(interval);
      };
    },
    getSnapshot() {
      // Without its clock, what it last said may be hours old.
      const now = currentBucket();
      if (listeners.size === 0 && Math.abs(now - bucket) >= TICK_MS) bucket = now;
      return bucket;
    },
  };
}

export const minuteStore = createBucketStore(MINUTE_MS);

const never = () => () => {};
const zero = () => 0;

/** The start of the current minute; 0, and no clock, when not enabled. */
export function useMinuteNow(enabled = true) {
  return useSyncExternalStore(
    enabled ? minuteStore.subscribe : never,
    enabled ? minuteStore.getSnapshot : zero,
  );
}
