import { useSyncExternalStore } from 'react';

/** Shared with the overlay's windows: putting an update off in one of them holds in all. */
export const UPDATE_DISMISSED_KEY = 'bv-vantor:update-prompt-dismissed';

export function storedDismissal() {
  try {
    return localStorage.getItem(UPDATE_DISMISSED_KEY);
  } catch {
    return null;
  }
}

export type UpdateDismissalStore = ReturnType<typeof dismissalStore>;

export function dismissalStore() {
  const listeners = new Set<() => void>();
  let version = storedDismissal();

  function set(next: string | null) {
    version = next;
    for (const listener of listeners) listener();
  }

  window.addEventListener('storage', ({ key }) => {
    // Without a key, all of the storage was cleared.
    if (key === UPDATE_DISMISSED_KEY || key === null) set(storedDismissal());
  });

  return {
    current: () => version,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    dismiss(next: string) {
      set(next);
      try {
        localStorage.setItem(UPDATE_DISMISSED_KEY, next);
      } catch {
        // Then it holds until this window reloads.
      }
    },
  };
}

let store: UpdateDismissalStore | undefined;

export function useUpdateDismissal() {
  store ??= dismissalStore();
  return {
    dismissedVersion: useSyncExternalStore(store.subscribe, store.current),
    dismissUpdate: store.dismiss,
  };
}
