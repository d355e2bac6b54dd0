import type { DisplayRect, OverlayViewport } from './overlay';

interface Point {
  x: number;
  y: number;
}

interface Size {
  width: number;
  height: number;
}

export function sameBounds(one: DisplayRect, other: DisplayRect): boolean {
  return (
    one.x === other.x &&
    one.y === other.y &&
    one.width === other.width &&
    one.height === other.height
  );
}

function distance({ x, y }: Point, display: DisplayRect) {
  return Math.hypot(
    Math.max(display.x - x, 0, x - (display.x + display.width)),
    Math.max(display.y - y, 0, y - (display.y + display.height)),
  );
}

/** The display that a point lies on, or else the nearest one. */
export function displayAt(point: Point, displays: readonly DisplayRect[]): DisplayRect | null {
  let nearest: DisplayRect | null = null;
  for (const display of displays)
    if (!nearest || distance(point, display) < distance(point, nearest)) nearest = display;
  return nearest;
}

/** The display that a box belongs to, by its middle. */
export function displayOf(
  { x, y, width, height }: DisplayRect,
  displays: readonly DisplayRect[],
): DisplayRect | null {
  return displayAt({ x: x + width / 2, y: y + height / 2 }, displays);
}

/** The display that a box belongs to by its corner, which stays where it is when the box grows. */
export function displayUnder(
  { x, y }: Point,
  displays: readonly DisplayRect[],
): DisplayRect | null {
  return displayOf({ x, y, width: 1, height: 1 }, displays);
}

/** Where a box has to go to lie on one display whole: the one that its middle is nearest to. */
export function pointOnDisplays(
  point: Point,
  size: Size,
  displays: readonly DisplayRect[],
): Point & { display: DisplayRect | null } {
  const display = displayOf({ ...point, ...size }, displays);
  if (!display) return { x: Math.round(point.x), y: Math.round(point.y), display };
  const x = Math.min(point.x, display.x + display.width - size.width);
  const y = Math.min(point.y, display.y + display.height - size.height);
  return {
    x: Math.round(Math.max(x, display.x)),
    y: Math.round(Math.max(y, display.y)),
    display,
  };
}

/**
 * The place on the screen of a window whose page asks for `rect`. Both `rect` and `displays` are
 * measured from the top left corner of the home display.
 */
export function widgetBounds(
  home: DisplayRect,
  rect: DisplayRect,
  displays: readonly DisplayRect[],
): DisplayRect {
  const { width: homeWidth, height: homeHeight } = home;
  const display = displayOf(rect, displays) ?? {
    x: 0,
    y: 0,
    width: homeWidth,
    height: homeHeight,
  };
  const width = Math.max(Math.min(Math.ceil(rect.width), display.width), 1);
  const height = Math.max(Math.min(Math.ceil(rect.height), display.height), 1);
  const { x, y } = pointOnDisplays(rect, { width, height }, [display]);
  return { x: home.x + x, y: home.y + y, width, height };
}

/** All displays of a window, measured from the top left corner of its home display. */
export function viewportDisplays({ width, height, displays }: OverlayViewport): DisplayRect[] {
  return displays?.length ? displays : [{ x: 0, y: 0, width, height }];
}
