import { createRoot } from 'react-dom/client';
import './style.css';
import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { FollowOverlayStatus } from '@/renderer/src/hud/window-listeners';
import { MeterWidget } from '@/renderer/src/overlay/meter/meter-widget';
import { meterHudStatus } from '@/shared/fights/meter-hud-status';
import { recordStatuses } from '../../support/live-meter';
import { OverlayAround, playOverlayBridge } from '../../support/overlay-meter';

const PUSHES_PER_SECOND = 10;

const statuses = recordStatuses({ from: 30_000, until: 60_000 }).map(meterHudStatus);
const catalog = sampleCatalog('');
const { push } = playOverlayBridge(statuses[0]!, {
  getAion2CombatCatalog: async () => ({ catalog, fetchedAt: null, error: null }),
});

/** Statuses come from another process: the page's work begins where it reads them. */
function main() {
  self.onmessage = ({ data: { statuses, pause } }) => {
    let next = 0;
    setInterval(() => postMessage(statuses[next++ % statuses.length]), pause);
  };
}

const source = new Blob([`(${main})()`], { type: 'text/javascript' });
const sender = new Worker(URL.createObjectURL(source));
sender.onmessage = ({ data }) => push(data);
sender.postMessage({ statuses, pause: 1000 / PUSHES_PER_SECOND });

createRoot(document.getElementById('root')!).render(
  <OverlayAround>
    <FollowOverlayStatus />
    <MeterWidget meterDock="floating" />
  </OverlayAround>,
);
