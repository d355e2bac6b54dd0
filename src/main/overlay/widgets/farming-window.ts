import { type FactStore, farmingWanted } from '@/main/overlay/facts';
import type { OverlayWindows } from '@/main/overlay/windows/overlay-windows';
import type { FarmingTab } from '@/shared/overlay/overlay';

/** Opens and closes the farming window, which may show on another tab than the one it was left on. */
export function createFarmingWindow(facts: FactStore, windows: Pick<OverlayWindows, 'widget'>) {
  return function toggleFarming(tab?: FarmingTab): void {
    const now = facts.now();
    const farming = windows.widget('farming');
    if (now.farmingOpen && tab && tab !== now.farmingTab) {
      facts.change({ farmingTab: tab });
    } else if (now.farmingOpen && farming && !farming.drawn()) {
      // Open, but nothing to see yet: whoever presses the key wants it to appear.
      farming.send('overlay:farming-reveal');
      facts.change({ asked: 'farming' });
    } else if (now.farmingOpen) {
      facts.change({ farmingOpen: false });
    } else if (farmingWanted(now)) {
      facts.change({ farmingOpen: true, farmingTab: tab ?? now.farmingTab, asked: 'farming' });
    }
  };
}
