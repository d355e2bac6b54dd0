import type { OverlaySettings } from '@/shared/overlay/overlay';
import type { Point, Size } from '../../hud/hud-geometry';

export type AlertPlacement = Pick<OverlaySettings, 'alertPosition' | 'alertOffset'>;

/** How far from its corner the stack lies until the player moves it. */
export const DEFAULT_OFFSET: Readonly<Record<OverlaySettings['alertPosition'], Point>> = {
  'top-left': { x: 24, y: 56 },
  'top-right': { x: 24, y: 56 },
  'bottom-left': { x: 24, y: 80 },
  'bottom-right': { x: 24, y: 80 },
};

export interface StackBox extends Size {
  left: number;
  top: number;
}

/** A stack belongs to the corner that it is nearest to, and keeps its distance from there. */
export function droppedAlertPlacement(
  { left, top, width, height }: StackBox,
  window: Size,
): AlertPlacement & { alertOffset: Point } {
  const atTop = top + height / 2 < window.height / 2;
  const atLeft = left + width / 2 < window.width / 2;
  const distance = (pixels: number) => Math.round(Math.max(pixels, 0));
  return {
    alertPosition: `${atTop ? 'top' : 'bottom'}-${atLeft ? 'left' : 'right'}`,
    alertOffset: {
      x: distance(atLeft ? left : window.width - left - width),
      y: distance(atTop ? top : window.height - top - height),
    },
  };
}

export function samePlacement(one: AlertPlacement, other: AlertPlacement): boolean {
  return (
    one.alertPosition === other.alertPosition &&
    one.alertOffset?.x === other.alertOffset?.x &&
    one.alertOffset?.y === other.alertOffset?.y
  );
}
