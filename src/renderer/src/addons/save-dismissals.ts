import { useSyncExternalStore } from 'react';
import { storedValue } from '../ui/hooks/stored-record';

export function dismissalKey(accountId: string): string {
  return `bv-vantor:in-game-admission-dismissed:${accountId}`;
}

export function storedDismissals(serialized: string | null): readonly string[] {
  const list: unknown = serialized === null ? [] : JSON.parse(serialized);
  return Array.isArray(list) ? list.filter((entry) => typeof entry === 'string') : [];
}

function createDismissals(accountId: string) {
  const { current, subscribe, read, set } = storedValue(dismissalKey(accountId), storedDismissals);
  return {
    current,
    subscribe,
    dismiss(key: string) {
      const list = read();
      if (!list.includes(key)) set([...list, key]);
    },
    restore: (key: string) => set(read().filter((entry) => entry !== key)),
  };
}

const stores = new Map<string, ReturnType<typeof createDismissals>>();

/** The prompts that an account put away; whoever asks for them gets the same store. */
export function accountDismissals(accountId: string) {
  const store = stores.get(accountId) ?? createDismissals(accountId);
  stores.set(accountId, store);
  return store;
}

/** Whether the account put a prompt away, and the ways to change that. Without a key there is none. */
export function useSaveDismissal(accountId: string, key: string | null) {
  const store = accountDismissals(accountId);
  const dismissals = useSyncExternalStore(store.subscribe, store.current);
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
