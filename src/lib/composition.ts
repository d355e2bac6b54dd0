import { type Ref, type RefCallback, useCallback } from 'react';

function hand<El>(ref: Ref<El> | undefined, el: El | null) {
  if (typeof ref === 'function') return ref(el);
  if (ref) ref.current = el;
  return undefined;
}

/** One ref for several. It stays the same for as long as they do. */
export function useComposedRefs<El>(...refs: (Ref<El> | undefined)[]): RefCallback<El> {
  return useCallback((el) => {
    const cleanups = refs.map((ref) => hand(ref, el));
    return () => {
      refs.forEach((ref, at) => {
        const cleanup = cleanups[at];
        if (cleanup) cleanup();
        else hand(ref, null);
      });
    };
    // biome-ignore lint/correctness/useExhaustiveDependencies: it depends on each of the refs
  }, refs);
}
