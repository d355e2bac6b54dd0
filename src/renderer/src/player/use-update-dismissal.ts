import { useSyncExternalStore } from 'react';
import { storedValue } from '../ui/hooks/stored-value';

/** Shared with the overlay's windows: putting an update off in one of them holds in all. */
export const UPDATE_DISMISSED_KEY = 'bv-vantor:update-prompt-dismissed';

function dismissalStore() {
  return storedValue<string | null>(
    UPDATE_DISMISSED_KEY,
    (version) => version,
    (version) => version,
  );
}

let store: ReturnType<typeof dismissalStore> | undefined;

export function useUpdateDismissal() {
  store ??= dismissalStore();
  return {
    dismissedVersion: useSyncExternalStore(store.subscribe, store.current),
    dismissUpdate: (version: string) => store?.set(version),
  };
}
