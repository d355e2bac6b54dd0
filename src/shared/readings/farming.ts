import { HOUR_MS } from '../clock';
import {
  every,
  maybe,
  named,
  nullOr,
  oneOf,
  record,
  some,
  textUpTo,
  where,
  whole,
  wholeMoment,
} from '../readers';
import { NAME_MAX } from '../value-rules';

const MAX_ITEMS = 500;
const MAX_GAINS = 512;
const MAX_AMOUNT = 1_000_000_000_000;
const MAX_ITEM_ID = 4_294_967_295;

/** The game's money; bound kina can't be traded, but buys the same. */
export const KINA_ITEM_ID = 930_100_031;
export const BOUND_KINA_ITEM_ID = 930_100_001;

/** How long a session must have run before an hourly rate says anything. */
export const FARMING_RATE_AFTER_MS = 60_000;

export interface LootGain {
  itemId: number;
  amount: number;
  gainedAt: number;
}

export interface FarmedItem {
  itemId: number;
  amount: number;
  pickups: number;
  /** When the last of it was gained. */
  lastAt: number;
}

/** `activeMs` is the active time up to the clock's last change. */
export type FarmingClock =
  | { state: 'running'; activeMs: number; since: number }
  | { state: 'paused'; activeMs: number }
  | { state: 'ended'; activeMs: number; endedAt: number };

export interface FarmingCharacter {
  name: string;
  serverId: number | null;
}

export interface FarmingSession {
  character: FarmingCharacter | null;
  clock: FarmingClock;
  /** By their first appearance, newest first. */
  items: FarmedItem[];
  /** Identifies the session. */
  startedAt: number;
}

export const FARMING_COMMANDS = ['start', 'pause', 'resume', 'end'] as const;

export type FarmingCommand = (typeof FARMING_COMMANDS)[number];

export function farmingActiveMs({ clock }: Pick<FarmingSession, 'clock'>, now: number) {
  return clock.activeMs + (clock.state === 'running' ? Math.max(0, now - clock.since) : 0);
}

export function startedFarmingSession(
  character: FarmingCharacter | null,
  now: number,
): FarmingSession {
  return {
    character,
    clock: { state: 'running', activeMs: 0, since: now },
    items: [],
    startedAt: now,
  };
}

export function pausedFarmingSession(session: FarmingSession, now: number): FarmingSession {
  if (session.clock.state !== 'running') return session;
  return { ...session, clock: { state: 'paused', activeMs: farmingActiveMs(session, now) } };
}

export function resumedFarmingSession(session: FarmingSession, now: number): FarmingSession {
  if (session.clock.state !== 'paused') return session;
  return {
    ...session,
    clock: { state: 'running', activeMs: session.clock.activeMs, since: now },
  };
}

export function endedFarmingSession(session: FarmingSession, now: number): FarmingSession {
  if (session.clock.state === 'ended') return session;
  // A system clock that was set back must not end a session before it began.
  const endedAt = Math.max(now, session.startedAt);
  return {
    ...session,
    clock: { state: 'ended', activeMs: farmingActiveMs(session, now), endedAt },
  };
}

/** The session with what was looted while its clock ran. */
export function farmingSessionAfterGains(
  session: FarmingSession,
  gains: LootGain[],
): FarmingSession {
  const { clock } = session;
  if (clock.state !== 'running') return session;
  const counted = gains.filter((gain) => gain.gainedAt >= clock.since);
  if (counted.length === 0) return session;
  let items = session.items.slice();
  for (const { itemId: gained, amount, gainedAt: lastAt } of counted) {
    const itemId = gained === BOUND_KINA_ITEM_ID ? KINA_ITEM_ID : gained;
    const place = items.findIndex((item) => item.itemId === itemId);
    const held = items[place];
    if (held) {
      items[place] = {
        itemId,
        amount: Math.min(MAX_AMOUNT, held.amount + amount),
        pickups: held.pickups + 1,
        lastAt,
      };
    } else {
      items = [{ itemId, amount, pickups: 1, lastAt }, ...items].slice(0, MAX_ITEMS);
    }
  }
  return { ...session, items };
}

/** An amount per hour; null while the session is too young for one. */
export function farmingRate(amount: number, activeMs: number): number | null {
  return activeMs < FARMING_RATE_AFTER_MS ? null : (amount * HOUR_MS) / activeMs;
}

/** An hourly rate, or how long it takes until there is one. */
export type FarmingRateReading =
  { kind: 'none' } | { kind: 'rate'; perHour: number } | { kind: 'waiting'; remainingMs: number };

export function farmingRateReading(
  amount: number | null,
  activeMs: number,
  state: FarmingClock['state'],
): FarmingRateReading {
  const perHour = amount === null ? null : farmingRate(amount, activeMs);
  if (perHour !== null) return { kind: 'rate', perHour };
  if (amount === null || state === 'ended') return { kind: 'none' };
  return { kind: 'waiting', remainingMs: FARMING_RATE_AFTER_MS - activeMs };
}

/** Since when nothing has been looted, and the player wasn't at the window; null while that doesn't count. */
export function farmingIdleSince(
  session: FarmingSession | null,
  shownAt: number,
  { hovered, lastAt }: { hovered: boolean; lastAt: number | null },
): number | null {
  if (session?.clock.state !== 'running' || hovered) return null;
  const lootedAt = session.items.map((item) => item.lastAt);
  return Math.max(session.clock.since, shownAt, lastAt ?? 0, ...lootedAt);
}

interface FarmingHiding {
  afterLoot: 'hide' | 'fade';
  autoHideSeconds: number;
  fadedOpacity: number;
  hoverToShow: boolean;
}

/** What the farming window does after a while without loot. */
export function farmingAutoHideChoice(preferences: FarmingHiding) {
  const { afterLoot, autoHideSeconds, fadedOpacity, hoverToShow } = preferences;
  return {
    hosted: true,
    delaySeconds: autoHideSeconds,
    fadedOpacity: afterLoot === 'fade' ? fadedOpacity : null,
    hoverToShow,
  };
}

const itemId = whole(1, MAX_ITEM_ID);
const amount = whole(1, MAX_AMOUNT);

const gains = some(record({ itemId, amount, gainedAt: wholeMoment }), MAX_GAINS);

export const lootGains = maybe(named('gained loot', gains));

const items = every(record({ itemId, amount, pickups: amount, lastAt: wholeMoment }), MAX_ITEMS);
export const storedItems = maybe(named('farmed items', items));

/** A session as the history keeps it, which is an ended one. */
export const farmingSession = where(
  record({
    character: nullOr(
      record({
        name: where(textUpTo(NAME_MAX), (name) => name !== ''),
        serverId: nullOr(whole(0, 65_535)),
      }),
    ),
    clock: record({ state: oneOf('ended'), activeMs: wholeMoment, endedAt: wholeMoment }),
    items,
    startedAt: wholeMoment,
  }),
  ({ clock, startedAt }) => clock.endedAt >= startedAt,
);
export const storedFarmingSession = maybe(named('farming session', farmingSession));
