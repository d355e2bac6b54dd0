import { usePushedState } from '../hooks/use-pushed-state';

/** The overlay's state in the main window; null until known. */
export function useOverlayStatus() {
  return usePushedState(window.bvVantor.getOverlayStatus, window.bvVantor.onOverlayStatus);
}
