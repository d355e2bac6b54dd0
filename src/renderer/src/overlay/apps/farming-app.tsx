import { FarmingWindow } from '../../aion2/farming/farming-window';
import { useOverlaySession } from '../overlay-session';
import { useGameFeatures, useOverlayStatus } from '../overlay-state';
import { FollowOverlayStatus } from '../window-listeners';

export function FarmingWidgetApp() {
  const { signedIn, sessionUserId } = useOverlaySession();
  const { farmingOpen, settings } = useOverlayStatus();
  const { farming } = useGameFeatures();
  const shown = signedIn && farmingOpen && settings.mode !== 'off' && farming;
  return (
    <>
      <FollowOverlayStatus />
      {shown && <FarmingWindow key={sessionUserId} />}
    </>
  );
}
