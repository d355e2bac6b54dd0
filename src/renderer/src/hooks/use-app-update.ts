import { useSyncExternalStore } from 'react';
import type { UpdateState } from '@/shared/app-update';

const listeners = new Set<() => void>();
let state: UpdateState | null = null;
let following = false;

function publish(next: UpdateState) {
  state = next;
  for (const listener of listeners) listener();
}

/** Starts with the page's first listener and never stops. */
function follow() {
  if (following) return;
  following = true;
  window.bvVantor.onAppUpdateState(publish);
  window.bvVantor.getAppUpdateState().then(
    // A state pushed in the meantime is the newer one.
    (first) => state ?? publish(first),
    () => {},
  );
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  follow();
  return () => void listeners.delete(listener);
}

async function check() {
  const next = await window.bvVantor.checkForAppUpdate();
  publish(next);
  return next;
}

function install() {
  return window.bvVantor.installAppUpdate();
}

/** The state of the app's own updates; null until the main process has told it. */
export function useAppUpdate() {
  return { state: useSyncExternalStore(subscribe, () => state), check, install };
}
