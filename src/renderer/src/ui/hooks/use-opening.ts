import { useState } from 'react';

/**
 * Holds what a dialog is open for. `close` is about that one opening: work that outlasts its dialog
 * can't close the next one.
 */
export function useOpening<What>() {
  const [opening, setOpening] = useState<{ what: What } | null>(null);
  return {
    opened: opening?.what ?? null,
    open: (what: What) => setOpening({ what }),
    close: () => setOpening((current) => (current === opening ? null : current)),
  };
}
