import type { BrowserWindow } from 'electron';
import { type FeedDestination, widgetFeed } from '@/main/overlay/widgets/widget-feed';
import { hasLivePage, isOnScreen, sendToPage } from '@/main/system/page-push';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { meterSender } from '@/shared/fights/meter-details';
import { fightActive, meterHudStatus } from '@/shared/fights/meter-hud-status';

const meterKey = (status: MeterStatus) =>
  `${status.enabled}:${status.available}:${fightActive(status)}`;

/** Keeps a main window up to date with the meter until it closes; the answer publishes a status. */
export function followMainMeter(
  window: BrowserWindow,
  read: () => MeterStatus | null,
): (status: MeterStatus) => void {
  const page = window.webContents;
  const sender = meterSender(() => feed.resync([destination]));
  const destination: FeedDestination = {
    senderId: () => (hasLivePage(window) ? 0 : null),
    send: (channel, ...payload) => sendToPage(window, channel, ...payload),
  };
  const feed = widgetFeed<'aion2:meter', FeedDestination, MeterStatus>(
    'aion2:meter',
    meterKey,
    () => isOnScreen(window),
  );

  function publish(status: MeterStatus, force = false) {
    if (!hasLivePage(window)) return;
    const payload = () => sender.pack(isOnScreen(window) ? status : meterHudStatus(status));
    feed.publish(status, [destination], payload, force);
  }

  function restore() {
    if (!hasLivePage(window)) return;
    sender.forget();
    const status = read();
    if (status) publish(status, true);
    else feed.clear();
  }

  window.on('show', restore);
  window.on('restore', restore);
  page.on('did-finish-load', restore);
  window.once('closed', () => {
    window.off('show', restore);
    window.off('restore', restore);
    page.off('did-finish-load', restore);
    feed.clear();
  });
  return (status) => publish(status);
}
