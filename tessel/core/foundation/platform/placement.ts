import { styledSize } from './layout';
import { opposite, type PhysicalSide, physicalSide, type Side } from './sides';

export type Align = 'start' | 'center' | 'end';

export interface Size {
  width: number;
  height: number;
}

/** In CSS pixels of the viewport. */
export interface Box extends Size {
  x: number;
  y: number;
}

export interface Placement {
  side: Side;
  align: Align;
  sideOffset: number;
  alignOffset: number;
  collisionPadding: number;
  /** The popup already lies over its anchor, and may stay there although it has grown. */
  inside?: boolean;
  rtl?: boolean;
}

export interface Placed {
  x: number;
  y: number;
  side: PhysicalSide;
  align: Align;
  available: Size;
  inside: boolean;
}

/** The names of a box's place and length along one axis. */
interface Axis {
  at: 'x' | 'y';
  length: 'width' | 'height';
}

const HORIZONTAL: Axis = { at: 'x', length: 'width' };
const VERTICAL: Axis = { at: 'y', length: 'height' };

export function isVertical(side: PhysicalSide): boolean {
  return side === 'top' || side === 'bottom';
}

/** The axis on which the side lies, and the one along the anchor's edge. */
function axesOf(side: PhysicalSide): { across: Axis; along: Axis } {
  return isVertical(side)
    ? { across: VERTICAL, along: HORIZONTAL }
    : { across: HORIZONTAL, along: VERTICAL };
}

/** The lower bound wins over an upper bound below it. */
function within(value: number, low: number, high: number): number {
  return Math.max(low, Math.min(value, high));
}

export function physicalAlign(align: Align, side: PhysicalSide, rtl = false): Align {
  if (!rtl || align === 'center' || !isVertical(side)) return align;
  return align === 'start' ? 'end' : 'start';
}

/** The popup's corner on one side of the anchor, wherever that leads. */
export function place(
  anchor: Box,
  size: Size,
  side: PhysicalSide,
  align: Align,
  { sideOffset, alignOffset }: Pick<Placement, 'sideOffset' | 'alignOffset'>,
): { x: number; y: number } {
  const { across, along } = axesOf(side);
  const point = { x: 0, y: 0 };
  point[across.at] =
    side === 'bottom' || side === 'right'
      ? anchor[across.at] + anchor[across.length] + sideOffset
      : anchor[across.at] - size[across.length] - sideOffset;
  const start = anchor[along.at];
  const spare = anchor[along.length] - size[along.length];
  if (align === 'start') point[along.at] = start + alignOffset;
  else if (align === 'end') point[along.at] = start + spare - alignOffset;
  else point[along.at] = start + spare / 2 + alignOffset;
  return point;
}

/** How far the popup reaches beyond the padded viewport on its side; negative when it fits. */
export function overflow(
  point: { x: number; y: number },
  size: Size,
  side: PhysicalSide,
  viewport: Box,
  padding: number,
): number {
  const { at, length } = axesOf(side).across;
  if (side === 'top' || side === 'left') return viewport[at] + padding - point[at];
  return point[at] + size[length] - (viewport[at] + viewport[length] - padding);
}

export function available(
  anchor: Box,
  side: PhysicalSide,
  viewport: Box,
  { sideOffset, collisionPadding }: Pick<Placement, 'sideOffset' | 'collisionPadding'>,
): Size {
  const { across, along } = axesOf(side);
  const { at, length } = across;
  const room =
    side === 'top' || side === 'left'
      ? anchor[at] - viewport[at]
      : viewport[at] + viewport[length] - (anchor[at] + anchor[length]);
  const size = { width: 0, height: 0 };
  size[length] = Math.max(0, room - sideOffset - collisionPadding);
  size[along.length] = Math.max(0, viewport[along.length] - 2 * collisionPadding);
  return size;
}

/**
 * Where a popup goes: on the asked side, else on the opposite one when it overflows less there,
 * else over an anchor that is large enough; then moved along the anchor into the viewport, as far
 * as the two keep touching.
 */
