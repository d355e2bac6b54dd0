import { Notification } from 'electron';

/** A notification that nothing refers to is collected, and its click goes nowhere. */
const shown = new Set<Notification>();

/** Shows a system notification; false where the system has none. */
export function notify(title: string, body: string, onClick?: () => void): boolean {
  if (!Notification.isSupported()) return false;
  const notification = new Notification({ title, body });
  const forget = () => void shown.delete(notification);
  shown.add(notification);
  notification.on('close', forget);
  notification.on('click', () => {
    forget();
    onClick?.();
  });
  notification.show();
  return true;
}
