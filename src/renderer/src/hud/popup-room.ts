import type { DisplayRect, OverlayViewport } from '@/shared/overlay/overlay';
import { displayOf, viewportDisplays } from '@/shared/overlay/overlay-displays';

/** More than a popup keeps away from what it belongs to, and from the window's edge. */
const GAPS_PX = 16;

/**
 * A window is no larger than what it shows, so a tooltip would open beyond its edge. For as long
 * as one is open there, the window takes that room too, as far as the display has it. It can't grow
 * upwards without moving what it shows: a popup that begins above it gets the room to open below.
 */
export function withPopups(rect: DisplayRect, viewport: OverlayViewport): DisplayRect {
  const popups = Array.from(document.querySelectorAll(':popover-open'), (popup) =>
    popup.getBoundingClientRect(),
  );
  const display = displayOf(rect, viewportDisplays(viewport));
  if (popups.length === 0 || !display) return rect;
  const lowest = ({ top, bottom, height }: DOMRect) =>
    top < 0 ? rect.height + height + GAPS_PX : bottom;
  const right = Math.ceil(Math.max(...popups.map((popup) => popup.right)));
  const bottom = Math.ceil(Math.max(...popups.map(lowest)));
  return {
    ...rect,
    width: Math.max(rect.width, Math.min(right, display.x + display.width - rect.x)),
    height: Math.max(rect.height, Math.min(bottom, display.y + display.height - rect.y)),
  };
}
