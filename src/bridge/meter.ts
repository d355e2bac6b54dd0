import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { meterReceiver } from '@/shared/fights/meter-details';
import { listen } from './listen';

const unpack = meterReceiver();

// A detail comes only once, perhaps before the page listens.
listen('aion2:meter', unpack);

export function onAion2Meter(listener: (status: MeterStatus) => void): () => void {
  return listen('aion2:meter', (sent) => listener(unpack(sent)));
}
