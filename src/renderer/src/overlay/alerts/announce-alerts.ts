import { type OverlayAlert, showAlerts } from '@/shared/overlay/overlay-alerts';
import { MAX_NOTIFICATION_ID_LENGTH, type SystemAlert } from '@/shared/overlay/overlay-requests';
import { currentFollowedCharacterId, overlayStatus } from '../../hud/overlay-state';
import { alertText, systemAlert, tellSystem } from '../../notifications/system-alerts';
import type { TimerAlertSound } from '../../timers/timer-alert-preferences';
import { playAlertSound } from '../../ui/alert-sound';
import { changeAlertFeed, dismiss, pointerAtCards, raisedByOverlay } from './alert-feed';

export interface Announcement {
  alert: OverlayAlert;
  sound: TimerAlertSound;
}

function playEach(announcements: readonly Announcement[]) {
  const { alertSound, alertVolume } = overlayStatus.current().settings;
  for (const sound of new Set(announcements.map((announcement) => announcement.sound)))
    playAlertSound(sound === 'default' ? alertSound : sound, alertVolume);
}

/** The same alert for the system to show. */
function ownSystemAlert(alert: OverlayAlert): SystemAlert {
  return {
    // That of a hidden cube can be longer. Its prefix is all that matters once it comes back.
    notificationId: alert.id.slice(0, MAX_NOTIFICATION_ID_LENGTH),
    title: alert.title,
    body: alertText(alert),
    silent: true,
    destination: { kind: 'overlay-settings' },
  };
}

/** Has the system tell of an alert whose card nobody can see, if that is wanted; says whether it did. */
async function tellOutside(alert: OverlayAlert): Promise<boolean> {
  if (!overlayStatus.current().settings.systemNotifications) return false;
  const { showSystemAlert } = window.bvOverlay;
  return raisedByOverlay(alert)
    ? tellSystem(ownSystemAlert(alert), showSystemAlert, '[overlay] timer alert failed')
    : tellSystem(
        systemAlert(alert, currentFollowedCharacterId()),
        showSystemAlert,
        '[overlay] system alert failed',
      );
}

/** Shows alerts over the game, or through the system while the overlay can't be seen. */
export async function announce(announcements: readonly Announcement[]) {
  if (announcements.length === 0) return;
  const alerts = announcements.map(({ alert }) => alert);
  if (overlayStatus.current().visible) {
    changeAlertFeed((feed) => showAlerts(feed, alerts, pointerAtCards()));
    playEach(announcements);
    return;
  }
  const shown = await Promise.all(alerts.map(tellOutside));
  playEach(announcements.filter((_, index) => shown[index]));
}

/** For an alert that waited for its turn, which may come when nobody can see the card any more. */
export async function tellUnseen(alert: OverlayAlert) {
  if (overlayStatus.current().visible) return;
  if (await tellOutside(alert)) dismiss(alert.id);
}
