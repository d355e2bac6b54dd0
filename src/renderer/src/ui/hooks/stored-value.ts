import { storedValue as sharedValue } from './stored-record';

interface StoredValue<Value> {
  current(): Value;
  subscribe(listener: () => void): () => void;
  save(value: unknown): void;
}

const stores = new Map<string, StoredValue<unknown>>();

/**
 * The page's one store of a key, as JSON that all windows share. `validate` gives a value for
 * whatever is stored, null included; a key always has the same one.
 */
export function storedValue<Value>(
  key: string,
  validate: (stored: unknown) => Value,
): StoredValue<Value> {
  let store = stores.get(key) as StoredValue<Value> | undefined;
  if (!store) {
    const shared = sharedValue(key, (text) => validate(JSON.parse(text ?? 'null')));
    store = {
      current: shared.current,
      subscribe: shared.subscribe,
      save: (value) => shared.set(validate(value)),
    };
    stores.set(key, store);
  }
  return store;
}

/** Tells of everything that another window stores, whatever its key. */
export function subscribeStorage(listener: () => void): () => void {
  window.addEventListener('storage', listener);
  return () => window.removeEventListener('storage', listener);
}
