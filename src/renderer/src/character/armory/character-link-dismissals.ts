import { useSyncExternalStore } from 'react';
import { externalValue } from '../../ui/hooks/external-value';
import { storedText, storeText, subscribeStorage } from '../../ui/hooks/stored-value';

const LATER = 'bv-guide:later:';
const NOT_MINE = 'bv-guide:not-mine:';

/** How the offers to link a character were answered, in any of the app's windows. */
function characterLinkDismissals() {
  const revision = externalValue(0);
  const changed = () => revision.set(revision.current() + 1);

  function answer(key: string, value: string) {
    storeText(key, value);
    changed();
  }

  subscribeStorage((key) => {
    if (key === null || key.startsWith(LATER) || key.startsWith(NOT_MINE)) changed();
  });

  return {
    revision: revision.current,
    subscribe: revision.subscribe,
    deferred: (linkKey: string, playSessionId: string) =>
      storedText(LATER + linkKey) === playSessionId,
    rejected: (linkKey: string) => storedText(NOT_MINE + linkKey) === '1',
    /** Until the next play session. */
    defer: (linkKey: string, playSessionId: string) => answer(LATER + linkKey, playSessionId),
    /** For good. */
    reject: (linkKey: string) => answer(NOT_MINE + linkKey, '1'),
  };
}

let dismissals: ReturnType<typeof characterLinkDismissals> | undefined;

export function useCharacterLinkDismissal() {
  dismissals ??= characterLinkDismissals();
  useSyncExternalStore(dismissals.subscribe, dismissals.revision);
  return dismissals;
}
