import { useSyncExternalStore } from 'react';
import type { AppDestination } from '@/shared/app-destination';
import {
  clearAlerts,
  dismissAlert,
  emptyAlertFeed,
  isCraftingPage,
  type OverlayAlert,
  type OverlayAlertFeed,
  releaseAlert,
} from '@/shared/overlay/overlay-alerts';
import type { SystemAlert } from '@/shared/overlay/overlay-requests';
import { send } from '../../backend/door';
import { inbox } from '../../backend/functions/notifications';
import { currentFollowedCharacterId, recheckPointer } from '../../hud/overlay-state';
import { externalValue } from '../../ui/hooks/external-value';

export const TIMER_ALERT_CATEGORY = 'timers';
export const TIMER_ALERT_ID_PREFIX = 'timer:';
export const HIDDEN_CUBE_ALERT_CATEGORY = 'hidden_cubes';
export const HIDDEN_CUBE_ALERT_ID_PREFIX = 'hidden-cube:';

const feed = externalValue<OverlayAlertFeed>(emptyAlertFeed());

export const { current: currentAlertFeed, subscribe: subscribeAlertFeed } = feed;

export function changeAlertFeed(change: (feed: OverlayAlertFeed) => OverlayAlertFeed) {
  feed.set(change(feed.current()));
}

export function useAlertFeed(): OverlayAlertFeed {
  return useSyncExternalStore(subscribeAlertFeed, currentAlertFeed);
}

/** No notification stands behind these. */
export function raisedByOverlay({ category }: Pick<OverlayAlert, 'category'>): boolean {
  return category === TIMER_ALERT_CATEGORY || category === HIDDEN_CUBE_ALERT_CATEGORY;
}

export function markNotificationRead(notificationId: string) {
  // The next answer of the inbox tells what came of it.
  send(inbox.markOneRead, { notificationId }).catch(() => {});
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

/** The place in the main window that the alert is about. */
export function alertTarget({
  destination,
}: Pick<OverlayAlert, 'destination'>): AppDestination | null {
  const { kind, activityId, lootRollId, auctionId, guildId } = destination;
  if (kind === 'activity' && activityId) return { kind, activityId };
  if (kind === 'loot_roll' && lootRollId) return { kind: 'loot', lootKind: 'roll', id: lootRollId };
  if (kind === 'auction' && auctionId) return { kind: 'loot', lootKind: 'auction', id: auctionId };
  if (isCraftingPage(destination) && guildId) return { kind: 'crafting-requests', guildId };
  return null;
}

export function alertOpensInApp(alert: Pick<OverlayAlert, 'destination'>): boolean {
  return alertTarget(alert) !== null;
}

/** The main window shows the followed character: what concerns another is only in the inbox. */
export function alertDestination(
  alert: Pick<OverlayAlert, 'destination' | 'scopeCharacterId'>,
): AppDestination {
  const { scopeCharacterId } = alert;
  const reachable = scopeCharacterId === null || scopeCharacterId === currentFollowedCharacterId();
  return (reachable && alertTarget(alert)) || { kind: 'notifications' };
}

export function alertText({ body, context }: Pick<OverlayAlert, 'body' | 'context'>): string {
  return context ? `${body}\n${context}` : body;
}

/** The same alert for the system to show. */
export function systemAlert(alert: OverlayAlert): SystemAlert {
  return {
    notificationId: alert.id,
    title: alert.title,
    body: alertText(alert),
    destination: alertDestination(alert),
  };
}
