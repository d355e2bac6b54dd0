import { meterUser, requireSession } from '@/main/account/account-session';
import { handle } from '@/main/system/handle';
import type { CaptureSockets } from '@/shared/capture/aion2-collector-protocol';
import { aion2TrafficFailure, type TrafficSample } from '@/shared/capture/aion2-traffic-sample';
import type { Aion2Collector } from './aion2-collector';

export interface TrafficChannelOptions {
  collector: Pick<Aion2Collector, 'sample'>;
  captureRunning(): Promise<boolean>;
  sockets(): Promise<CaptureSockets>;
  /** Clears the way for a capture that needs the game's traffic for itself. */
  diagnostics(capture: () => Promise<TrafficSample>): Promise<TrafficSample>;
}

export function registerTrafficChannel(options: TrafficChannelOptions): void {
  const { collector, captureRunning, sockets, diagnostics } = options;
  handle('aion2:traffic-sample', async (_event, damageFrames, identityWatch) => {
    const user = requireSession();
    if (!(await captureRunning())) return aion2TrafficFailure('npcap-not-running');
    const listed = await sockets();
    return diagnostics(async () => {
      if (meterUser() !== user) throw new Error('Your Brevane session changed.');
      return collector.sample(listed, damageFrames, identityWatch);
    });
  });
}
