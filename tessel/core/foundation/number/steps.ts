export interface StepRange {
  min: number;
  max: number;
  step: number;
  largeStep?: number | undefined;
  smallStep?: number | undefined;
}

export interface Move {
  direction: 1 | -1;
  size: 'small' | 'step' | 'large';
}

export function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max);
}

export function decimalsOf(value: number): number {
  if (!Number.isFinite(value) || Number.isInteger(value)) return 0;
  const [mantissa = '', exponent = '0'] = String(value).toLowerCase().split('e');
  const digits = mantissa.split('.')[1]?.length ?? 0;
  return Math.max(0, digits - Number(exponent));
}

/** Adding 0 turns the -0 that noise just below 0 rounds to into a plain 0. */
export function roundTo(value: number, decimals: number): number {
  return Number(value.toFixed(Math.min(decimals, 100))) + 0;
}

/** 15 digits drop the noise that would put 0.35 / 0.1 below 3.5. */
export function stepCount(distance: number, step: number): number {
  return Number((distance / step).toPrecision(15));
}

export function stepBase(range: StepRange): number {
  return Number.isFinite(range.min) ? range.min : 0;
}

export function precisionOf(range: StepRange): number {
  return Math.max(decimalsOf(range.step), decimalsOf(stepBase(range)));
}

/** How many steps a value lies from the grid's start. The subtraction makes noise of its own. */
function countOf(value: number, range: StepRange): number {
  const base = stepBase(range);
  const decimals = Math.max(decimalsOf(value), decimalsOf(base));
  return stepCount(roundTo(value - base, decimals), range.step);
}

function gridValue(count: number, range: StepRange): number {
  return roundTo(count * range.step + stepBase(range), precisionOf(range));
}

export function maxOnGrid(range: StepRange): number {
  if (!Number.isFinite(range.max) || !(range.step > 0)) return range.max;
  return gridValue(Math.floor(countOf(range.max, range)), range);
}

export function onGrid(value: number, range: StepRange): number {
  if (!(range.step > 0)) return value;
  return gridValue(Math.round(countOf(value, range)), range);
}

export function snapToStep(value: number, range: StepRange): number {
  if (!(range.step > 0)) return clamp(value, range.min, range.max);
  return roundTo(clamp(onGrid(value, range), range.min, maxOnGrid(range)), precisionOf(range));
}

/** The first step from a value off the grid lands on the nearest grid point in its direction. */
export function stepValue(value: number, steps: number, range: StepRange): number {
  if (!(range.step > 0)) return clamp(value + steps, range.min, range.max);
  const count = countOf(value, range);
  const behind = steps > 0 ? Math.floor(count) : Math.ceil(count);
  const moved = (behind + steps) * range.step + stepBase(range);
  return roundTo(clamp(moved, range.min, maxOnGrid(range)), precisionOf(range));
}

export function stepOnGrid(value: number, move: Move, range: StepRange): number {
  if (move.size === 'large') {
    const distance = move.direction * (range.largeStep ?? range.step * 10);
    return snapToStep(clamp(value + distance, range.min, range.max), range);
  }
  const small = move.size === 'small' ? range.smallStep : undefined;
  return stepValue(value, move.direction, small == null ? range : { ...range, step: small });
}
