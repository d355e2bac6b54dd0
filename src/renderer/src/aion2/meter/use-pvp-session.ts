import { useSyncExternalStore } from 'react';
import type { PvpStatus } from '@/shared/readings/aion2-pvp-status';
import { externalValue } from '../../ui/hooks/external-value';
import { never } from '../../ui/hooks/use-store';
import { whileHeard } from '../../ui/hooks/while-heard';

interface PvpReading {
  /** Null until something is known. */
  status: PvpStatus | null;
  /** The last question failed, and nothing has come since. */
  error: boolean;
}

const NOTHING: PvpReading = { status: null, error: false };

/** Follows the player's PvP while somebody reads it. */
export function pvpSessionStore() {
  const { current, set, subscribe } = externalValue(NOTHING);
  /** Whatever happens makes the answers to earlier questions worthless. */
  let events = 0;

  async function refresh() {
    events += 1;
    const asked = events;
    const answer = await window.bvOverlay.getAion2Pvp().then(
      (status): PvpReading => ({ status, error: false }),
      (): PvpReading => ({ status: null, error: true }),
    );
    if (asked === events) set(answer);
  }

  function follow() {
    const stop = window.bvOverlay.onAion2Pvp((status) => {
      events += 1;
      set({ status, error: false });
    });
    void refresh();
    return () => {
      stop();
      events += 1;
      set(NOTHING);
    };
  }

  return { current, refresh, subscribe: whileHeard(subscribe, follow) };
}

const store = pvpSessionStore();

const nothing = () => NOTHING;

/** The one PvP reading of this page; a view that is not active has none and costs nothing. */
export function usePvpSession(active = true) {
  const { subscribe, current, refresh } = store;
  const reading = useSyncExternalStore(active ? subscribe : never, active ? current : nothing);
  return { ...reading, refresh };
}
