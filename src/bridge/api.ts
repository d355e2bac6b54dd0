import type { bvVantor } from './main-window';
import type { bvOverlay } from './overlay';

export type VantorBridge = typeof bvVantor;
export type OverlayBridge = typeof bvOverlay;

declare global {
  interface Window {
    /** In the main window's page only. */
    bvVantor: VantorBridge;
    /** In the pages of the overlay's windows only. */
    bvOverlay: OverlayBridge;
  }
}
