import { type UIEvent, useCallback, useState } from 'react';

/**
 * Scrolls to where a page was left. Rows out of sight aren't drawn, and are only guessed to be as
 * high as they are: for two frames all of them count, and from then on the browser knows.
 */
function scrollBack(region: HTMLElement, offset: number) {
  region.dataset.returning = '';
  region.scrollTop = offset;
  requestAnimationFrame(() => requestAnimationFrame(() => delete region.dataset.returning));
}

/** Remembers how far each page was scrolled, for as long as the component lives that asks. */
export function usePageScroll(pageKey: string) {
  const [offsets] = useState(() => new Map<string, number>());

  /** The scroll region's ref. */
  const restore = useCallback(
    (region: HTMLElement | null) => {
      const offset = offsets.get(pageKey);
      if (region && offset) scrollBack(region, offset);
    },
    [offsets, pageKey],
  );
  const remember = useCallback(
    (event: UIEvent<HTMLElement>) => void offsets.set(pageKey, event.currentTarget.scrollTop),
    [offsets, pageKey],
  );
  return { pageKey, restore, remember };
}
