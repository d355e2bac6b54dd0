import { useSyncExternalStore } from 'react';
import { clockAhead } from '@/shared/clock';
import { currentMinute, secondClock } from './use-minute-now';
import { never } from './use-store';
import { whileSeen } from './while-seen';

const subscribe = whileSeen(secondClock.subscribe);

const zero = () => 0;

/** The backend's time, once a second while the page can be seen; 0, and no clock, when not enabled. */
export function useNow(enabled = true) {
  return useSyncExternalStore(enabled ? subscribe : never, enabled ? secondClock.now : zero);
}

/** The start of the current minute on the same clock. */
export function useNowMinute() {
  return useSyncExternalStore(subscribe, currentMinute);
}

/** The same moment by the computer's own clock, for what was recorded here. */
export function useLocalMinute() {
  return useNowMinute() + clockAhead();
}
