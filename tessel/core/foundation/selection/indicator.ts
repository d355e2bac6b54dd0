import type { Cleanup } from '../kernel/types';
import { type LayoutBox, layoutBox } from '../platform/layout';

export type Direction = 'none' | 'left' | 'right' | 'up' | 'down';

interface IndicatorOptions {
  list(): HTMLElement | null | undefined;
  /** The element that the indicator marks. */
  active(): HTMLElement | null | undefined;
  itemSelector: string;
  /** Hands over what to call when the selection or the items change. */
  subscribe(remeasure: () => void): Cleanup;
  write(box: LayoutBox | undefined): void;
}

/** Keeps the box of a list's active item written, whatever moves or resizes it. */
export function bindIndicator(options: IndicatorOptions): Cleanup {
  const { list, active, itemSelector, subscribe, write } = options;
  let observed = new Set<Element>();
  let stopped = false;

  function update() {
    const [container, item] = [list(), active()];
    write(container && item ? layoutBox(item, container) : undefined);
  }

  const sizes = typeof ResizeObserver === 'undefined' ? undefined : new ResizeObserver(update);

  function remeasure() {
    const container = list();
    const targets = new Set<Element>(
      container ? [container, ...container.querySelectorAll(itemSelector)] : [],
    );
    for (const el of observed) if (!targets.has(el)) sizes?.unobserve(el);
    for (const el of targets) if (!observed.has(el)) sizes?.observe(el);
    observed = targets;
    update();
  }

  const unsubscribe = subscribe(remeasure);
  const page = list()?.ownerDocument.documentElement;
  const directions =
    typeof MutationObserver === 'undefined' || !page ? undefined : new MutationObserver(update);
  if (page) directions?.observe(page, { subtree: true, attributeFilter: ['dir'] });
  // The items of the same render are there by then.
  queueMicrotask(() => {
    if (!stopped) remeasure();
  });
  return () => {
    stopped = true;
    unsubscribe();
    sizes?.disconnect();
    directions?.disconnect();
  };
}

/** Where a selection moved on screen. */
export function directionBetween(
  from: DOMRect | undefined,
  to: DOMRect | undefined,
  orientation: string,
): Direction {
  if (!from || !to) return 'none';
  if (orientation === 'vertical') {
    if (from.top === to.top) return 'none';
    return to.top > from.top ? 'down' : 'up';
  }
  if (from.left === to.left) return 'none';
  return to.left > from.left ? 'right' : 'left';
}
