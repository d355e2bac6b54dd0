import { type UIEvent, useCallback, useState } from 'react';

/** Remembers how far each page was scrolled, for as long as the component lives that asks. */
export function usePageScroll(pageKey: string) {
  const [offsets] = useState(() => new Map<string, number>());

  /** The scroll region's ref. */
  const restore = useCallback(
    (region: HTMLElement | null) => {
      if (region) region.scrollTop = offsets.get(pageKey) ?? 0;
    },
    [offsets, pageKey],
  );
  const remember = useCallback(
    (event: UIEvent<HTMLElement>) => void offsets.set(pageKey, event.currentTarget.scrollTop),
    [offsets, pageKey],
  );
  return { pageKey, restore, remember };
}
