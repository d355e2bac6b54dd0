export interface ExternalValue<Value> {
  current(): Value;
  /** A record changed in place is still the same value: always set a new one. */
  set(next: Value): void;
  subscribe(listener: () => void): () => void;
}

/** A value that lives outside the components and tells them when it changes. */
export function externalValue<Value>(initial: Value): ExternalValue<Value> {
  const listeners = new Set<() => void>();
  let value = initial;
  return {
    current: () => value,
    set(next) {
      if (Object.is(next, value)) return;
      value = next;
      for (const listener of listeners) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      let subscribed = true;
      return () => {
        // Called again, it must not end a later subscription of the same listener.
        if (subscribed) listeners.delete(listener);
        subscribed = false;
      };
    },
  };
}
