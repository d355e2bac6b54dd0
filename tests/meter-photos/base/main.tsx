import { createRoot } from 'react-dom/client';
import '../../kit-page/app-style.css';
import { TooltipProvider } from '@/renderer/src/ui/tooltip';
import { LiveMeter, playedBridge, recordStatuses } from '../../support/live-meter';

const statuses = recordStatuses({ from: 30_000, until: 60_000 });
const { bridge, push } = playedBridge(statuses[0]!);
let next = 0;
setInterval(() => {
  push(structuredClone(statuses[next % statuses.length]!));
  next += 1;
}, 100);
createRoot(document.getElementById('root')!).render(
  <TooltipProvider>
    <div style={{ width: 420 }}>
      <LiveMeter bridge={bridge} />
    </div>
  </TooltipProvider>,
);
