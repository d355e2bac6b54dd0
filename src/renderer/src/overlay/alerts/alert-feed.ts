import {
  clearAlerts,
  dismissAlert,
  emptyAlertFeed,
  type OverlayAlert,
  type OverlayAlertFeed,
  releaseAlert,
} from '@/shared/overlay/overlay-alerts';
import { recheckPointer } from '../../hud/pointer-capture';
import { markNotificationRead } from '../../notifications/system-alerts';
import { externalValue } from '../../ui/hooks/external-value';
import { useStore } from '../../ui/hooks/use-store';

export const TIMER_ALERT_CATEGORY = 'timers';
export const TIMER_ALERT_ID_PREFIX = 'timer:';
export const HIDDEN_CUBE_ALERT_CATEGORY = 'hidden_cubes';
export const HIDDEN_CUBE_ALERT_ID_PREFIX = 'hidden-cube:';

/**
 * The alerts over the game. `announce` brings them in, or has the system tell of them while nobody
 * can see the overlay. Each gets a place on screen, at once or when its turn comes. Its card counts
 * its time down and is dismissed; once it has left, it is released, and the next one that waits
 * takes its place.
 */
const feed = externalValue<OverlayAlertFeed>(emptyAlertFeed());

export const { current: currentAlertFeed, subscribe: subscribeAlertFeed } = feed;

export function changeAlertFeed(change: (feed: OverlayAlertFeed) => OverlayAlertFeed) {
  feed.set(change(feed.current()));
}

/** Then no card may move away from it, where its press would be another one's. */
export function pointerAtCards(): boolean {
  return document.querySelector('[data-alert-cards]:hover') !== null;
}

export function useAlertFeed(): OverlayAlertFeed {
  return useStore(feed);
}

/** No notification stands behind these. */
export function raisedByOverlay({ category }: Pick<OverlayAlert, 'category'>): boolean {
  return category === TIMER_ALERT_CATEGORY || category === HIDDEN_CUBE_ALERT_CATEGORY;
}

const readOnCard = new WeakSet<OverlayAlert>();

export function markAlertRead(alert: OverlayAlert) {
  if (alert.preview || raisedByOverlay(alert)) return;
  readOnCard.add(alert);
  markNotificationRead(alert.id);
}

/** Whether its own card marked it read. Such a card still shows what came of the player's answer. */
export function isReadOnCard(notificationId: string): boolean {
  return feed.current().shown.some((alert) => alert.id === notificationId && readOnCard.has(alert));
}

/** Has the alert leave; its card goes once it has done so. */
export function dismiss(id: string) {
  changeAlertFeed((alerts) => dismissAlert(alerts, id));
}

/** Gives the slot of an alert that has left to the next one. */
export function release(id: string) {
  changeAlertFeed((alerts) => releaseAlert(alerts, id));
  // The pointer may have rested on the card, which is gone in a moment.
  setTimeout(recheckPointer);
}

export function clearAll() {
  for (const alert of feed.current().shown) if (!alert.leaving) markAlertRead(alert);
  changeAlertFeed(clearAlerts);
}

/** For when no card can be seen any more: by the time the overlay is back, they are old news. */
export function dropCards() {
  changeAlertFeed((alerts) => ({ ...alerts, shown: [], waiting: [] }));
}
