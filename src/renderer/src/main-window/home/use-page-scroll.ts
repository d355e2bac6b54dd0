import { type UIEvent, useCallback, useState } from 'react';

/** A page that has become shorter never gets there. */
const MOST_FRAMES = 60;
const BY_HAND = ['wheel', 'pointerdown', 'keydown'];

/**
 * Scrolls to where a page was left. Rows get their height only when they come into sight, so that
 * takes a few frames. Gives what ends it.
 */
function scrollBack(region: HTMLElement, offset: number) {
  const ending = new AbortController();
  let frames = 0;
  function step() {
    if (ending.signal.aborted) return;
    region.scrollTop = offset;
    frames += 1;
    if (region.scrollTop < offset - 1 && frames < MOST_FRAMES) requestAnimationFrame(step);
  }
  for (const name of BY_HAND) {
    region.addEventListener(name, () => ending.abort(), { signal: ending.signal, passive: true });
  }
  step();
  return () => ending.abort();
}

/** Remembers how far each page was scrolled, for as long as the component lives that asks. */
export function usePageScroll(pageKey: string) {
  const [offsets] = useState(() => new Map<string, number>());

  /** The scroll region's ref. */
  const restore = useCallback(
    (region: HTMLElement | null) =>
      region ? scrollBack(region, offsets.get(pageKey) ?? 0) : undefined,
    [offsets, pageKey],
  );
  const remember = useCallback(
    (event: UIEvent<HTMLElement>) => void offsets.set(pageKey, event.currentTarget.scrollTop),
    [offsets, pageKey],
  );
  return { pageKey, restore, remember };
}
