import { displayOptions, formatNumber, type NumberFormat } from '../../foundation/number/format';
import {
  clamp,
  decimalsOf,
  maxOnGrid,
  precisionOf,
  roundTo,
  type StepRange,
  snapToStep,
} from '../../foundation/number/steps';
import { localeOf } from '../../foundation/text/locale';

/** One number, or a list with one number for each thumb. */
export type SliderValue = number | number[];

export interface SliderRange extends StepRange {
  /** How far neighbouring thumbs stay apart. */
  minStepsBetweenThumbs: number;
}

export function thumbsOf(value: SliderValue): number[] {
  return Array.isArray(value) ? value : [value];
}

/** Puts values into the range and in order, but not on the grid. */
export function normalized(
  value: SliderValue,
  { min, max }: Pick<StepRange, 'min' | 'max'>,
): SliderValue {
  if (!Array.isArray(value)) return clamp(value, min, max);
  return value.map((each) => clamp(each, min, max)).sort((a, b) => a - b);
}

function gapOf({ minStepsBetweenThumbs, step }: SliderRange) {
  return minStepsBetweenThumbs * step;
}

/** A sum without the noise of its last digits. */
function plus(value: number, distance: number, range: SliderRange) {
  return roundTo(value + distance, Math.max(precisionOf(range), decimalsOf(value)));
}

/** How far a thumb can go between its neighbours. */
export function thumbBounds(values: readonly number[], index: number, range: SliderRange) {
  const top = maxOnGrid(range);
  const gap = gapOf(range);
  const [before, after] = [values[index - 1], values[index + 1]];
  const lowest = before === undefined ? range.min : plus(before, gap, range);
  const min = clamp(lowest, range.min, top);
  const highest = after === undefined ? top : plus(after, -gap, range);
  return { min, max: clamp(highest, min, top) };
}

/** Where a thumb ends up that is sent to a target. */
export function thumbTarget(
  values: readonly number[],
  index: number,
  target: number,
  range: SliderRange,
) {
  const { min, max } = thumbBounds(values, index, range);
  return clamp(snapToStep(target, range), min, max);
}

/**
 * Sends all thumbs to new values at once: each keeps its distance from where its neighbours go, not
 * from where they were. Thumbs without a new value stay.
 */
export function arranged(
  current: readonly number[],
  requested: readonly number[],
  range: SliderRange,
): number[] {
  const gap = gapOf(range);
  const count = Math.min(requested.length, current.length);
  const next = requested.slice(0, count).map((value) => snapToStep(value, range));
  for (let at = 1; at < count; at += 1) {
    next[at] = Math.max(next[at]!, plus(next[at - 1]!, gap, range));
  }
  const wall = current[count];
  let highest = wall === undefined ? maxOnGrid(range) : plus(wall, -gap, range);
  for (let at = count - 1; at >= 0; at -= 1) {
    next[at] = Math.max(range.min, Math.min(next[at]!, highest));
    highest = plus(next[at]!, -gap, range);
  }
  return [...next, ...current.slice(count)];
}

export function percentOf(value: number, { min, max }: Pick<StepRange, 'min' | 'max'>): number {
  if (!(max > min)) return 0;
  return roundTo(((clamp(value, min, max) - min) / (max - min)) * 100, 4);
}

interface Formatting {
  format: NumberFormat | undefined;
  step: number;
  locale: string | undefined;
  pageLocale: string | null;
}

export function formatted(value: number, state: Formatting): string {
  const { format, step } = state;
  const shown = typeof format === 'function' ? format : displayOptions(format, step);
  return formatNumber(value, localeOf(state), shown);
}
