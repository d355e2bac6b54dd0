import { isRTL } from '../../platform/env';
import { isVertical } from '../../platform/placement';
import { type PhysicalSide, physicalSide, type Side } from '../../platform/sides';

export { isVertical };

/** `y` runs along the sheet's axis and grows towards its edge of the screen, `x` runs across. */
export interface AxisPoint {
  x: number;
  y: number;
}

export interface ScrollContext {
  area: HTMLElement;
  atStart: boolean;
  atEnd: boolean;
}

export function resolveSide(side: Side, el: Element): PhysicalSide {
  return physicalSide(side, (side === 'start' || side === 'end') && isRTL(el));
}

export function towardEdge(side: PhysicalSide) {
  return side === 'bottom' || side === 'right' ? 1 : -1;
}

export function axisPoint(side: PhysicalSide, clientX: number, clientY: number, into: AxisPoint) {
  const vertical = isVertical(side);
  into.x = vertical ? clientX : clientY;
  into.y = (vertical ? clientY : clientX) * towardEdge(side);
  return into;
}

/** Moves an element towards the sheet's edge of the screen. */
export function translateValue(side: PhysicalSide, offset: number) {
  const shift = Math.round(offset * towardEdge(side) * 100) / 100;
  return isVertical(side) ? `0 ${shift}px` : `${shift}px 0`;
}

export function sizeAlong(el: HTMLElement, side: PhysicalSide) {
  return isVertical(side) ? el.offsetHeight : el.offsetWidth;
}

/** The nearest element around the target, within the sheet, that scrolls along the sheet's axis. */
export function scrollAreaAt(target: EventTarget | null, sheet: HTMLElement, side: PhysicalSide) {
  const view = sheet.ownerDocument.defaultView as (Window & typeof globalThis) | null;
  if (!view || !(target instanceof view.Element) || !sheet.contains(target)) return undefined;
  const vertical = isVertical(side);
  const end = sheet.parentElement;
  for (let at: Element | null = target; at && at !== end; at = at.parentElement) {
    if (!(at instanceof view.HTMLElement)) continue;
    const hidden = vertical ? at.scrollHeight - at.clientHeight : at.scrollWidth - at.clientWidth;
    if (hidden <= 1) continue;
    const { overflowX, overflowY } = view.getComputedStyle(at);
    const overflow = vertical ? overflowY : overflowX;
    if (overflow === 'auto' || overflow === 'scroll') return at;
  }
  return undefined;
}

/** How far an area is scrolled, seen from the sheet's free edge, where its content starts. */
export function forwardScroll(area: HTMLElement, side: PhysicalSide) {
  const vertical = isVertical(side);
  const maximum = vertical
    ? area.scrollHeight - area.clientHeight
    : area.scrollWidth - area.clientWidth;
  const along = Math.abs(vertical ? area.scrollTop : area.scrollLeft);
  // Text that runs to the left counts its scrolling from the right.
  const distance = !vertical && isRTL(area) ? maximum - along : along;
  return { position: towardEdge(side) > 0 ? distance : maximum - distance, maximum };
}

export function scrollEdges(area: HTMLElement, side: PhysicalSide) {
  const { position, maximum } = forwardScroll(area, side);
  return { atStart: position <= 0.5, atEnd: position >= maximum - 1 };
}

export function scrollContext(
  target: EventTarget | null,
  sheet: HTMLElement,
  side: PhysicalSide,
): ScrollContext | undefined {
  const area = scrollAreaAt(target, sheet, side);
  return area && { area, ...scrollEdges(area, side) };
}

export function scrollForward(area: HTMLElement, side: PhysicalSide, delta: number) {
  const shift = delta * towardEdge(side);
  // `scrollLeft` grows to the right whichever way the text runs.
  if (isVertical(side)) area.scrollTop += shift;
  else area.scrollLeft += shift;
}
