import { MINUTE_MS } from '../clock';

/** Where a notification leads. The ids and the page belong to kinds that need them. */
export interface NotificationDestination {
  kind: string;
  activityId?: string;
  auctionId?: string;
  lootRollId?: string;
  guildId?: string;
  page?: string;
}

/** A notification of the account's inbox. Times are epoch milliseconds. */
export interface InboxNotification {
  id: string;
  category: string;
  kind: string;
  title: string;
  body: string;
  createdAt: number;
  readAt: number | null;
  destination: NotificationDestination;
  scope: { characterId?: string; characterName?: string; guildName?: string };
}

/** A card over the game. */
export interface OverlayAlert {
  /** The notification's id; alerts of the overlay itself have a prefix, such as "timer:". */
  readonly id: string;
  /** The notification's category, or "timers" or "hidden_cubes". */
  readonly category: string;
  readonly kind: string;
  readonly title: string;
  readonly body: string;
  readonly createdAt: number;
  readonly destination: NotificationDestination;
  /** The character and guild that it is about. */
  readonly context: string | null;
  readonly scopeCharacterId: string | null;
  /** On its way out. It keeps its slot until it is released. */
  readonly leaving: boolean;
  /** A sample, which is never marked read. */
  readonly preview: boolean;
}

/** The alerts of one overlay window. An alert is either shown or waiting, never both. */
export interface OverlayAlertFeed {
  /** The inbox was read once: what is new from then on becomes an alert. */
  readonly seeded: boolean;
  /** Every notification that was taken in, whatever became of it. */
  readonly seen: ReadonlySet<string>;
  /** The first one is nearest to the stack's corner. */
  readonly shown: readonly OverlayAlert[];
  /** First in, first out; empty while a slot is free. */
  readonly waiting: readonly OverlayAlert[];
}

const SLOTS = 3;
const FRESH_MS = 15 * MINUTE_MS;

export function emptyAlertFeed(): OverlayAlertFeed {
  return { seeded: false, seen: new Set(), shown: [], waiting: [] };
}

/** The character and the guild of a notification, as far as they are named. */
export function notificationContext({ scope }: Pick<InboxNotification, 'scope'>): string | null {
  return [scope.characterName, scope.guildName].filter(Boolean).join(' · ') || null;
}

export function isCraftingPage({ kind, page }: NotificationDestination): boolean {
  return kind === 'guild_page' && (page === 'crafting' || page === 'crafter_hub');
}

export function overlayAlert(notification: InboxNotification): OverlayAlert {
  const { id, category, kind, title, body, createdAt, destination, scope } = notification;
  return {
    id,
    category,
    kind,
    title,
    body,
    createdAt,
    destination,
    context: notificationContext(notification),
    scopeCharacterId: scope.characterId ?? null,
    leaving: false,
    preview: false,
  };
}

function leave(alert: OverlayAlert): OverlayAlert {
  return alert.leaving ? alert : { ...alert, leaving: true };
}

/**
 * Takes in the newest notifications. What was there before the first delivery, is read, or is older
 * than a quarter of an hour never becomes an alert.
 */
export function receiveInbox(
  feed: OverlayAlertFeed,
  notifications: readonly InboxNotification[],
  now: number,
): { feed: OverlayAlertFeed; arrived: OverlayAlert[] } {
  const seen = new Set(feed.seen);
  const arrived: OverlayAlert[] = [];
  for (const notification of notifications) {
    if (seen.has(notification.id)) continue;
    seen.add(notification.id);
    const { readAt, createdAt } = notification;
    if (feed.seeded && readAt === null && now - createdAt <= FRESH_MS) {
      arrived.push(overlayAlert(notification));
    }
  }
  const read = new Set(notifications.filter(({ readAt }) => readAt !== null).map(({ id }) => id));
  return {
    feed: {
      seeded: true,
      seen,
      shown: feed.shown.map((alert) => (read.has(alert.id) ? leave(alert) : alert)),
      waiting: feed.waiting.filter(({ id }) => !read.has(id)),
    },
    arrived,
  };
}

/**
 * Gives free slots to the oldest of the alerts and lets the others wait. New ones come first, which
 * moves the cards that are there, or last.
 */
export function showAlerts(
  feed: OverlayAlertFeed,
  alerts: readonly OverlayAlert[],
  last = false,
): OverlayAlertFeed {
  const present = new Set([...feed.shown, ...feed.waiting].map(({ id }) => id));
  const fresh = alerts
    .filter(({ id }) => !present.has(id))
    .sort((one, other) => one.createdAt - other.createdAt);
  if (fresh.length === 0) return feed;
  const free = Math.max(0, SLOTS - feed.shown.length);
  const next = fresh.slice(0, free);
  return {
    ...feed,
    shown: last ? [...feed.shown, ...next] : [...next.reverse(), ...feed.shown],
    waiting: [...feed.waiting, ...fresh.slice(free)],
  };
}

export function dismissAlert(feed: OverlayAlertFeed, id: string): OverlayAlertFeed {
  if (feed.waiting.some((alert) => alert.id === id)) {
    return { ...feed, waiting: feed.waiting.filter((alert) => alert.id !== id) };
  }
  if (!feed.shown.some((alert) => alert.id === id && !alert.leaving)) return feed;
  return { ...feed, shown: feed.shown.map((alert) => (alert.id === id ? leave(alert) : alert)) };
}

/** Frees the slot of an alert whose card is gone; the next in the queue takes it. */
export function releaseAlert(feed: OverlayAlertFeed, id: string): OverlayAlertFeed {
  if (!feed.shown.some((alert) => alert.id === id)) return feed;
  const [next, ...waiting] = feed.waiting;
  const rest = feed.shown.filter((alert) => alert.id !== id);
  return { ...feed, shown: next ? [...rest, next] : rest, waiting };
}

export function clearAlerts(feed: OverlayAlertFeed): OverlayAlertFeed {
  return { ...feed, shown: feed.shown.map(leave), waiting: [] };
}
