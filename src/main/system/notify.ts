import { Notification } from 'electron';

/**
 * A notification that nothing refers to is collected, and its click goes nowhere. They stay after
 * they left the screen: Windows lists them for those who were playing.
 */
const clickable = new Set<Notification>();

/** Shows a system notification; false where the system has none. */
export function notify(title: string, body: string, onClick?: () => void): boolean {
  if (!Notification.isSupported()) return false;
  const notification = new Notification({ title, body });
  if (onClick) {
    clickable.add(notification);
    notification.on('click', () => {
      clickable.delete(notification);
      onClick();
    });
  }
  notification.show();
  return true;
}
