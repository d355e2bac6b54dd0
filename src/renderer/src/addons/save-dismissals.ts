import { json, list, text } from '@/shared/readers';
import { storedValue, storePerKey } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

export function dismissalKey(accountId: string): string {
  return `bv-vantor:in-game-admission-dismissed:${accountId}`;
}

export const storedDismissals = json(list(text));

/** The prompts that an account put away; whoever asks for them gets the same store. */
export const accountDismissals = storePerKey((accountId) => {
  const { current, subscribe, update } = storedValue(dismissalKey(accountId), storedDismissals);
  const without = (keys: readonly string[], key: string) => keys.filter((other) => other !== key);
  return {
    current,
    subscribe,
    dismiss: (key: string) => update((keys) => [...without(keys, key), key]),
    restore: (key: string) => update((keys) => without(keys, key)),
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
