import { isRecord } from '@/shared/value-rules';
import { storedRecord } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';
import {
  AFTER_COMBAT,
  type AfterCombat,
  AUTO_HIDE_DELAYS,
  type AutoHideDelay,
  FADED_OPACITY,
  offered,
  offeredFadedOpacity,
} from './use-meter-preferences';

export interface FarmingPreferences {
  afterLoot: AfterCombat;
  autoHideSeconds: AutoHideDelay;
  fadedOpacity: number;
  /** The hidden window comes back while the pointer is over its place. */
  hoverToShow: boolean;
  /** During a session, only what matters most shows. */
  compact: boolean;
  positionLocked: boolean;
}

export const DEFAULT_FARMING_PREFERENCES: Readonly<FarmingPreferences> = {
  afterLoot: 'hide',
  autoHideSeconds: 0,
  fadedOpacity: FADED_OPACITY.default,
  hoverToShow: false,
  compact: false,
  positionLocked: false,
};

const FARMING_PREFERENCES_KEY = 'bv-overlay:farming-preferences';
const SWITCH_FIELDS = ['hoverToShow', 'compact', 'positionLocked'] as const;

function savedFarmingPreferences(serialized: string | null): FarmingPreferences {
  const preferences = { ...DEFAULT_FARMING_PREFERENCES };
  const stored: unknown = JSON.parse(serialized ?? 'null');
  if (!isRecord(stored)) return preferences;
  for (const field of SWITCH_FIELDS) {
    const value = stored[field];
    if (typeof value === 'boolean') preferences[field] = value;
  }
  return {
    ...preferences,
    afterLoot: offered(AFTER_COMBAT, stored.afterLoot) ?? preferences.afterLoot,
    autoHideSeconds: offered(AUTO_HIDE_DELAYS, stored.autoHideSeconds) ?? 0,
    fadedOpacity: offeredFadedOpacity(stored.fadedOpacity) ?? preferences.fadedOpacity,
  };
}

const store = storedRecord(FARMING_PREFERENCES_KEY, savedFarmingPreferences);

export function useFarmingPreferences() {
  return { preferences: useStore(store), change: store.change };
}
