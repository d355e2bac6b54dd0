import type { AppDestination } from '@/shared/app-destination';
import { isCraftingPage, type OverlayAlert } from '@/shared/overlay/overlay-alerts';
import type { SystemAlert } from '@/shared/overlay/overlay-requests';
import { send } from '../backend/door';
import { inbox } from '../backend/functions/notifications';

/** The place in the main window that the alert is about. */
export function alertTarget({
  destination,
}: Pick<OverlayAlert, 'destination'>): AppDestination | null {
  const { kind, activityId, lootRollId, auctionId, guildId } = destination;
  if (kind === 'activity' && activityId) return { kind, activityId };
  if (kind === 'loot_roll' && lootRollId)
    return { kind: 'loot', lootKind: 'roll', id: lootRollId, guildId };
  if (kind === 'auction' && auctionId)
    return { kind: 'loot', lootKind: 'auction', id: auctionId, guildId };
  if (isCraftingPage(destination) && guildId) return { kind: 'crafting-requests', guildId };
  return null;
}

export function alertOpensInApp(alert: Pick<OverlayAlert, 'destination'>): boolean {
  return alertTarget(alert) !== null;
}

/** The main window shows the followed character: what concerns another is only in the inbox. */
export function alertDestination(
  alert: Pick<OverlayAlert, 'destination' | 'scopeCharacterId'>,
  followedCharacterId: string | null,
): AppDestination {
  const { scopeCharacterId } = alert;
  const reachable = scopeCharacterId === null || scopeCharacterId === followedCharacterId;
  return (reachable && alertTarget(alert)) || { kind: 'notifications' };
}

/** The next answer of the inbox tells what came of it. */
export function markNotificationRead(notificationId: string) {
  send(inbox.markOneRead, { notificationId }).catch(() => {});
}

export function alertText({ body, context }: Pick<OverlayAlert, 'body' | 'context'>): string {
  return context ? `${body}\n${context}` : body;
}

/** The same alert for the system to show. */
export function systemAlert(alert: OverlayAlert, followedCharacterId: string | null): SystemAlert {
  return {
    notificationId: alert.id,
    title: alert.title,
    body: alertText(alert),
    destination: alertDestination(alert, followedCharacterId),
  };
}

/** Tells whether the system has shown it. */
export async function tellSystem(
  alert: SystemAlert,
  show: (alert: SystemAlert) => Promise<boolean>,
  failure: string,
): Promise<boolean> {
  try {
    return await show(alert);
  } catch (cause) {
    console.warn(failure, cause);
    return false;
  }
}
