import { storedValue } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

const store = storedValue(
  'bv-overlay:toolbar-hidden',
  (stored) => stored === 'true',
  (hidden) => (hidden ? 'true' : null),
);

export function useToolbarHidden(): boolean {
  return useStore(store);
}

export function setToolbarHidden(hidden: boolean) {
  store.set(hidden);
}

/** Tells every change until it is stopped. */
export function followToolbarHidden(listener: (hidden: boolean) => void): () => void {
  return store.subscribe(() => listener(store.current()));
}
