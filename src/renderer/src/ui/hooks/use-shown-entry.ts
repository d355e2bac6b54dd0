import { useState } from 'react';

interface Shown {
  id: string;
  chosen: boolean;
  list?: string;
}

interface ShownEntryOptions {
  /** Keeps a chosen entry also when it leaves the list. */
  keepChosen?: boolean;
  /** Which list it is: another one begins with its own first entry, unless one was chosen. */
  list?: string;
}

/**
 * Which entry of a live list has its details on show: the chosen one, else the first. It stays
 * while it is listed, whatever newer entries come before it, so that nothing typed or pressed there
 * ends up with another entry.
 */
export function useShownEntry(
  ids: readonly string[],
  { keepChosen = false, list }: ShownEntryOptions = {},
) {
  const [shown, setShown] = useState<Shown | null>(null);
  const listed = shown && ids.includes(shown.id) && (shown.chosen || shown.list === list);
  const stays = listed || (keepChosen && shown?.chosen);
  const next = stays ? shown : ids[0] === undefined ? null : { id: ids[0], chosen: false, list };
  if (next !== shown) setShown(next);
  return {
    shownId: next?.id ?? null,
    /** Null goes back to the first. */
    choose: (id: string | null) => setShown(id === null ? null : { id, chosen: true }),
    /** Goes back to the first if this one is still on show. */
    leave: (id: string) => setShown((current) => (current?.id === id ? null : current)),
  };
}
