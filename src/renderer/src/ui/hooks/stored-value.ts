import { named, type Reader } from '@/shared/readers';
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

/** What a reader makes of the text under a key; null is what it gets when there is none. */
export function readStored<Value>(key: string, read: Reader<Value>): Value {
  // Whose it is may stand behind that, and is nothing for the log.
  const [name] = /^(?:bv-\w+:)?[^:]*/.exec(key)!;
  return named(name, read)(storedText(key));
}

/** How a value is stored: a text as it stands, null not at all. */
const textOf = (value: unknown) =>
  value === null || typeof value === 'string' ? value : JSON.stringify(value);

/** A value in the storage that all windows share; a change in one of them reaches the others. */
export function storedValue<Value>(
  key: string,
  /** Gives a value also for a text that can't be used. */
  read: Reader<Value>,
) {
  const latest = () => readStored(key, read);

  let held: ExternalValue<Value> | undefined;
  /** Read when it is first asked for: a page knows of many values that it never shows. */
  function opened() {
    if (held) return held;
    const value = externalValue(latest());
    subscribeStorage((changed) => (changed === key || changed === null) && value.set(latest()));
    held = value;
    return value;
  }

  function store(next: Value) {
    opened().set(next);
    storeText(key, textOf(next));
  }

  return {
    current: () => opened().current(),
    subscribe: (listener: () => void) => opened().subscribe(listener),
    set: store,
    /** Begins with what another window may have stored just now. */
    update: (change: (latest: Value) => Value) => store(change(latest())),
  };
}

export function storedRecord<Value extends object>(key: string, read: Reader<Value>) {
  const { current, subscribe, update } = storedValue(key, read);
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
