import type { DisplayRect, OverlayViewport } from '@/shared/overlay/overlay';
import { displayOf, viewportDisplays } from '@/shared/overlay/overlay-displays';

/**
 * A window is no larger than what it shows, so a tooltip would open beyond its edge. For as long
 * as one is open there, the window takes that room too, as far as the display has it.
 */
export function withPopups(rect: DisplayRect, viewport: OverlayViewport): DisplayRect {
  const popups = Array.from(document.querySelectorAll(':popover-open'), (popup) =>
    popup.getBoundingClientRect(),
  );
  const display = displayOf(rect, viewportDisplays(viewport));
  if (popups.length === 0 || !display) return rect;
  const right = Math.ceil(Math.max(...popups.map((popup) => popup.right)));
  const bottom = Math.ceil(Math.max(...popups.map((popup) => popup.bottom)));
  return {
    ...rect,
    width: Math.max(rect.width, Math.min(right, display.x + display.width - rect.x)),
    height: Math.max(rect.height, Math.min(bottom, display.y + display.height - rect.y)),
  };
}
