import type { DisplayRect, OverlayViewport } from '@/shared/overlay/overlay';
import { displayOf, viewportDisplays } from '@/shared/overlay/overlay-displays';

/** More than a popup keeps away from what it belongs to, and from the window's edge. */
const GAPS_PX = 16;

/** Where a popup comes to lie in the window, however it slides in. */
function layoutBox(popup: HTMLElement) {
  const { offsetLeft, offsetTop, offsetWidth, offsetHeight, currentCSSZoom: zoom } = popup;
  return {
    top: offsetTop * zoom,
    right: (offsetLeft + offsetWidth) * zoom,
    bottom: (offsetTop + offsetHeight) * zoom,
    height: offsetHeight * zoom,
  };
}

/**
 * A window is no larger than what it shows, so a tooltip would open beyond its edge. For as long
 * as one is open there, the window takes that room too, as far as the display has it. It grows
 * upwards only where nothing is left below, as that moves the window's own corner.
 */
export function withPopups(
  rect: DisplayRect,
  shown: HTMLElement,
  viewport: OverlayViewport,
): DisplayRect {
  const popups = Array.from(document.querySelectorAll<HTMLElement>(':popover-open'), layoutBox);
  const display = displayOf(rect, viewportDisplays(viewport));
  if (popups.length === 0 || !display) return rect;
  const above = rect.y - display.y;
  const below = Math.max(0, display.y + display.height - (rect.y + rect.height));
  const top = shown.getBoundingClientRect().top;
  const bottom = top + rect.height;
  const furthest = (reach: (popup: (typeof popups)[number]) => number) =>
    Math.max(0, Math.ceil(Math.max(...popups.map(reach))));

  const right = furthest((popup) => popup.right);
  const width = Math.max(rect.width, Math.min(right, display.x + display.width - rect.x));

  // By its size alone: popups come after what they belong to when that moves in the window.
  const up = furthest((popup) =>
    popup.top < top || popup.bottom > bottom ? popup.height + GAPS_PX : 0,
  );
  if (up > below && above > below && !window.bvOverlay.compositorPlacement) {
    const risen = Math.min(up, above);
    return { ...rect, y: rect.y - risen, width, height: rect.height + risen };
  }
  // One that begins above the window gets the room to open below.
  const down = furthest((popup) => (popup.top < top ? up : popup.bottom - bottom));
  return { ...rect, width, height: rect.height + Math.min(down, below) };
}

/** Calls back whenever the open popups may need other room, until it is stopped. */
export function followPopups(changed: () => void): () => void {
  const following = new AbortController();
  const listening = { capture: true, signal: following.signal };
  // What a popup tells may still grow.
  const sizes = new ResizeObserver(changed);
  const toggled = ({ target }: Event) => {
    if (target instanceof Element && target.matches('[popover]')) sizes.observe(target);
  };
  document.addEventListener('toggle', toggled, listening);
  // Popups only come after what they belong to with the next frame.
  const resized = () => requestAnimationFrame(() => requestAnimationFrame(changed));
  window.addEventListener('resize', resized, listening);
  // One that goes together with what it belongs to closes without an event.
  const gone = new MutationObserver(changed);
  gone.observe(document.body, { childList: true });
  return () => {
    following.abort();
    sizes.disconnect();
    gone.disconnect();
  };
}
