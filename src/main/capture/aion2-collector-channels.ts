import type { Account } from '@/main/account/account-session';
import type { Channels } from '@/main/system/handle';
import type { Aion2GameDetection } from '@/shared/capture/aion2-game-detection';
import type { Aion2Collector } from './aion2-collector';

export interface CollectorChannelsOptions {
  account: Account;
  collector: Pick<Aion2Collector, 'ready' | 'status'>;
  detectGame(): Promise<Aion2GameDetection>;
}

export function registerCollectorChannels(
  { handle }: Channels,
  { account, collector, detectGame }: CollectorChannelsOptions,
): void {
  const { requireSession } = account;
  handle('aion2:collector-status', () => {
    requireSession();
    return collector.status();
  });
  handle('aion2:collector-start', async () => {
    requireSession();
    await collector.ready();
    return collector.status();
  });
  handle('aion2:game-detection', () => {
    requireSession();
    return detectGame();
  });
}
