import { useSyncExternalStore } from 'react';

const LATER = 'bv-guide:later:';
const NOT_MINE = 'bv-guide:not-mine:';

type Storage = Pick<globalThis.Storage, 'getItem' | 'setItem'>;
type StorageEvents = Pick<EventTarget, 'addEventListener'>;

/** How the offers to link a character were answered, in any of the app's windows. */
export function characterLinkDismissals(storage: Storage, events: StorageEvents) {
  const answers = new Map<string, string | null>();
  const listeners = new Set<() => void>();
  let revision = 0;

  function changed() {
    revision += 1;
    for (const listener of listeners) listener();
  }

  function stored(key: string) {
    try {
      return storage.getItem(key);
    } catch {
      return null;
    }
  }

  function answer(key: string) {
    if (!answers.has(key)) answers.set(key, stored(key));
    return answers.get(key);
  }

  function store(key: string, value: string) {
    answers.set(key, value);
    try {
      storage.setItem(key, value);
    } catch {
      // Then the answer holds for as long as this page does.
    }
    changed();
  }

  events.addEventListener('storage', (event) => {
    if (!(event instanceof StorageEvent)) return;
    const { key, newValue } = event;
    if (key === null) answers.clear();
    else if (key.startsWith(LATER) || key.startsWith(NOT_MINE)) answers.set(key, newValue);
    else return;
    changed();
  });

  return {
    revision: () => revision,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    deferred: (linkKey: string, playSessionId: string) => answer(LATER + linkKey) === playSessionId,
    rejected: (linkKey: string) => answer(NOT_MINE + linkKey) === '1',
    /** Until the next play session. */
    defer: (linkKey: string, playSessionId: string) => store(LATER + linkKey, playSessionId),
    /** For good. */
    reject: (linkKey: string) => store(NOT_MINE + linkKey, '1'),
  };
}

let dismissals: ReturnType<typeof characterLinkDismissals> | undefined;

/** Not every page may read its storage. */
function pageStorage(): Storage {
  try {
    return localStorage;
  } catch {
    return { getItem: () => null, setItem() {} };
  }
}

export function useCharacterLinkDismissal() {
  dismissals ??= characterLinkDismissals(pageStorage(), window);
  useSyncExternalStore(dismissals.subscribe, dismissals.revision);
  return dismissals;
}
