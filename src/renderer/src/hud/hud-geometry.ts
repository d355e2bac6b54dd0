import type { CSSProperties } from 'react';
import type { DisplayRect, OverlayViewport } from '@/shared/overlay/overlay';
import { displayOf, viewportDisplays } from '@/shared/overlay/overlay-displays';
import { json, maybe, number, type Read, record, where } from '@/shared/readers';
import { readStored, storeText } from '../ui/hooks/stored-value';

export const savedPoint = record({ x: number, y: number });
export type Point = Read<typeof savedPoint>;
export const validPoint = maybe(savedPoint);

/** The width or the height of something that can be seen. */
export const extent = where(number, (pixels) => pixels > 0);
export const savedSize = record({ width: extent, height: extent });
export type Size = Read<typeof savedSize>;

/** Remembers where a window was put, perhaps for each display of its own. */
export interface PositionMemory {
  saved(display: Size): Point | null;
  save(point: Point, display: Size): void;
}

/** Displays of one size share what is remembered for them. */
export function displayKey({ width, height }: Size): string {
  return `${Math.round(width)}x${Math.round(height)}`;
}

/** One point for all displays. */
export function storedPosition(storageKey: string): PositionMemory {
  return {
    saved: () => readStored(storageKey, json(validPoint)),
    save: (point) => storeText(storageKey, JSON.stringify(point)),
  };
}

/** The edges of its display that a window touches. */
export interface FlushEdges {
  top: boolean;
  left: boolean;
  right: boolean;
  bottom: boolean;
}

export const NO_EDGES: FlushEdges = { top: false, left: false, right: false, bottom: false };

export function displayEdges(
  rect: DisplayRect | null,
  viewport: OverlayViewport | null,
): FlushEdges {
  if (!rect || !viewport) return NO_EDGES;
  const display = displayOf(rect, viewportDisplays(viewport));
  if (!display) return NO_EDGES;
  const { x, y, width, height } = rect;
  return {
    top: y <= display.y,
    left: x <= display.x,
    right: x + width >= display.x + display.width,
    bottom: y + height >= display.y + display.height,
  };
}

/** From a window's lower edge to that of its display. */
export function roomBelow(rect: DisplayRect | null, viewport: OverlayViewport): number {
  const display = rect && displayOf(rect, viewportDisplays(viewport));
  if (!display) return Number.POSITIVE_INFINITY;
  return display.y + display.height - (rect.y + rect.height);
}

export const HUD_RADIUS = 'var(--radius-lg)';

/** Against an edge of the display, a window needs neither border nor rounded corners. */
export function flushOutline({ top, left, right, bottom }: FlushEdges): CSSProperties {
  const corner = (...flush: boolean[]) => (flush.includes(true) ? 0 : HUD_RADIUS);
  const border = (flush: boolean) => (flush ? 0 : 1);
  return {
    borderTopLeftRadius: corner(top, left),
    borderTopRightRadius: corner(top, right),
    borderBottomLeftRadius: corner(bottom, left),
    borderBottomRightRadius: corner(bottom, right),
    borderTopWidth: border(top),
    borderLeftWidth: border(left),
    borderRightWidth: border(right),
    borderBottomWidth: border(bottom),
  };
}
