import { useCallback } from 'react';
import { CharacterLinkMeterNotice } from '../../character/armory/character-link-notice';
import { useOverlayFlavor, useOverlaySession, useSignedIn } from '../../hud/overlay-session';
import { useOverlayStatus } from '../../hud/overlay-state';
import { useMeterDock } from '../../hud/use-hud-appearance';
import { FollowOverlayStatus } from '../../hud/window-listeners';
import { MeterWidget } from '../meter/meter-widget';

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
  const { meterDetachedFromPanel } = useOverlayStatus();
  const meterDock = useMeterDock();
  // The meter draws anew whenever it is handed another one.
  const linkingNotice = useCallback(
    (inCombat: boolean) =>
      connectedUserId && (
        <CharacterLinkMeterNotice
          key={connectedUserId}
          accountId={connectedUserId}
          inCombat={inCombat}
          onOpen={openCharacter}
        />
      ),
    [connectedUserId],
  );
  return (
    <MeterWidget
      meterDock={meterDetachedFromPanel ? 'floating' : meterDock}
      linkingNotice={linkingNotice}
    />
  );
}
