import type { Channels } from '@/main/system/handle';
import { validFeatureUse, validScreen } from '@/shared/feature-use';
import { recordFeatureUse, recordScreen, setUsageSharing, usageSharing } from './usage-analytics';

export function registerUsageChannels(
  { handle, receive }: Channels,
  pageShown: (shown: boolean) => void,
): void {
  receive('usage:screen', (_event, value) => {
    const screen = validScreen(value);
    if (screen) recordScreen(screen);
  });
  receive('usage:feature', (_event, value) => {
    const use = validFeatureUse(value);
    if (use) recordFeatureUse(use);
  });
  receive('usage:page-shown', (_event, shown) => pageShown(shown));
  handle('usage:get-sharing', usageSharing);
  handle('usage:set-sharing', (_event, enabled) => setUsageSharing(enabled));
}
