import { useCallback, useLayoutEffect, useSyncExternalStore } from 'react';

interface Entry {
  value?: unknown;
  listeners: Set<() => void>;
}

/** What components publish under a controller, for others in the page that were given the same. */
const entries = new WeakMap<object, Entry>();

function entryOf(controller: object): Entry {
  const entry = entries.get(controller) ?? { listeners: new Set() };
  entries.set(controller, entry);
  return entry;
}

function publish(entry: Entry, value: unknown) {
  entry.value = value;
  for (const listener of [...entry.listeners]) listener();
}

/** Publishes a value under a controller while the component is in the page. */
export function useControllerEntry(controller: object | null | undefined, value: unknown) {
  useLayoutEffect(() => {
    if (!controller) return;
    const entry = entryOf(controller);
    publish(entry, value);
    return () => {
      // Another component may have published since.
      if (entry.value === value) publish(entry, undefined);
    };
  }, [controller, value]);
}

/** What is published under a controller, else the nearest value. */
export function useControllerTarget<Value>(
  controller: object | null | undefined,
  nearest: Value,
): Value {
  const subscribe = useCallback(
    (listener: () => void) => {
      const listeners = controller ? entryOf(controller).listeners : undefined;
      listeners?.add(listener);
      return () => void listeners?.delete(listener);
    },
    [controller],
  );
  const snapshot = () => (controller ? entries.get(controller)?.value : undefined);
  const published = useSyncExternalStore(subscribe, snapshot, () => undefined);
  return (published as Value | undefined) ?? nearest;
}
