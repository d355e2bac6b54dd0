import { useCallback, useSyncExternalStore } from 'react';
import type { FightReplay } from './fight-replay';

/** Follows a replay as long as the page can be seen, so that a hidden one stands still. */
export function watchReplay({ subscribe }: FightReplay, listener: () => void) {
  let stop: (() => void) | undefined;
  function follow() {
    stop?.();
    stop = document.hidden ? undefined : subscribe(listener);
  }
  follow();
  document.addEventListener('visibilitychange', follow);
  return () => {
    document.removeEventListener('visibilitychange', follow);
    stop?.();
  };
}

/** Draws a component again whenever what it reads of the replay has changed. */
export function useReplay<Value extends number | boolean>(
  replay: FightReplay,
  read: (replay: FightReplay) => Value,
) {
  const watch = useCallback((listener: () => void) => watchReplay(replay, listener), [replay]);
  return useSyncExternalStore(watch, () => read(replay));
}
