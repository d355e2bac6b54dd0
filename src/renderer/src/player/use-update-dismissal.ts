import { useSyncExternalStore } from 'react';
import { externalValue } from '../ui/hooks/external-value';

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
  const { current, subscribe, set } = externalValue(storedDismissal());
  window.addEventListener('storage', ({ key }) => {
    // Without a key, all of the storage was cleared.
    if (key === UPDATE_DISMISSED_KEY || key === null) set(storedDismissal());
  });

  return {
    current,
    subscribe,
    dismiss(version: string) {
      set(version);
      try {
        localStorage.setItem(UPDATE_DISMISSED_KEY, version);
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
