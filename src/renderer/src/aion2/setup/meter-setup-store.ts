import type { VantorBridge } from '@/bridge/api';
import type { CaptureInstallState, MeterSetup } from '@/shared/capture/meter-setup';
import { externalValue } from '../../ui/hooks/external-value';
import { useStore } from '../../ui/hooks/use-store';

export const RECHECK_MS = 4000;

export type SetupBridge = Pick<
  VantorBridge,
  'getMeterSetup' | 'onMeterSetup' | 'getNpcapInstall' | 'onNpcapInstall'
>;

/** Both are null until the main process has told them. */
interface SetupSnapshot {
  setup: MeterSetup | null;
  install: CaptureInstallState | null;
}

export type MeterSetupStore = ReturnType<typeof followedSetup>;

/** How far this computer is with capturing damage, as the main process sees it. */
export function followedSetup(bridge: SetupBridge) {
  const snapshot = externalValue<SetupSnapshot>({ setup: null, install: null });
  let openBlocks = 0;
  let recheck: ReturnType<typeof setInterval> | undefined;
  let following = false;

  function planRecheck() {
    const { setup } = snapshot.current();
    const wanted = openBlocks > 0 && setup?.supported && setup.npcap !== 'running';
    if (wanted) {
      recheck ??= setInterval(refresh, RECHECK_MS);
    } else {
      clearInterval(recheck);
      recheck = undefined;
    }
  }

  function publish(change: Partial<SetupSnapshot>) {
    snapshot.set({ ...snapshot.current(), ...change });
    planRecheck();
  }

  function refresh() {
    bridge.getMeterSetup().then(
      (setup) => publish({ setup }),
      () => {},
    );
  }

  /** Starts with the first listener and lasts as long as the page. */
  function follow() {
    if (following) return;
    following = true;
    bridge.onMeterSetup((setup) => publish({ setup }));
    bridge.onNpcapInstall((install) => publish({ install }));
    refresh();
    bridge.getNpcapInstall().then(
      // A state pushed in the meantime is the newer one.
      (install) => snapshot.current().install ?? publish({ install }),
      () => {},
    );
    // The driver may have been installed in the meantime, outside the app.
    window.addEventListener('focus', refresh);
  }

  return {
    current: snapshot.current,
    refresh,
    subscribe(listener: () => void) {
      const stop = snapshot.subscribe(listener);
      follow();
      return stop;
    },
    /** Looks again every few seconds while a set-up block is on the page. */
    open() {
      openBlocks += 1;
      refresh();
      planRecheck();
      return () => {
        openBlocks -= 1;
        planRecheck();
      };
    },
  };
}

const stores = new WeakMap<SetupBridge, MeterSetupStore>();

/** The one store that everything in this window shares. */
export function setupOf(bridge: SetupBridge): MeterSetupStore {
  const known = stores.get(bridge);
  if (known) return known;
  const store = followedSetup(bridge);
  stores.set(bridge, store);
  return store;
}

export function useMeterSetup(bridge: SetupBridge): SetupSnapshot {
  return useStore(setupOf(bridge));
}
