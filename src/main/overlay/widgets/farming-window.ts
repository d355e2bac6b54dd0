import type {
  FarmingOperations,
  OverlayOperations,
  OverlayState,
} from '@/main/overlay/overlay-state';
import { gameFeatures } from '@/shared/overlay/overlay';

export function createFarmingWindow(
  state: OverlayState,
  operations: OverlayOperations,
): FarmingOperations {
  const farming = () => state.widgets.get('farming');

  function farmingWanted() {
    if (state.settings.mode === 'off' || state.options.sessionUser() === null) return false;
    return gameFeatures(state.game?.id ?? null).farming;
  }

  function closeFarming() {
    if (!state.farmingOpen) return;
    state.farmingOpen = false;
    operations.apply();
    farming()?.holdKeyboard(false);
  }

  return {
    farmingWanted,
    closeFarming,

    toggleFarming(tab) {
      if (state.farmingOpen && tab && tab !== state.farmingTab) {
        state.farmingTab = tab;
        operations.publishStatus();
      } else if (state.farmingOpen) {
        const widget = farming();
        // Open, but nothing to see yet: whoever presses the key wants it to appear.
        if (widget && !widget.visible() && !widget.drawn()) widget.send('overlay:farming-reveal');
        else closeFarming();
      } else if (farmingWanted()) {
        state.farmingTab = tab ?? state.farmingTab;
        state.farmingOpen = true;
        farming()?.holdKeyboard(true);
        operations.apply();
      }
    },

    showFarmingTab(tab) {
      if (tab === state.farmingTab) return;
      state.farmingTab = tab;
      operations.publishStatus();
    },
  };
}
