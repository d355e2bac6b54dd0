import type { Account } from '@/main/account/account-session';
import type { Channels } from '@/main/system/handle';
import type { CaptureSockets } from '@/shared/capture/aion2-collector-protocol';
import { aion2TrafficFailure, type TrafficSample } from '@/shared/capture/aion2-traffic-sample';
import type { Aion2Collector } from './aion2-collector';

export interface TrafficChannelOptions {
  account: Account;
  collector: Pick<Aion2Collector, 'sample'>;
  captureRunning(): Promise<boolean>;
  sockets(): Promise<CaptureSockets>;
  /** Clears the way for a capture that needs the game's traffic for itself. */
  diagnostics(capture: () => Promise<TrafficSample>): Promise<TrafficSample>;
}

export function registerTrafficChannel(
  { handle }: Channels,
  { account, collector, captureRunning, sockets, diagnostics }: TrafficChannelOptions,
): void {
  handle('aion2:traffic-sample', async (_event, damageFrames, identityWatch) => {
    account.requireSession();
    const isCurrent = account.sameAccount();
    if (!(await captureRunning())) return aion2TrafficFailure('npcap-not-running');
    const listed = await sockets();
    return diagnostics(async () => {
      if (!isCurrent()) throw new Error('Your Brevane session changed.');
      return collector.sample(listed, damageFrames, identityWatch);
    });
  });
}
