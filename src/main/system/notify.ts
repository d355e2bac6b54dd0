import { Notification, type NotificationConstructorOptions } from 'electron';

interface NotificationEvents {
  clicked?(): void;
  /** The player saw it. Systems drop without a word what they may not show. */
  shown?(): void;
}

/**
 * A notification that nothing refers to is collected, and its click goes nowhere. They stay after
 * they left the screen: Windows lists them for those who were playing.
 */
const live = new Set<Notification>();

/**
 * A notification that shows its texts as they are. Linux desktops may read markup in the body, and
 * would make links of what strangers have written.
 */
export function plainNotification(texts: NotificationConstructorOptions): Notification {
  if (process.platform !== 'linux') return new Notification(texts);
  return new Notification({ ...texts, body: texts.body?.replace(/[<&]/g, '$&\u200b') });
}

/** Hands a notification to the system; false where that has none. */
export function notify(
  title: string,
  body: string,
  { clicked, shown }: NotificationEvents = {},
): boolean {
  if (!Notification.isSupported()) return false;
  const notification = plainNotification({ title, body });
  live.add(notification);
  notification.on('click', () => {
    live.delete(notification);
    clicked?.();
  });
  notification.on('show', () => {
    if (!clicked) live.delete(notification);
    shown?.();
  });
  notification.on('failed', (_event, error) => {
    live.delete(notification);
    console.warn('[notification] not shown', error);
  });
  notification.show();
  return true;
}
