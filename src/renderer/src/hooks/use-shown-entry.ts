import { useState } from 'react';

interface Shown {
  id: string;
  chosen: boolean;
}

/**
 * Which entry of a live list has its details on show: the chosen one, else the first. It stays
 * while it is listed, whatever newer entries come before it, so that nothing typed or pressed there
 * ends up with another entry. With `keepChosen`, a chosen one stays even when it leaves the list.
 */
export function useShownEntry(ids: readonly string[], { keepChosen = false } = {}) {
  const [shown, setShown] = useState<Shown | null>(null);
  const stays = shown && (ids.includes(shown.id) || (keepChosen && shown.chosen));
  const next = stays ? shown : ids[0] === undefined ? null : { id: ids[0], chosen: false };
  if (next?.id !== shown?.id) setShown(next);
  return {
    shownId: next?.id ?? null,
    /** Null goes back to the first. */
    choose: (id: string | null) => setShown(id === null ? null : { id, chosen: true }),
  };
}
