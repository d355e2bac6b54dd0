import { externalValue } from './external-value';

/** A value in the storage that all windows share; a change in one of them reaches the others. */
export function storedValue<Value>(
  key: string,
  /** Gives a value also for text that can't be used, or throws. */
  parse: (serialized: string | null) => Value,
  serialize: (value: Value) => string = JSON.stringify,
) {
  function read() {
    try {
      return parse(localStorage.getItem(key));
    } catch {
      return parse(null);
    }
  }

  const { current, set, subscribe } = externalValue(read());
  window.addEventListener('storage', (event) => {
    if (event.key === key) set(read());
  });

  return {
    current,
    subscribe,
    /** What is stored at this moment, perhaps by another window just now. */
    read,
    set(next: Value) {
      set(next);
      try {
        localStorage.setItem(key, serialize(next));
      } catch {
        // Then it holds in this window, for as long as it lives.
      }
    },
  };
}

export function storedRecord<Value extends object>(
  key: string,
  /** Gives a new record each time, also for text that can't be used. */
  parse: (serialized: string | null) => Value,
) {
  const { current, subscribe, set, read } = storedValue(key, parse);
  return {
    current,
    subscribe,
    /** Windows change different fields of one record: what another has just written stays. */
    change: (fields: Partial<Value>) => set({ ...read(), ...fields }),
  };
}
