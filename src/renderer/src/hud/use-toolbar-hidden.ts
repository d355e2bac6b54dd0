import { useSyncExternalStore } from 'react';
import { storedValue } from '../ui/hooks/stored-value';

function hiddenStore() {
  return storedValue(
    'bv-overlay:toolbar-hidden',
    (stored) => stored === 'true',
    (hidden) => (hidden ? 'true' : null),
  );
}

let store: ReturnType<typeof hiddenStore> | undefined;

function toolbarHidden() {
  store ??= hiddenStore();
  return store;
}

export function useToolbarHidden(): boolean {
  const { subscribe, current } = toolbarHidden();
  return useSyncExternalStore(subscribe, current);
}

export function setToolbarHidden(hidden: boolean) {
  toolbarHidden().set(hidden);
}

/** Tells every change until it is stopped. */
export function followToolbarHidden(listener: (hidden: boolean) => void): () => void {
  const { subscribe, current } = toolbarHidden();
  return subscribe(() => listener(current()));
}
