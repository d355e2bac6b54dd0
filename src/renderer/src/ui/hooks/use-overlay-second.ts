import { useSyncExternalStore } from 'react';
import { clockAhead } from '@/shared/clock';
import { ticking } from './ticking';
import { never } from './use-store';

const SECOND_MS = 1000;

/** One clock for the whole page, so that all ages and countdowns change in the same instant. */
const clock = ticking((tick) => {
  let timer: ReturnType<typeof setTimeout>;
  let stopped = false;
  function schedule() {
    timer = setTimeout(beat, SECOND_MS - (Date.now() % SECOND_MS));
  }
  function beat() {
    tick();
    if (!stopped) schedule();
  }
  schedule();
  return () => {
    stopped = true;
    clearTimeout(timer);
  };
});

export const subscribeSecond = clock.subscribe;

/** The time, in epoch milliseconds, as of the last whole second of the computer's clock. */
export const overlaySecond = clock.now;

/** The same for components. */
export function useOverlaySecond(running = true) {
  return useSyncExternalStore(running ? subscribeSecond : never, overlaySecond);
}

/** The same moment by the backend's clock, for what doesn't happen on this computer. */
export function useBackendSecond() {
  return useOverlaySecond() - clockAhead();
}
