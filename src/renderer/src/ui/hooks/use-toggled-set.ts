import { useState } from 'react';

/** Any of several entries, each of which is taken in or out by itself. */
export function useToggledSet(first: readonly string[] = []) {
  const [held, hold] = useState<ReadonlySet<string>>(() => new Set(first));
  function toggle(key: string) {
    const next = new Set(held);
    if (!next.delete(key)) next.add(key);
    hold(next);
  }
  return [held, toggle] as const;
}
