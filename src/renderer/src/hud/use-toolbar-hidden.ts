import { maybe, oneOf } from '@/shared/readers';
import { storedValue } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

/** Nothing is stored while it shows. */
const store = storedValue('bv-overlay:toolbar-hidden', maybe(oneOf('true')));

export function useToolbarHidden(): boolean {
  return useStore(store) === 'true';
}

export { useToolbarHidden as useWidgetHidden };

export function setToolbarHidden(hidden: boolean) {
  store.set(hidden ? 'true' : null);
}

/** Tells every change until it is stopped. */
export function followToolbarHidden(listener: (hidden: boolean) => void): () => void {
  return store.subscribe(() => listener(store.current() === 'true'));
}
