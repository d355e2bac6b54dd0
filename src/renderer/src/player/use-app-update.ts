import { pushedStore } from '../ui/hooks/pushed-store';
import { useStore } from '../ui/hooks/use-store';

const store = pushedStore(
  () => window.bvVantor.getAppUpdateState(),
  (listener) => window.bvVantor.onAppUpdateState(listener),
);

async function check() {
  const next = await window.bvVantor.checkForAppUpdate();
  store.set(next);
  return next;
}

function install() {
  return window.bvVantor.installAppUpdate();
}

/** The state of the app's own updates; null until the main process has told it. */
export function useAppUpdate() {
  return { state: useStore(store), check, install };
}
