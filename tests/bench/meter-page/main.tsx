import { createRoot } from 'react-dom/client';
import './style.css';
import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { MeterWidget } from '@/renderer/src/overlay/meter/meter-widget';
import { FollowOverlayStatus } from '@/renderer/src/overlay/window-listeners';
import { recordStatuses } from '../../support/live-meter';
import { OverlayAround, playOverlayBridge } from '../../support/overlay-meter';

const PUSHES_PER_SECOND = 10;

const statuses = recordStatuses({ from: 30_000, until: 60_000 });
const catalog = sampleCatalog('');
const { push } = playOverlayBridge(statuses[0]!, {
  getAion2CombatCatalog: async () => ({ catalog, fetchedAt: null, error: null }),
});

let next = 0;
setInterval(() => {
  push(statuses[next % statuses.length]!);
  next += 1;
}, 1000 / PUSHES_PER_SECOND);

createRoot(document.getElementById('root')!).render(
  <OverlayAround>
    <FollowOverlayStatus />
    <MeterWidget meterDock="floating" />
  </OverlayAround>,
);
