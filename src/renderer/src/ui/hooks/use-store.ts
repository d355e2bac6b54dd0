import { useSyncExternalStore } from 'react';
import type { ExternalValue } from './external-value';

type Store<Value> = Pick<ExternalValue<Value>, 'subscribe' | 'current'>;

/** Subscribes to nothing, for a component that has nothing to follow at the moment. */
export const never = () => () => {};

/** The value that a store has now. */
export function useStore<Value>({ subscribe, current }: Store<Value>): Value {
  return useSyncExternalStore(subscribe, current);
}

/** What is read off a store's value: the component is only drawn again for another reading. */
export function useStorePart<Value, Part>(
  { subscribe, current }: Store<Value>,
  read: (value: Value) => Part,
): Part {
  return useSyncExternalStore(subscribe, () => read(current()));
}
