import type { PushChannel, Pushes } from '@/shared/channels';

/** Whoever can be sent something: a widget, or another window's page. */
export interface FeedDestination {
  /** Null when its page is gone. */
  senderId(): number | null;
  send<Channel extends PushChannel>(channel: Channel, ...payload: Pushes[Channel]): void;
}

/**
 * Tells windows how something stands. A window that doesn't draw it hears only of changes that show
 * in `hiddenKey`, and gets the rest in one piece when it is live again.
 */
export function widgetFeed<
  Channel extends PushChannel,
  Destination extends FeedDestination,
  Status = Pushes[Channel][0],
>(
  channel: Channel,
  hiddenKey: (status: Status) => string,
  live: (destination: Destination) => boolean,
) {
  type Payload = (destination: Destination) => Pushes[Channel][0];
  let latest: { key: string; payload: Payload } | null = null;
  let received = new WeakMap<Destination, string>();
  const behind = new Set<Destination>();

  function send(destination: Destination) {
    behind.delete(destination);
    if (!latest || destination.senderId() === null) return;
    const payload = [latest.payload(destination)] as unknown as Pushes[Channel];
    received.set(destination, latest.key);
    destination.send(channel, ...payload);
  }

  return {
    publish(
      status: Status,
      destinations: readonly (Destination | null | undefined)[],
      payload: Payload,
      force = false,
    ): void {
      const key = hiddenKey(status);
      latest = { key, payload };
      for (const destination of destinations) {
        if (!destination) continue;
        const canWait = !force && !live(destination) && received.get(destination) === key;
        if (canWait) behind.add(destination);
        else send(destination);
      }
    },

    /** Sends the latest status again, to windows that may have lost it. */
    resync(destinations: readonly (Destination | null | undefined)[]): void {
      for (const destination of destinations) if (destination) send(destination);
    },

    catchUp(): void {
      for (const destination of behind) {
        if (destination.senderId() === null) behind.delete(destination);
        else if (live(destination)) send(destination);
      }
    },

    clear(): void {
      latest = null;
      received = new WeakMap();
      behind.clear();
    },
  };
}
