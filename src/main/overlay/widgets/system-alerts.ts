import { type BrowserWindow, Notification } from 'electron';
import type { FactStore } from '@/main/overlay/facts';
import { plainNotification } from '@/main/system/notify';
import { hasLivePage } from '@/main/system/page-push';
import type { AppDestination } from '@/shared/app-destination';
import type { SystemAlert } from '@/shared/overlay/overlay-requests';

const MAX_LIVE_NOTIFICATIONS = 20;

interface SystemAlertOptions {
  mainWindow(): BrowserWindow | null;
  openInApp(destination: AppDestination): void;
  recordFeatureUse(use: { feature: string; action: string }): void;
  /** The player has answered the alert with this id. */
  opened(notificationId: string): void;
}

/** Shows the stage's alerts through the system, for players who don't see the stage. */
export function createSystemAlerts(facts: FactStore, options: SystemAlertOptions) {
  /** A notification that nothing refers to is collected, and its click goes nowhere. */
  const live = new Set<Notification>();

  function playerIsInMainWindow() {
    const window = options.mainWindow();
    return hasLivePage(window) && window.isVisible() && window.isFocused();
  }

  /** Answers whether the player is told. */
  function show({ notificationId, title, body, silent, destination }: SystemAlert): boolean {
    const { systemNotifications, alertSound } = facts.now().settings;
    if (!systemNotifications || !Notification.isSupported() || playerIsInMainWindow()) return false;
    const notification = plainNotification({
      title,
      body,
      // The stage plays the player's own sound; without one, the system's takes its place.
      silent: silent ?? alertSound !== 'off',
    });
    notification.on('click', () => {
      live.delete(notification);
      options.recordFeatureUse({ feature: 'system_notification', action: 'opened' });
      options.openInApp(destination);
      options.opened(notificationId);
    });
    notification.on('failed', (_event, error) => {
      live.delete(notification);
      console.warn('[overlay] system notification failed', error);
    });
    live.add(notification);
    const [oldest] = live;
    if (oldest && live.size > MAX_LIVE_NOTIFICATIONS) live.delete(oldest);
    notification.show();
    options.recordFeatureUse({ feature: 'system_notification', action: 'shown' });
    return true;
  }

  return {
    show,
    /** The system goes on listing them, for whoever sits there next. */
    clear(): void {
      for (const notification of live) notification.close();
      live.clear();
    },
  };
}
