import { storedValue, storePerKey } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

export function dismissalKey(accountId: string): string {
  return `bv-vantor:in-game-admission-dismissed:${accountId}`;
}

export function storedDismissals(serialized: string | null): readonly string[] {
  const list: unknown = serialized === null ? [] : JSON.parse(serialized);
  return Array.isArray(list) ? list.filter((entry) => typeof entry === 'string') : [];
}

/** The prompts that an account put away; whoever asks for them gets the same store. */
export const accountDismissals = storePerKey((accountId) => {
  const { current, subscribe, update } = storedValue(dismissalKey(accountId), storedDismissals);
  const without = (list: readonly string[], key: string) => list.filter((entry) => entry !== key);
  return {
    current,
    subscribe,
    dismiss: (key: string) => update((list) => [...without(list, key), key]),
    restore: (key: string) => update((list) => without(list, key)),
  };
});

/** Whether the account put a prompt away, and the ways to change that. Without a key there is none. */
export function useSaveDismissal(accountId: string, key: string | null) {
  const store = accountDismissals(accountId);
  const dismissals = useStore(store);
  const dismissed = key !== null && dismissals.includes(key);
  return {
    dismissed,
    dismiss() {
      if (key) store.dismiss(key);
    },
    restore() {
      if (key) store.restore(key);
    },
  };
}
