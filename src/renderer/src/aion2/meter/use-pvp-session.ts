import { useSyncExternalStore } from 'react';
import type { PvpStatus } from '@/shared/readings/aion2-pvp-status';

interface PvpReading {
  /** Null until something is known. */
  status: PvpStatus | null;
  /** The last question failed, and nothing has come since. */
  error: boolean;
}

const NOTHING: PvpReading = { status: null, error: false };

/** Follows the player's PvP while somebody reads it. */
export function pvpSessionStore() {
  const listeners = new Set<() => void>();
  let reading = NOTHING;
  /** Whatever happens makes the answers to earlier questions worthless. */
  let events = 0;
  let stop = () => {};

  function publish(next: PvpReading) {
    reading = next;
    for (const listener of [...listeners]) listener();
  }

  async function refresh() {
    events += 1;
    const asked = events;
    const answer = await window.bvOverlay.getAion2Pvp().then(
      (status): PvpReading => ({ status, error: false }),
      (): PvpReading => ({ status: null, error: true }),
    );
    if (asked === events) publish(answer);
  }

  return {
    current: () => reading,
    refresh,
    subscribe(listener: () => void) {
      listeners.add(listener);
      if (listeners.size === 1) {
        stop = window.bvOverlay.onAion2Pvp((status) => {
          events += 1;
          publish({ status, error: false });
        });
        void refresh();
      }
      return () => {
        if (!listeners.delete(listener) || listeners.size > 0) return;
        stop();
        events += 1;
        reading = NOTHING;
      };
    },
  };
}

let store: ReturnType<typeof pvpSessionStore> | undefined;

const never = () => () => {};
const nothing = () => NOTHING;

/** The one PvP reading of this page; a view that is not active has none and costs nothing. */
export function usePvpSession(active = true) {
  store ??= pvpSessionStore();
  const { subscribe, current, refresh } = store;
  const reading = useSyncExternalStore(active ? subscribe : never, active ? current : nothing);
  return { ...reading, refresh };
}
