import type { PointerEvent } from 'react';
import type { DisplayRect, OverlayViewport, OverlayWidget } from '@/shared/overlay/overlay';
import { scaledSize } from '@/shared/overlay/overlay-appearance';
import {
  displayUnder,
  pointOnDisplays,
  sameBounds,
  viewportDisplays,
} from '@/shared/overlay/overlay-displays';
import { displayKey, type Point, type PositionMemory, type Size } from './hud-geometry';
import { currentViewport, knownViewport, placeWidget, settleWidget } from './overlay-state';
import { holdPointer } from './pointer-capture';
import { followPopups, withPopups } from './popup-room';

/** The travel that makes a press on a button that can be dragged a drag. */
const TAP_SLOP_PX = 3;
const DRAG_TAP = '[data-drag-tap]';
const CONTROL =
  'button, input, select, textarea, a, [role="dialog"], [role="menu"], [data-no-drag]';

const NUDGE_PX = 10;
const LARGE_NUDGE_PX = 40;
const NUDGES: Record<string, Point> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
};

export interface HudPlacementOptions {
  widget: OverlayWidget;
  position: PositionMemory;
  /** Where the window goes on a display that nothing is remembered for. */
  defaultPoint: (viewport: OverlayViewport, size: Size) => Point;
  meterDocked?: boolean;
  positionLocked?: boolean;
  /** Moves a wanted place to a better one close by. */
  snap?: (rect: DisplayRect, display: Size) => Point;
  onDragEnd?: (rect: DisplayRect) => void;
}

interface Drag {
  /** From the window's corner to the pointer. */
  grab: Point;
  moved: boolean;
}

/** Where and by what the pointer has taken hold. */
interface Press {
  handle: Element;
  pointerId: number;
  page: Point;
  screen: Point;
  grab: Point;
}

type Handle = PointerEvent<Element>;

const screenPoint = ({ screenX, screenY }: Pick<MouseEvent, 'screenX' | 'screenY'>): Point => ({
  x: screenX,
  y: screenY,
});
const between = (from: Point, to: Point): Point => ({ x: to.x - from.x, y: to.y - from.y });

function clampToDisplay(point: Point, size: Size, displays: readonly DisplayRect[]): Point {
  const { x, y } = pointOnDisplays(point, size, displays);
  return { x, y };
}

/** Events also come from popups that are drawn elsewhere, and the window itself may be a dialog. */
function isControl(target: Element, handle: Element) {
  const control = target.closest(CONTROL);
  return !handle.contains(target) || (control !== null && !control.contains(handle));
}

/** Names a bar whose own keys move its window, unless the desktop alone can move windows. */
export const movedByKeys = (name: string) =>
  window.bvOverlay.compositorPlacement ? name : `${name}, arrow keys move it`;

