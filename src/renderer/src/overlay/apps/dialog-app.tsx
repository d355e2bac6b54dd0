import { useOverlayFlavor, useOverlaySession } from '../../hud/overlay-session';
import { useOverlayDialogOpen } from '../../hud/overlay-state';
import { FollowOverlayStatus } from '../../hud/window-listeners';
import { OverlayDialog } from '../dialog/overlay-dialog';

export function OverlayDialogApp() {
  const flavor = useOverlayFlavor();
  if (flavor === 'loading') return null;
  return (
    <>
      <FollowOverlayStatus />
      {flavor === 'local' ? <LocalDialog /> : <AccountDialog />}
    </>
  );
}

function LocalDialog() {
  if (!useOverlayDialogOpen()) return null;
  return <OverlayDialog connectedUserId={null} signedIn={false} toolbar={false} />;
}

function AccountDialog() {
  const { connectedUserId, signedIn } = useOverlaySession();
  if (!useOverlayDialogOpen()) return null;
  return <OverlayDialog connectedUserId={connectedUserId} signedIn={signedIn} toolbar />;
}
