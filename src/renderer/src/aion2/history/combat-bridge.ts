import { createContext, use } from 'react';
import type { OverlayBridge, VantorBridge } from '@/bridge/api';
import type { MeterBridge } from '../meter/frames/use-aion2-meter';

/** What the fight screens ask of the system, in the main window and over the game. */
export type CombatBridge = MeterBridge &
  Pick<
    VantorBridge & OverlayBridge,
    | 'getAion2CombatCatalog'
    | 'getAion2Combat'
    | 'getAion2CombatHistory'
    | 'backUpAion2Combat'
    | 'favoriteAion2Combat'
    | 'deleteAion2Combat'
    | 'clearAion2Combats'
    | 'aion2SupportReport'
    | 'recordFeatureUse'
  > &
  Partial<
    Pick<
      VantorBridge & OverlayBridge,
      'publishAion2Combat' | 'unpublishAion2Combat' | 'saveAion2FightImage' | 'showAion2FightImage'
    >
  >;

/** The bridge of the page that the fights are shown in. */
export const CombatBridgeContext = createContext<CombatBridge | null>(null);

export function useCombatBridge(): CombatBridge {
  const bridge = use(CombatBridgeContext);
  if (!bridge) throw new Error('Combat workspace requires its native bridge');
  return bridge;
}

export function recordFightOpened({ recordFeatureUse }: Pick<CombatBridge, 'recordFeatureUse'>) {
  recordFeatureUse({ feature: 'fights_window', action: 'fight_opened' });
}
