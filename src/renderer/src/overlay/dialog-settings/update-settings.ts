import type { OverlaySettings } from '@/shared/overlay/overlay';

/** The views follow the next status that the main process tells, whatever becomes of the change. */
export function updateSettings(change: Partial<OverlaySettings>) {
  window.bvOverlay.updateSettings(change).catch(() => {});
}