/** Decides where the window of a page's widget lies, and lets the player move it. */
export function hudPlacement(
  first: HudPlacementOptions,
  /** Told when the window's place or size has changed. */
  show: (rect: DisplayRect | null) => void,
) {
  const compositor = window.bvOverlay.compositorPlacement;
  let options = first;
  let element: HTMLElement | null = null;
  let scale = 1;
  let chosen: { display: string; point: Point | null } | null = null;
  let placed: DisplayRect | null = null;
  let drag: Drag | null = null;
  let press: Press | null = null;
  let captured: { handle: Element; pointerId: number } | null = null;
  let stopFollowing = () => {};

  function measure() {
    if (!element) return null;
    return scaledSize({ width: element.offsetWidth, height: element.offsetHeight }, scale);
  }

  function place(rect: DisplayRect | null) {
    const same = rect && placed ? sameBounds(rect, placed) : rect === placed;
    placed = rect;
    if (!same) show(rect);
    // Sized anew for every display that it is dragged over, it would leave the pointer.
    if (!drag) settleWidget(rect);
    placeWidget(options.widget, rect, options.meterDocked, rect && roomFor(rect));
  }

  /** The window's own place, which is larger while popups stand out of what it shows. */
  function roomFor(rect: DisplayRect) {
    if (!element || drag) return rect;
    const room = withPopups(rect, element, currentViewport());
    const rises = room.y < rect.y;
    // What it shows stays at its lower edge until the window has given the room above it back.
    if (rises) element.style.inset = 'auto auto 0 0';
    else if (window.innerHeight <= room.height) element.style.inset = '';
    return room;
  }

  function chosenPoint(viewport: OverlayViewport) {
    const display = displayKey(viewport);
    if (chosen?.display !== display) chosen = { display, point: options.position.saved(viewport) };
    return chosen.point;
  }

  function refit() {
    const size = measure();
    const viewport = knownViewport.current();
    if (!size || !viewport) return;
    const displays = viewportDisplays(viewport);
    const saved = chosenPoint(viewport);
    // What grows stays on its display, even if most of it would come to lie on the next one.
    const own = saved && displayUnder(saved, displays);
    const wanted = saved ?? options.defaultPoint(viewport, size);
    place({ ...clampToDisplay(wanted, size, own ? [own] : displays), ...size });
  }

  /** Tells again where the window lies, after something else of it has changed. */
  function report() {
    if (placed) place(placed);
  }

  function moveTo(wanted: Point) {
    const size = measure();
    if (!size) return;
    const viewport = currentViewport();
    const snapped = options.snap?.({ ...wanted, ...size }, viewport) ?? wanted;
    const point = clampToDisplay(snapped, size, viewportDisplays(viewport));
    chosen = { display: displayKey(viewport), point };
    place({ ...point, ...size });
    options.position.save(point, viewport);
  }

  /** Without a remembered place, the window would be placed anew for every size, away from the pointer. */
  function stay() {
    if (placed) moveTo(placed);
  }

  function capturePointer(handle: Element, pointerId: number) {
    try {
      handle.setPointerCapture(pointerId);
      captured = { handle, pointerId };
    } catch {
      // The drag is followed through the whole window anyway.
    }
  }

  /** Ends whatever the pointer has begun. */
  function rest() {
    press = null;
    stopFollowing();
    const ended = drag;
    drag = null;
    if (captured) {
      const { handle, pointerId } = captured;
      captured = null;
      if (handle.hasPointerCapture(pointerId)) handle.releasePointerCapture(pointerId);
    }
    if (!ended) return;
    if (compositor === 'hyprland') window.bvOverlay.dragWindow(options.widget, null);
    holdPointer(false);
    settleWidget(placed);
    if (ended.moved && placed) options.onDragEnd?.(placed);
  }

  /** Wherever the pointer goes: it soon leaves a small window. */
  function followPointer() {
    stopFollowing();
    const following = new AbortController();
    const listening = { capture: true, signal: following.signal };
    window.addEventListener('pointermove', onMove, listening);
    window.addEventListener('pointerup', rest, listening);
    window.addEventListener('pointercancel', rest, listening);
    stopFollowing = () => following.abort();
  }

  function onMove(event: globalThis.PointerEvent) {
    // The release may have gone to another window.
    if ((event.buttons & 1) === 0) return rest();
    const screen = screenPoint(event);
    if (press) {
      const { x, y } = between(press.screen, screen);
      if (Math.hypot(x, y) >= TAP_SLOP_PX) startDrag(press);
    } else if (drag) {
      drag.moved = true;
      if (compositor !== 'hyprland') moveTo(between(drag.grab, screen));
    }
  }

  function startDrag({ handle, pointerId, page, grab }: Press) {
    press = null;
    drag = { grab, moved: false };
    report();
    capturePointer(handle, pointerId);
    holdPointer(true);
    if (compositor === 'hyprland') window.bvOverlay.dragWindow(options.widget, page);
  }

  const dragHandlers = {
    onPointerDown(event: Handle) {
      rest();
      if (event.button !== 0 || !placed || options.positionLocked) return;
      const { currentTarget: handle, pointerId, clientX: x, clientY: y } = event;
      const target = event.target as Element;
      const screen = screenPoint(event);
      const held = { handle, pointerId, page: { x, y }, screen, grab: between(placed, screen) };
      if (target.closest(DRAG_TAP)) press = held;
      else if (isControl(target, handle)) return;
      else startDrag(held);
      followPointer();
    },
    onPointerUp: rest,
    onPointerCancel: rest,
    onLostPointerCapture({ currentTarget, pointerId }: Handle) {
      if (drag) capturePointer(currentTarget, pointerId);
      else captured = null;
    },
  };

  return {
    dragHandlers,
    moveTo,
    stay,
    rest,
    update(next: HudPlacementOptions) {
      options = next;
    },
    /** Places the window and keeps it fitting, until it is stopped. */
    follow(hud: HTMLElement) {
      element = hud;
      refit();
      const resizes = new ResizeObserver(refit);
      resizes.observe(hud);
      const stopViewport = knownViewport.subscribe(refit);
      const stopPopups = followPopups(report);
      return () => {
        stopPopups();
        resizes.disconnect();
        stopViewport();
        rest();
        element = null;
        place(null);
      };
    },
    drawAt(nextScale: number) {
      scale = nextScale;
      if (placed) refit();
    },
    report,
    /** Moves the window by an arrow key; says whether it did. */
    nudge(key: string, large: boolean) {
      const direction = NUDGES[key];
      if (!direction || !placed || options.positionLocked || compositor) return false;
      const step = large ? LARGE_NUDGE_PX : NUDGE_PX;
      moveTo({ x: placed.x + direction.x * step, y: placed.y + direction.y * step });
      return true;
    },
  };
}
