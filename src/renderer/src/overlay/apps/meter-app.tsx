import { useMeterDock } from '../../hooks/use-hud-appearance';
import { MeterWidget } from '../meter/meter-widget';
import { useOverlayFlavor, useSignedIn } from '../overlay-session';
import { useOverlayStatus } from '../overlay-state';
import { FollowOverlayStatus } from '../window-listeners';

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

function AccountDamageMeter() {
  const { meterDetachedFromPanel } = useOverlayStatus();
  const meterDock = useMeterDock();
  return <MeterWidget meterDock={meterDetachedFromPanel ? 'floating' : meterDock} />;
}
