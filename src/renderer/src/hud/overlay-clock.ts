import { useSyncExternalStore } from 'react';
import { backendNow } from '@/shared/clock';
import { every, ticking } from '../ui/hooks/ticking';

const clock = ticking(every(30_000), backendNow);

/** Tells every tick until it is stopped; the clock only runs while somebody listens. */
export const subscribeClock = clock.subscribe;

/** The backend's time, in epoch milliseconds, to the half minute. */
export function useOverlayClock() {
  return useSyncExternalStore(subscribeClock, clock.now);
}

/** A reading of the caller's own, taken at every tick. */
export function useOverlayClockStep<Reading>(read: () => Reading) {
  return useSyncExternalStore(subscribeClock, read);
}
