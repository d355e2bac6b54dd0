import { pushedStore } from '../ui/hooks/pushed-store';
import { useStore } from '../ui/hooks/use-store';

const bridge = () => window.bvVantor ?? window.bvOverlay;

const store = pushedStore(
  () => bridge().getAppUpdateState(),
  (listener) => bridge().onAppUpdateState(listener),
);

/** The state of the app's own updates; null until the main process has told it. */
export function useAppUpdateState() {
  return useStore(store);
}

async function check() {
  const next = await window.bvVantor.checkForAppUpdate();
  store.set(next);
  return next;
}

function install() {
  return window.bvVantor.installAppUpdate();
}

/** For the main window, which can also look for an update. */
export function useAppUpdate() {
  return { state: useAppUpdateState(), check, install };
}
