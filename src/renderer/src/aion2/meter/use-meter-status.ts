import { useSyncExternalStore } from 'react';
import { pushedStore } from '../../hooks/pushed-store';

const status = pushedStore(
  () => window.bvVantor.getAion2Meter(),
  (listener) => window.bvVantor.onAion2Meter(listener),
);

/** The live meter's state in the main window; null until known. */
export function useMeterStatus() {
  return useSyncExternalStore(status.subscribe, status.current);
}