export function computePlacement(
  anchor: Box,
  size: Size,
  visible: Size & Partial<Box>,
  placement: Placement,
): Placed {
  const { x = 0, y = 0, width, height } = visible;
  const viewport = { x, y, width, height };
  const { align, collisionPadding: padding, rtl = false } = placement;
  let side = physicalSide(placement.side, rtl);
  const aligned = physicalAlign(align, side, rtl);
  let point = place(anchor, size, side, aligned, placement);
  let over = overflow(point, size, side, viewport, padding);
  if (over > 0) {
    const flipped = place(anchor, size, opposite[side], aligned, placement);
    const less = overflow(flipped, size, opposite[side], viewport, padding);
    if (less < over) {
      side = opposite[side];
      point = flipped;
      over = less;
    }
  }

  const room = available(anchor, side, viewport, placement);
  const { across, along } = axesOf(side);
  const intoViewport = ({ at, length }: Axis) =>
    within(
      point[at],
      viewport[at] + padding,
      viewport[at] + viewport[length] - padding - size[length],
    );

  const length = size[across.length];
  const inside =
    over > 0 && length > 0 && (anchor[across.length] >= length || placement.inside === true);
  if (inside) {
    const start = anchor[across.at];
    point[across.at] = within(intoViewport(across), start, start + anchor[across.length] - length);
    room[across.length] = Math.max(0, viewport[across.length] - 2 * padding);
  }

  const shifted = intoViewport(along);
  if (shifted !== point[along.at]) {
    const start = anchor[along.at];
    point[along.at] = within(shifted, start - size[along.length], start + anchor[along.length]);
  }
  return { ...point, side, align, available: room, inside };
}

function centreOf(anchor: Box, { at, length }: Axis): number {
  return anchor[at] + anchor[length] / 2;
}

/** Where the anchor's centre meets the popup's edge, kept off the corners. */
export function arrowOffset(anchor: Box, box: Box, side: PhysicalSide, padding: number): number {
  const { along } = axesOf(side);
  const ideal = centreOf(anchor, along) - box[along.at];
  return Math.round(within(ideal, padding, box[along.length] - padding));
}

export function computeArrow(
  anchor: Box,
  box: Box,
  arrow: Size,
  side: PhysicalSide,
  padding: number,
): { offset: number; clamped: boolean } {
  const { along } = axesOf(side);
  const length = arrow[along.length];
  const ideal = centreOf(anchor, along) - box[along.at] - length / 2;
  const offset = within(ideal, padding, box[along.length] - length - padding);
  return { offset: Math.round(offset), clamped: Math.abs(offset - ideal) > 0.5 };
}

/** The point of the popup's edge from which it seems to grow out of its anchor. */
export function transformOrigin(
  anchor: Box,
  popup: Box,
  side: PhysicalSide,
  align: Align,
  rtl = false,
): { x: number; y: number } {
  const { across, along } = axesOf(side);
  const share = { start: 0, center: 0.5, end: 1 }[physicalAlign(align, side, rtl)];
  const point = { x: 0, y: 0 };
  point[along.at] = anchor[along.at] + anchor[along.length] * share - popup[along.at];
  point[across.at] = side === 'top' || side === 'left' ? popup[across.length] : 0;
  return point;
}

export interface AnchorBox extends Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Measures itself, but is no element whose moves the page could report. */
interface RectProvider {
  getBoundingClientRect(): Box;
}

export interface Point {
  x: number;
  y: number;
  width?: number;
  height?: number;
}

export type Anchor = Element | RectProvider | Point;

/** A popup's size without its transforms, and per axis whether fractions of a pixel can be trusted. */
interface ExactSize extends Size {
  exactWidth: boolean;
  exactHeight: boolean;
}

/** The element's box, or that of its contents when it makes none itself; none when not rendered. */
export function renderedRect(el: Element): DOMRect | undefined {
  if (el.getClientRects().length) return el.getBoundingClientRect();
  if (!el.isConnected || getComputedStyle(el).display !== 'contents') return undefined;
  const contents = el.ownerDocument.createRange();
  contents.selectNodeContents(el);
  return contents.getClientRects().length ? contents.getBoundingClientRect() : undefined;
}

export function anchorRect(anchor: Anchor): AnchorBox {
  const box: Point = 'getBoundingClientRect' in anchor ? anchor.getBoundingClientRect() : anchor;
  const { x, y, width = 0, height = 0 } = box;
  return { x, y, width, height, left: x, top: y, right: x + width, bottom: y + height };
}

export function visibleViewport(): Box {
  const { visualViewport } = window;
  if (visualViewport) {
    const { offsetLeft, offsetTop, width, height } = visualViewport;
    return { x: offsetLeft, y: offsetTop, width, height };
  }
  const { clientWidth, clientHeight } = document.documentElement;
  return { x: 0, y: 0, width: clientWidth, height: clientHeight };
}

/** The offset size is whole pixels; the computed style knows fractions, where it means the same. */
export function exactSize(style: CSSStyleDeclaration, offset: Size): ExactSize {
  const { width, height } = styledSize(style);
  const exactWidth = Math.abs(width - offset.width) < 1;
  const exactHeight = Math.abs(height - offset.height) < 1;
  return {
    width: exactWidth ? width : offset.width,
    height: exactHeight ? height : offset.height,
    exactWidth,
    exactHeight,
  };
}

