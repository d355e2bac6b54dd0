/**
 * The stage covers a whole display and lets the mouse through to the game. Its page watches the
 * pointer, and has the stage take the mouse while that is over something to use.
 */

const HIT = '[data-overlay-hit]';
/** Close to an area the pointer is tested exactly, as its contents may stand out. */
const HIT_MARGIN_PX = 8;
const HIT_RECTS_MS = 250;

interface Point {
  x: number;
  y: number;
}

let captured = false;
/** A drag keeps the mouse, wherever the pointer is. */
let held = false;
let pointer: Point | null = null;
let hitAreas: { rects: DOMRect[]; takenAt: number } | null = null;

function capture(wanted: boolean) {
  if (wanted === captured) return;
  captured = wanted;
  window.bvOverlay.capturePointer(wanted);
}

function hitRects() {
  const now = performance.now();
  if (!hitAreas || now - hitAreas.takenAt > HIT_RECTS_MS) {
    const rects = Array.from(document.querySelectorAll(HIT), (area) =>
      area.getBoundingClientRect(),
    );
    hitAreas = { rects, takenAt: now };
  }
  return hitAreas.rects;
}

function isNear({ x, y }: Point, { left, top, right, bottom }: DOMRect) {
  return (
    x >= left - HIT_MARGIN_PX &&
    x <= right + HIT_MARGIN_PX &&
    y >= top - HIT_MARGIN_PX &&
    y <= bottom + HIT_MARGIN_PX
  );
}

function overHitArea(point: Point) {
  if (!hitRects().some((rect) => isNear(point, rect))) return false;
  return Boolean(document.elementFromPoint(point.x, point.y)?.closest(HIT));
}

/** Takes or passes on the mouse, by what is under the pointer now. */
export function recheckPointer() {
  if (!held) capture(pointer !== null && overHitArea(pointer));
}

export function forgetHitRects() {
  hitAreas = null;
}

/** While a drag or an action under way holds the mouse, it isn't passed on to the game. */
export function holdPointer(hold: boolean) {
  held = hold;
  forgetHitRects();
  if (hold) capture(true);
  else recheckPointer();
}

export const pointerHeld = () => held;

export function releasePointerHold() {
  if (held) holdPointer(false);
}

/** The main process has let the mouse through without being asked. */
export function pointerPassedOn() {
  captured = false;
}

export function forgetPointerCapture() {
  pointerPassedOn();
  forgetHitRects();
  recheckPointer();
}

/** After the window was shown anew, or has lost the mouse, nothing that was known still holds. */
export function resetPointer() {
  pointer = null;
  captured = false;
  held = false;
  window.bvOverlay.capturePointer(false);
  forgetHitRects();
}

/** Follows the pointer on the stage until it is stopped. */
export function followPointer(): () => void {
  let frame: number | undefined;

  function moveTo({ x, y }: Point) {
    pointer = { x, y };
    frame ??= requestAnimationFrame(() => {
      frame = undefined;
      recheckPointer();
    });
  }
  const onMove = ({ clientX, clientY }: MouseEvent) => moveTo({ x: clientX, y: clientY });
  function onLeave() {
    pointer = null;
    recheckPointer();
  }

  const stopCursor = window.bvOverlay.onCursor(moveTo);
  const root = document.documentElement;
  document.addEventListener('mousemove', onMove, { passive: true });
  root.addEventListener('mouseleave', onLeave);
  return () => {
    if (frame !== undefined) cancelAnimationFrame(frame);
    stopCursor();
    document.removeEventListener('mousemove', onMove);
    root.removeEventListener('mouseleave', onLeave);
  };
}
