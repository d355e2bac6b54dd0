import { useSyncExternalStore } from 'react';
import { type ExternalValue, externalValue } from '../ui/hooks/external-value';

const KEY = 'bv-overlay:toolbar-hidden';

let flag: ExternalValue<boolean> | undefined;

function read() {
  try {
    return localStorage.getItem(KEY) === 'true';
  } catch {
    return false;
  }
}

/** Every window of the app shares the flag, so a change in one of them reaches the others. */
function toolbarHidden() {
  if (flag) return flag;
  const hidden = externalValue(read());
  window.addEventListener('storage', ({ key }) => {
    if (key === KEY || key === null) hidden.set(read());
  });
  flag = hidden;
  return hidden;
}

export function useToolbarHidden(): boolean {
  const { subscribe, current } = toolbarHidden();
  return useSyncExternalStore(subscribe, current);
}

export function setToolbarHidden(hidden: boolean) {
  toolbarHidden().set(hidden);
  try {
    if (hidden) localStorage.setItem(KEY, 'true');
    else localStorage.removeItem(KEY);
  } catch {
    // Then it holds in this window, for as long as it lives.
  }
}

/** Tells every change until it is stopped. */
export function followToolbarHidden(listener: (hidden: boolean) => void): () => void {
  const { subscribe, current } = toolbarHidden();
  return subscribe(() => listener(current()));
}
