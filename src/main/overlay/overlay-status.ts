import type { HotkeyStatus } from '@/main/overlay/input/hotkeys';
import type { OverlayStatus } from '@/shared/overlay/overlay';
import type { Facts } from './facts';
import { meterDetached, overlayVisible } from './screen-plan';

/** What the pages know of the overlay. */
export function overlayStatus(facts: Facts, hotkeys: HotkeyStatus): OverlayStatus {
  return {
    meterDetachedFromPanel: meterDetached(facts),
    alertsArranging: facts.alertsArranging,
    dialogRequest: facts.dialogRequest,
    fightsOpen: facts.dialogOpen,
    farmingOpen: facts.farmingOpen,
    timersArranging: facts.timersArranging,
    farmingTab: facts.farmingTab,
    ...hotkeys,
    gamePresence: facts.gamePresence,
    runningGame: facts.game?.label ?? null,
    runningGameId: facts.game?.id ?? null,
    settings: facts.settings,
    visible: overlayVisible(facts),
  };
}
