import { FarmingWindow } from '../../aion2/farming/farming-window';
import { useOverlaySession } from '../../hud/overlay-session';
import { useGameFeatures, useOverlayStatus } from '../../hud/overlay-state';
import { FollowOverlayStatus } from '../../hud/window-listeners';

export function FarmingWidgetApp() {
  const { signedIn } = useOverlaySession();
  const { farmingOpen, settings } = useOverlayStatus();
  const { farming } = useGameFeatures();
  const shown = signedIn && farmingOpen && settings.mode !== 'off' && farming;
  return (
    <>
      <FollowOverlayStatus />
      {shown && <FarmingWindow />}
    </>
  );
}
