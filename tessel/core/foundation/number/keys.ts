/*
 * Translates key presses into moves and moves into numbers. `stepFromKey` yields either the name
 * of a bound or a direction with a size, and `keyTarget` turns that into a value, so a caller can
 * look at the move before applying it.
 */
import { isComposing } from '../kernel/events';
import { type Move, type StepRange, stepOnGrid } from './steps';

interface NumberKeyOptions {
  orientation?: 'horizontal' | 'vertical';
  dir?: 'ltr' | 'rtl';
  /** The arrows that count. */
  arrows?: 'all' | 'horizontal' | 'vertical';
}

type KeyMove = 'min' | 'max' | Move;

type NumberKey = Pick<KeyboardEvent, 'key'> &
  Partial<Pick<KeyboardEvent, 'shiftKey' | 'altKey' | 'isComposing' | 'keyCode'>>;

function arrowDirection(key: string, { orientation, dir, arrows = 'all' }: NumberKeyOptions) {
  const vertical = key === 'ArrowUp' || key === 'ArrowDown';
  // With `horizontal`, up and down drop out; with `vertical`, left and right do.
  if (arrows !== 'all' && vertical !== (arrows === 'vertical')) return undefined;
  if (key === 'ArrowUp') return 1;
  if (key === 'ArrowDown') return -1;
  // Right-to-left text swaps left and right except in a vertical control.
  const reversed = dir === 'rtl' && orientation !== 'vertical';
  if (key === 'ArrowRight') return reversed ? -1 : 1;
  if (key === 'ArrowLeft') return reversed ? 1 : -1;
  return undefined;
}

/** What a key does to a number; nothing when it isn't one of those that change numbers. */
export function stepFromKey(event: NumberKey, options: NumberKeyOptions = {}): KeyMove | undefined {
  if (isComposing(event as KeyboardEvent)) return undefined;
  const { key, shiftKey, altKey } = event;
  if (key === 'Home') return 'min';
  if (key === 'End') return 'max';
  if (key === 'PageUp') return { direction: 1, size: 'large' };
  if (key === 'PageDown') return { direction: -1, size: 'large' };
  const direction = arrowDirection(key, options);
  if (!direction) return undefined;
  // Shift wins when Alt is held too.
  return { direction, size: shiftKey ? 'large' : altKey ? 'small' : 'step' };
}

/** Where a move leads from a value. */
export function keyTarget(
  move: KeyMove,
  value: number,
  range: StepRange,
  bounds: { min: number; max: number } = range,
): number {
  // Home and End go to `bounds`, which may differ from the `range` that steps are computed on.
  return typeof move === 'string' ? bounds[move] : stepOnGrid(value, move, range);
}
