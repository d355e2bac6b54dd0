export type Step = 1 | -1 | 'first' | 'last';

export type Orientation = 'horizontal' | 'vertical';

interface RovingItem {
  key: string;
  disabled: boolean;
  focusable: boolean;
  preferred: boolean;
}

/** The step that an arrow key means where both directions lead along the list. */
export function radioStep(key: string, rtl: boolean): 1 | -1 | undefined {
  if (key === 'ArrowDown' || key === (rtl ? 'ArrowLeft' : 'ArrowRight')) return 1;
  if (key === 'ArrowUp' || key === (rtl ? 'ArrowRight' : 'ArrowLeft')) return -1;
  return undefined;
}

export function stepFor(
  key: string,
  orientation: Orientation | 'both',
  rtl: boolean,
): Step | undefined {
  if (key === 'Home') return 'first';
  if (key === 'End') return 'last';
  const vertical = key === 'ArrowDown' || key === 'ArrowUp';
  if (orientation !== 'both' && vertical !== (orientation === 'vertical')) return undefined;
  return radioStep(key, rtl);
}

/** The key of the one item that Tab reaches, or null. */
export function rovingStop(items: readonly RovingItem[], remembered: string | null = null) {
  const focusable = items.filter((item) => item.focusable);
  const enabled = focusable.filter((item) => !item.disabled);
  const stop =
    focusable.find((item) => remembered !== null && item.key === remembered) ??
    enabled.find((item) => item.preferred) ??
    enabled[0] ??
    focusable[0];
  return stop?.key ?? null;
}

export function moveIndex(
  index: number,
  step: number | 'first' | 'last',
  count: number,
  loop: boolean,
) {
  if (step === 'first') return 0;
  if (step === 'last') return count - 1;
  const next = index + step;
  if (loop) return ((next % count) + count) % count;
  return Math.max(0, Math.min(count - 1, next));
}

/** The scroll offset that brings an item into view, its start first when it doesn't fit. */
export function scrollToShow(
  scroll: number,
  viewport: number,
  start: number,
  size: number,
  before = 0,
  after = 0,
) {
  if (start - before < scroll) return Math.max(0, start - before);
  const end = start + size + after;
  if (end <= scroll + viewport) return scroll;
  return Math.max(0, Math.min(end - viewport, start - before));
}

export function orientationOf(value: unknown, fallback: Orientation): Orientation {
  return value === 'horizontal' || value === 'vertical' ? value : fallback;
}
