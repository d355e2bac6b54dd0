import { useSyncExternalStore } from 'react';
import { pushedStore } from '../ui/hooks/pushed-store';

const status = pushedStore(
  () => window.bvVantor.getOverlayStatus(),
  (listener) => window.bvVantor.onOverlayStatus(listener),
);

/** The overlay's state in the main window; null until known. */
export function useOverlayStatus() {
  return useSyncExternalStore(status.subscribe, status.current);
}
