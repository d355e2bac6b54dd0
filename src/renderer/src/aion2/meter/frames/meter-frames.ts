import { withHeldDetail } from '@/shared/aion2-combat/held-detail';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { type MeterTicker, meterTicker } from './meter-ticker';

type StatusWriter = (status: MeterStatus) => void;

interface MeterFramesOptions {
  ticker?: Pick<MeterTicker, 'subscribe'>;
  /** Runs something once, in time for the page's next frame. */
  frame?: (draw: () => void) => void;
}

export type MeterFrames = ReturnType<typeof createMeterFrames>;

function memberKeys(party: { members: { key: string }[] } | null) {
  return party?.members.map(({ key }) => key).join(',');
}

/** Two statuses of one shape differ only in their figures. */
export function meterShape(status: MeterStatus) {
  const { enabled, available, localTest, encounter, party, totals } = status;
  return [
    enabled,
    available,
    localTest,
    encounter?.state,
    encounter?.reason,
    party?.state,
    party?.source,
    memberKeys(party),
    memberKeys(totals.party),
    totals.revision,
  ].join('|');
}

/** What comes again unchanged with every status stays the same object. */
function withKnownReadings(known: MeterStatus, next: MeterStatus): MeterStatus {
  const kept = <Reading>(before: Reading, now: Reading) =>
    JSON.stringify(before) === JSON.stringify(now) ? before : now;
  return {
    ...next,
    resources: kept(known.resources, next.resources),
    ping: kept(known.ping, next.ping),
  };
}

/**
 * Takes in the pushed statuses. Writers, which move single elements, get the newest one on every
 * frame. Components see new figures only once a tick, but a new shape at once.
 */
export function createMeterFrames(
  initial: MeterStatus,
  {
    ticker = meterTicker,
    // Asking for a frame would make one, also when the writers then find nothing to change.
    frame = queueMicrotask,
  }: MeterFramesOptions = {},
) {
  const listeners = new Set<() => void>();
  const writers = new Set<StatusWriter>();
  let latest = initial;
  let shown = initial;
  let shownShape = meterShape(initial);
  let pending = false;
  let queued = false;
  let unfollow: (() => void) | undefined;

  function publish() {
    pending = false;
    shown = latest;
    shownShape = meterShape(shown);
    for (const listener of [...listeners]) listener();
  }

  function tick() {
    if (pending) return publish();
    unfollow?.();
    unfollow = undefined;
  }

  function draw() {
    queued = false;
    for (const write of [...writers]) write(latest);
  }

  return {
    /** The status that components show. */
    current: () => shown,
    /** The newest status. */
    latest: () => latest,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    /** A writer gets only what comes from now on: it starts with `latest` by itself. */
    onFrame(write: StatusWriter) {
      writers.add(write);
      return () => void writers.delete(write);
    },
    receive(status: MeterStatus) {
      latest = withKnownReadings(latest, withHeldDetail(latest, status));
      if (!queued && writers.size > 0) {
        queued = true;
        frame(draw);
      }
      if (unfollow && meterShape(status) === shownShape) {
        pending = true;
        return;
      }
      publish();
      unfollow ??= ticker.subscribe(tick);
    },
    update(change: (status: MeterStatus) => MeterStatus) {
      latest = change(latest);
      publish();
    },
  };
}
