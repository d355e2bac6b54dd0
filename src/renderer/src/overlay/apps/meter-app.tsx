import { useCallback } from 'react';
import { CharacterLinkMeterNotice } from '../../character/armory/character-link-notice';
import { useOverlayFlavor, useOverlaySession, useSignedIn } from '../../hud/overlay-session';
import { FollowOverlayStatus } from '../../hud/window-listeners';
import { MeterWidget } from '../meter/meter-widget';
import { useDrawnDock } from '../meter/use-drawn-dock';

export function MeterWidgetApp() {
  const flavor = useOverlayFlavor();
  if (flavor === 'loading') return null;
  return (
    <>
      <FollowOverlayStatus />
      {flavor === 'local' ? <MeterWidget meterDock="floating" /> : <AccountMeter />}
    </>
  );
}

function AccountMeter() {
  return useSignedIn() ? <AccountDamageMeter /> : null;
}

const openCharacter = () => window.bvOverlay.openInApp({ kind: 'character' });

function AccountDamageMeter() {
  const { connectedUserId } = useOverlaySession();
  const meterDock = useDrawnDock();
  // The meter draws anew whenever it is handed another one.
  const linkingNotice = useCallback(
    (inCombat: boolean) =>
      connectedUserId && (
        <CharacterLinkMeterNotice
          accountId={connectedUserId}
          inCombat={inCombat}
          onOpen={openCharacter}
        />
      ),
    [connectedUserId],
  );
  return <MeterWidget meterDock={meterDock} linkingNotice={linkingNotice} />;
}
