import { useEffectEvent } from 'react';
import { backendNow } from '@/shared/clock';
import { emptyAlertFeed, type OverlayAlert, receiveInbox } from '@/shared/overlay/overlay-alerts';
import { follow } from '../backend/door';
import { inbox } from '../backend/functions/notifications';
import { playAlertSound } from '../ui/alert-sound';
import { together } from '../ui/hooks/together';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { markNotificationRead, systemAlert, tellSystem } from './system-alerts';

const NEWEST = { paginationOpts: { numItems: 50, cursor: null } };

/**
 * Has the system tell of what comes into the inbox. While a game runs the overlay does so; without
 * one, it would need a page for this alone.
 */
export function InboxAlerts({ followedCharacterId }: { followedCharacterId: string | null }) {
  const tell = useEffectEvent(async (arrived: readonly OverlayAlert[]) => {
    const { showSystemAlert, getOverlayStatus } = window.bvVantor;
    const shown = await Promise.all(
      arrived
        .map((alert) => systemAlert(alert, followedCharacterId))
        .map((alert) => tellSystem(alert, showSystemAlert, '[inbox] system alert failed')),
    );
    if (!shown.includes(true)) return;
    const { settings } = await getOverlayStatus();
    playAlertSound(settings.alertSound, settings.alertVolume);
  });
  useMountEffect(() => {
    let feed = emptyAlertFeed();
    return together([
      follow(
        inbox.list,
        NEWEST,
        ({ rows }) => {
          const received = receiveInbox(feed, rows, backendNow());
          feed = received.feed;
          void tell(received.arrived);
        },
        (cause) => console.warn('[inbox] unavailable', cause),
      ),
      window.bvVantor.onAlertOpened(markNotificationRead),
    ]);
  });
  return null;
}