type Vector = readonly [x: number, y: number];

function numbers(text: string): number[] {
  return text.split(/[\s,]+/).map((part) => Number.parseFloat(part) || 0);
}

function translationOf({ translate }: CSSStyleDeclaration, size: Size): Vector {
  if (!translate || translate === 'none') return [0, 0];
  const [x = '', y = ''] = translate.split(' ');
  const length = (text: string, whole: number) => {
    const value = Number.parseFloat(text) || 0;
    return text.endsWith('%') ? (value / 100) * whole : value;
  };
  return [length(x, size.width), length(y, size.height)];
}

function radians(angle: string): number {
  const value = Number.parseFloat(angle) || 0;
  if (angle.endsWith('turn')) return value * 2 * Math.PI;
  if (angle.endsWith('grad')) return (value * Math.PI) / 200;
  if (angle.endsWith('rad')) return value;
  return (value * Math.PI) / 180;
}

const AXES: Record<string, readonly [number, number, number]> = {
  x: [1, 0, 0],
  y: [0, 1, 0],
  z: [0, 0, 1],
};

/** A turn in space, as the flat screen shows it. */
function rotationOf({ rotate }: CSSStyleDeclaration): (point: Vector) => Vector {
  if (!rotate || rotate === 'none') return (point) => point;
  const parts = rotate.split(' ');
  const angle = radians(parts.at(-1)!);
  const axis = parts.length === 4 ? parts.slice(0, 3).map(Number) : AXES[parts[0]!];
  const [x = 0, y = 0, z = 1] = axis ?? [];
  const length = Math.hypot(x, y, z) || 1;
  const [u, v, w] = [x / length, y / length, z / length];
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  const shared = u * v * (1 - cos);
  return ([dx, dy]) => [
    (cos + u * u * (1 - cos)) * dx + (shared - w * sin) * dy,
    (shared + w * sin) * dx + (cos + v * v * (1 - cos)) * dy,
  ];
}

function scaleOf({ scale }: CSSStyleDeclaration): Vector {
  if (!scale || scale === 'none') return [1, 1];
  const [x = 1, y = x] = numbers(scale);
  return [x, y];
}

function matrixOf({ transform }: CSSStyleDeclaration): (point: Vector) => Vector {
  const entries = numbers(/^matrix(?:3d)?\((.*)\)$/.exec(transform)?.[1] ?? '');
  const at = (index: number) => entries[index] ?? 0;
  if (entries.length === 6) {
    return ([x, y]) => [at(0) * x + at(2) * y + at(4), at(1) * x + at(3) * y + at(5)];
  }
  if (entries.length !== 16) return (point) => point;
  return ([x, y]) => {
    const depth = at(3) * x + at(7) * y + at(15) || 1;
    return [(at(0) * x + at(4) * y + at(12)) / depth, (at(1) * x + at(5) * y + at(13)) / depth];
  };
}

function remainingScale(rendered: number, predicted: number, exact: boolean): number {
  const differs = Math.abs(rendered - predicted) >= (exact ? 0.05 : 1);
  return predicted > 0.01 && differs ? rendered / predicted : 1;
}

/**
 * Where the element would stand without its own transforms, and by how much its ancestors scale
 * it: an element that grows into view must not be placed by its momentary size.
 */
export function untransformed(
  rendered: Box,
  size: ExactSize,
  style: CSSStyleDeclaration,
): { x: number; y: number; scaleX: number; scaleY: number } {
  const [originX = 0, originY = 0] = numbers(style.transformOrigin);
  const [moveX, moveY] = translationOf(style, size);
  const [scaleX, scaleY] = scaleOf(style);
  const rotated = rotationOf(style);
  const transformed = matrixOf(style);
  const corners = [0, size.width].flatMap((x) =>
    [0, size.height].map((y) => {
      const [dx, dy] = transformed([x - originX, y - originY]);
      const [turnedX, turnedY] = rotated([dx * scaleX, dy * scaleY]);
      return { x: turnedX + moveX + originX, y: turnedY + moveY + originY };
    }),
  );
  const xs = corners.map((corner) => corner.x);
  const ys = corners.map((corner) => corner.y);
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  const outerX = remainingScale(rendered.width, Math.max(...xs) - left, size.exactWidth);
  const outerY = remainingScale(rendered.height, Math.max(...ys) - top, size.exactHeight);
  return {
    x: rendered.x - outerX * left,
    y: rendered.y - outerY * top,
    scaleX: outerX,
    scaleY: outerY,
  };
}
