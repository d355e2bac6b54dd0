import { externalValue } from './external-value';

/** A record in the storage that all windows share; a change in one of them reaches the others. */
export function storedRecord<Value extends object>(
  key: string,
  /** Gives a new record each time, also for text that can't be used. */
  parse: (serialized: string | null) => Value,
) {
  function read() {
    try {
      return parse(localStorage.getItem(key));
    } catch {
      return parse(null);
    }
  }

  const record = externalValue(read());
  window.addEventListener('storage', (event) => {
    if (event.key === key) record.set(read());
  });

  return {
    current: record.current,
    subscribe: record.subscribe,
    change(fields: Partial<Value>) {
      const next = { ...record.current(), ...fields };
      record.set(next);
      try {
        localStorage.setItem(key, JSON.stringify(next));
      } catch {
        // Then it holds in this window, for as long as it lives.
      }
    },
  };
}
