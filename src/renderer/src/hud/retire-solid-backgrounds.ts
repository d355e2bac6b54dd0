import {
  holdsSolidBackgrounds,
  OVERLAY_APPEARANCE_KEY,
  savedOverlayAppearance,
} from '@/shared/overlay/overlay-appearance';
import { isRecord } from '@/shared/value-rules';
import {
  FARMING_APPEARANCE_KEY,
  METER_APPEARANCE_KEY,
  TOOLBAR_APPEARANCE_KEY,
} from './use-hud-appearance';

function storedFields(storageKey: string) {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? 'null');
    return isRecord(stored) ? stored : {};
  } catch {
    return {};
  }
}

/** One switch once made all backgrounds solid; now every window has an opacity of its own. */
export function retireSolidBackgrounds() {
  try {
    const appearance = localStorage.getItem(OVERLAY_APPEARANCE_KEY);
    if (!holdsSolidBackgrounds(appearance)) return;
    for (const key of [METER_APPEARANCE_KEY, TOOLBAR_APPEARANCE_KEY, FARMING_APPEARANCE_KEY]) {
      const solid = { ...storedFields(key), opacity: 100, titleOpacity: null };
      localStorage.setItem(key, JSON.stringify(solid));
    }
    localStorage.setItem(
      OVERLAY_APPEARANCE_KEY,
      JSON.stringify(savedOverlayAppearance(appearance)),
    );
  } catch {
    // Without a storage there is nothing to take over; a full one is tried again at the next start.
  }
}
