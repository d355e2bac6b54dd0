import { backendNow } from '@/shared/clock';
import {
  emptyAlertFeed,
  type InboxNotification,
  receiveInbox,
} from '@/shared/overlay/overlay-alerts';
import { follow } from '../../backend/door';
import { inbox } from '../../backend/functions/notifications';
import { markNotificationRead } from '../../notifications/system-alerts';
import { together } from '../../ui/hooks/together';
import {
  changeAlertFeed,
  currentAlertFeed,
  HIDDEN_CUBE_ALERT_ID_PREFIX,
  isReadOnCard,
  TIMER_ALERT_ID_PREFIX,
} from './alert-feed';
import { announce } from './announce-alerts';

const INBOX_PAGE_SIZE = 50;

function receive(notifications: readonly InboxNotification[]) {
  const news = notifications.filter(({ id }) => !isReadOnCard(id));
  // What the first answer holds is no news to this page, and the main window's to tell.
  if (!currentAlertFeed().seeded) window.bvOverlay.inboxFollowed(notifications.map(({ id }) => id));
  const { feed, arrived } = receiveInbox(currentAlertFeed(), news, backendNow());
  changeAlertFeed(() => feed);
  void announce(arrived.map((alert) => ({ alert, sound: 'default' })));
}

/** Makes alerts of what comes into the account's inbox, until it is stopped. */
export function followInbox(): () => void {
  return together([
    follow(
      inbox.list,
      { paginationOpts: { numItems: INBOX_PAGE_SIZE, cursor: null } },
      ({ rows }) => receive(rows),
      (cause) => console.warn('[overlay] inbox unavailable', cause),
    ),
    window.bvOverlay.onAlertOpened((id) => {
      const own = [TIMER_ALERT_ID_PREFIX, HIDDEN_CUBE_ALERT_ID_PREFIX];
      if (!own.some((prefix) => id.startsWith(prefix))) markNotificationRead(id);
    }),
    () => changeAlertFeed(emptyAlertFeed),
  ]);
}
