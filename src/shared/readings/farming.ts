import { cleanList, isMoment, isRecord, isWholeBetween, NAME_MAX } from '../value-rules';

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
  return activeMs < FARMING_RATE_AFTER_MS ? null : (amount * 3_600_000) / activeMs;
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

function isItemId(value: unknown): value is number {
  return isWholeBetween(value, 1, MAX_ITEM_ID);
}

function isAmount(value: unknown): value is number {
  return isWholeBetween(value, 1, MAX_AMOUNT);
}

function lootGain(value: unknown): LootGain | null {
  if (!isRecord(value)) return null;
  const { itemId, amount, gainedAt } = value;
  if (!isItemId(itemId) || !isAmount(amount) || !isMoment(gainedAt)) return null;
  return { itemId, amount, gainedAt };
}

export function lootGains(input: unknown): LootGain[] | null {
  const gains = cleanList(input, MAX_GAINS, lootGain);
  return gains?.length ? gains : null;
}

function storedItem(value: unknown): FarmedItem | null {
  if (!isRecord(value)) return null;
  const { itemId, amount, pickups, lastAt } = value;
  if (!isItemId(itemId) || !isAmount(amount) || !isAmount(pickups) || !isMoment(lastAt)) {
    return null;
  }
  return { itemId, amount, pickups, lastAt };
}

export function storedItems(input: unknown): FarmedItem[] | null {
  return cleanList(input, MAX_ITEMS, storedItem);
}

function farmingCharacter(value: unknown): FarmingCharacter | null {
  if (!isRecord(value)) return null;
  const { name, serverId } = value;
  if (typeof name !== 'string' || name === '' || name.length > NAME_MAX) return null;
  if (serverId !== null && !isWholeBetween(serverId, 0, 65_535)) return null;
  return { name, serverId };
}

/** A session as the history keeps it, which is an ended one. */
export function storedFarmingSession(input: unknown): FarmingSession | null {
  if (!isRecord(input) || !isRecord(input.clock)) return null;
  const { startedAt } = input;
  const { state, activeMs, endedAt } = input.clock;
  if (state !== 'ended' || !isMoment(activeMs) || !isMoment(endedAt)) return null;
  if (!isMoment(startedAt) || endedAt < startedAt) return null;
  const items = storedItems(input.items);
  const character = farmingCharacter(input.character);
  if (!items || (!character && input.character !== null)) return null;
  return { character, clock: { state, activeMs, endedAt }, items, startedAt };
}
