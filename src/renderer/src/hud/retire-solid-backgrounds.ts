import {
  holdsSolidBackgrounds,
  OVERLAY_APPEARANCE_KEY,
  savedOverlayAppearance,
} from '@/shared/overlay/overlay-appearance';
import { isRecord } from '@/shared/value-rules';
import { storedJson, storedText, storeText } from '../ui/hooks/stored-value';
import {
  FARMING_APPEARANCE_KEY,
  METER_APPEARANCE_KEY,
  TOOLBAR_APPEARANCE_KEY,
} from './use-hud-appearance';

/** One switch once made all backgrounds solid; now every window has an opacity of its own. */
export function retireSolidBackgrounds() {
  const appearance = storedText(OVERLAY_APPEARANCE_KEY);
  if (!holdsSolidBackgrounds(appearance)) return;
  for (const key of [METER_APPEARANCE_KEY, TOOLBAR_APPEARANCE_KEY, FARMING_APPEARANCE_KEY]) {
    const stored = storedJson(key);
    const solid = { ...(isRecord(stored) ? stored : {}), opacity: 100, titleOpacity: null };
    storeText(key, JSON.stringify(solid));
  }
  storeText(OVERLAY_APPEARANCE_KEY, JSON.stringify(savedOverlayAppearance(appearance)));
}
