import { type ExternalValue, externalValue } from './external-value';

/** What this window could not store: it holds here until another window stores something else. */
const unwritten = new Map<string, string | null>();

/** Tells of each key that another window stores; null when it has cleared all of them. */
export function subscribeStorage(listener: (key: string | null) => void): () => void {
  const hear = ({ key }: StorageEvent) => listener(key);
  globalThis.addEventListener?.('storage', hear);
  return () => globalThis.removeEventListener?.('storage', hear);
}

subscribeStorage((key) => (key === null ? unwritten.clear() : unwritten.delete(key)));

/** The text that all windows share under a key. It never fails: a page may lack a storage. */
export function storedText(key: string): string | null {
  const held = unwritten.get(key);
  if (held !== undefined) return held;
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Null removes the key. */
export function storeText(key: string, text: string | null): void {
  try {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
    unwritten.delete(key);
  } catch {
    unwritten.set(key, text);
  }
}

/** What was stored as JSON; null also for what isn't. */
export function storedJson(key: string): unknown {
  try {
    return JSON.parse(storedText(key) ?? 'null');
  } catch {
    return null;
  }
}

/** A value in the storage that all windows share; a change in one of them reaches the others. */
export function storedValue<Value>(
  key: string,
  /** Gives a value also for text that can't be used, or throws. */
  parse: (serialized: string | null) => Value,
  serialize: (value: Value) => string | null = JSON.stringify,
) {
  function read() {
    try {
      return parse(storedText(key));
    } catch {
      return parse(null);
    }
  }

  let held: ExternalValue<Value> | undefined;
  /** Read when it is first asked for: a page knows of many values that it never shows. */
  function opened() {
    if (held) return held;
    const value = externalValue(read());
    subscribeStorage((changed) => (changed === key || changed === null) && value.set(read()));
    held = value;
    return value;
  }

  function store(next: Value) {
    opened().set(next);
    storeText(key, serialize(next));
  }

  return {
    current: () => opened().current(),
    subscribe: (listener: () => void) => opened().subscribe(listener),
    set: store,
    /** Begins with what another window may have stored just now. */
    update: (change: (latest: Value) => Value) => store(change(read())),
  };
}

export function storedRecord<Value extends object>(
  key: string,
  /** Gives a new record each time, also for text that can't be used. */
  parse: (serialized: string | null) => Value,
) {
  const { current, subscribe, update } = storedValue(key, parse);
  return {
    current,
    subscribe,
    /** Windows change different fields of one record: what another has just written stays. */
    change: (fields: Partial<Value>) => update((latest) => ({ ...latest, ...fields })),
  };
}

/** One store for each key, made when it is first asked for. */
export function storePerKey<Store>(make: (key: string) => Store): (key: string) => Store {
  const stores = new Map<string, Store>();
  return (key) => {
    const store = stores.get(key) ?? make(key);
    stores.set(key, store);
    return store;
  };
}
