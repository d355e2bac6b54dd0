import type { OwnFieldBossMap } from '@/shared/readings/aion2-field-boss-map';
import { pushedStore } from '../../ui/hooks/pushed-store';
import { useStore } from '../../ui/hooks/use-store';

const store = pushedStore(
  () => window.bvOverlay.fieldBossMap(),
  (listener: (map: OwnFieldBossMap | null) => void) => window.bvOverlay.onFieldBossMap(listener),
);

export const subscribeOwnMap = store.subscribe;
/** The same, for code outside of components. */
export const followOwnFieldBossMap = subscribeOwnMap;
/** Null until somebody follows the map, and while the game has shown none. */
export const currentOwnFieldBossMap = store.current;

/** The respawn times that the own game's map has shown since it was started. */
export function useOwnFieldBossMap(): OwnFieldBossMap | null {
  return useStore(store);
}
