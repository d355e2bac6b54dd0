/**
 * Names the sides of a box and turns `start` and `end` into left or right: with `rtl` true,
 * `start` becomes right. Physical sides pass unchanged.
 */
export type PhysicalSide = 'top' | 'bottom' | 'left' | 'right';

/** `start` and `end` follow the direction of the text. */
export type Side = PhysicalSide | 'start' | 'end';

export const opposite: Record<PhysicalSide, PhysicalSide> = {
  top: 'bottom',
  bottom: 'top',
  left: 'right',
  right: 'left',
};

export function physicalSide(side: Side, rtl = false): PhysicalSide {
  if (side === 'start') return rtl ? 'right' : 'left';
  if (side === 'end') return rtl ? 'left' : 'right';
  return side;
}
