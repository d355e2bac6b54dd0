import { pushedStore } from '../ui/hooks/pushed-store';
import { useStore } from '../ui/hooks/use-store';

const status = pushedStore(
  () => window.bvVantor.getOverlayStatus(),
  (listener) => window.bvVantor.onOverlayStatus(listener),
);

/** The overlay's state in the main window; null until known. */
export function useOverlayStatus() {
  return useStore(status);
}
