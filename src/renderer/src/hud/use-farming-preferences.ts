import { flag, forgiving, json, oneOf, or, type Read } from '@/shared/readers';
import { storedRecord } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';
import { AFTER_COMBAT, AUTO_HIDE_DELAYS, offeredFadedOpacity } from './use-meter-preferences';

const savedFarmingPreferences = json(
  forgiving({
    afterLoot: or(oneOf(...AFTER_COMBAT), 'hide'),
    autoHideSeconds: or(oneOf(...AUTO_HIDE_DELAYS), 0),
    fadedOpacity: offeredFadedOpacity,
    /** The hidden window comes back while the pointer is over its place. */
    hoverToShow: flag,
    /** During a session, only what matters most shows. */
    compact: flag,
    positionLocked: flag,
  }),
);
export type FarmingPreferences = Read<typeof savedFarmingPreferences>;

export const DEFAULT_FARMING_PREFERENCES: Readonly<FarmingPreferences> =
  savedFarmingPreferences(null);

const store = storedRecord('bv-overlay:farming-preferences', savedFarmingPreferences);

export function useFarmingPreferences() {
  return { preferences: useStore(store), change: store.change };
}
