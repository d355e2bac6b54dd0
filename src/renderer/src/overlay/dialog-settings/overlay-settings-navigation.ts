import { useMemo } from 'react';
import { setupNeedsAttention } from '@/shared/capture/meter-setup-texts';
import { appGameFeatures } from '@/shared/game-features';
import { type CaptureSetup, settingsCategories } from '@/shared/overlay/overlay-dialog';
import { damageMeterSupported } from '../../aion2/setup/meter-readiness';
import { useMeterSetup } from '../../aion2/setup/meter-setup-store';
import { useOverlayStatus } from '../../hud/overlay-state';
import { gameAddon } from '../../player/addon/game-addons';
import { useFollowedGameSlug } from '../use-overlay-dashboard';

/** What the dialog offers for the game of the followed character and for the one that runs. */
export function useOverlaySettingsNavigation(toolbar: boolean, connected: boolean) {
  const gameSlug = useFollowedGameSlug(connected);
  const { runningGameId } = useOverlayStatus();
  const { setup } = useMeterSetup(window.bvOverlay);

  return useMemo(() => {
    const features = appGameFeatures(gameSlug, runningGameId);
    const attention = setup !== null && setupNeedsAttention(setup);
    let capture: CaptureSetup = 'absent';
    if (features.damageMeter && setup?.supported) capture = attention ? 'attention' : 'listed';
    return {
      categories: settingsCategories({
        meter: features.damageMeter && damageMeterSupported(window.bvOverlay.platform),
        toolbar,
        timers: features.eventTimers,
        farming: features.farming,
        setup: capture,
      }),
      attention,
      addon: gameAddon(gameSlug),
      games: {
        combat: features.damageMeter,
        pets: features.petHunting,
        guides: features.guides,
      },
    };
  }, [gameSlug, runningGameId, setup, toolbar]);
}
