import {
  holdsSolidBackgrounds,
  OVERLAY_APPEARANCE_KEY,
  savedOverlayAppearance,
} from '@/shared/overlay/overlay-appearance';
import { dictionary, json } from '@/shared/readers';
import { readStored, storeText } from '../ui/hooks/stored-value';
import {
  FARMING_APPEARANCE_KEY,
  METER_APPEARANCE_KEY,
  TOOLBAR_APPEARANCE_KEY,
} from './use-hud-appearance';

const allFields = json(dictionary((value) => value));

/** One switch once made all backgrounds solid; now every window has an opacity of its own. */
export function retireSolidBackgrounds() {
  if (!readStored(OVERLAY_APPEARANCE_KEY, holdsSolidBackgrounds)) return;
  for (const key of [METER_APPEARANCE_KEY, TOOLBAR_APPEARANCE_KEY, FARMING_APPEARANCE_KEY]) {
    const solid = { ...readStored(key, allFields), opacity: 100, titleOpacity: null };
    storeText(key, JSON.stringify(solid));
  }
  const appearance = readStored(OVERLAY_APPEARANCE_KEY, savedOverlayAppearance);
  storeText(OVERLAY_APPEARANCE_KEY, JSON.stringify(appearance));
}
