import { useCallback, useSyncExternalStore } from 'react';
import { whileSeen } from '../../ui/hooks/while-seen';
import type { FightReplay } from './fight-replay';

/** A replay that nobody can see stands still. */
export function watchReplay({ subscribe }: FightReplay, listener: () => void) {
  return whileSeen(subscribe)(listener);
}

/** Draws a component again whenever what it reads of the replay has changed. */
export function useReplay<Value extends number | boolean>(
  replay: FightReplay,
  read: (replay: FightReplay) => Value,
) {
  const watch = useCallback((listener: () => void) => watchReplay(replay, listener), [replay]);
  return useSyncExternalStore(watch, () => read(replay));
}
