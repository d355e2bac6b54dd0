import {
  type Aion2Allowance,
  aion2Allowances,
  aion2DaevaPassWeeklyLimits,
  type EarnedAllowance,
  type TicketAllowance,
} from '@/shared/aion2-allowances/catalog';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import { aion2EventWindows } from '@/shared/aion2-schedules/schedule';
import type {
  AllowanceProfile,
  AllowanceReadings,
  TicketReading,
} from '@/shared/readings/aion2-allowances';

/** Wasting: at its cap, so the next refill is lost. Open: to be used before the next reset. */
export type StandingStatus = 'available' | 'done' | 'wasting' | 'open';

/** What a character, or a server's characters together, have of an allowance now. */
export interface AllowanceStanding {
  allowance: Aion2Allowance;
  status: StandingStatus;
  /** Tickets left, milliseconds left, or the amount earned since the last reset. */
  value: number;
  /** Tickets held beyond the regular ones. */
  bonus: number;
  /** The cap or goal; 0 for time. */
  limit: number;
  /** Nobody read the value: a reset has passed since. */
  projected: boolean;
  readAt: number;
  resetsAt?: number;
}

export interface BoardCharacter {
  key: string;
  profile: AllowanceProfile;
  readings: AllowanceReadings;
}

export interface BoardCard {
  character: BoardCharacter;
  /** False for a character that is only known from the account's list. */
  read: boolean;
  standings: AllowanceStanding[];
}

export interface BoardEntry {
  standing: AllowanceStanding;
  /** Missing when all characters of the server share the allowance. */
  character?: BoardCharacter;
  serverId: number;
}

export interface BoardServer {
  serverId: number;
  standings: AllowanceStanding[];
}

export interface AllowanceBoard {
  servers: BoardServer[];
  characters: BoardCard[];
  /** Soonest reset first, as is `open`. */
  wasting: BoardEntry[];
  open: BoardEntry[];
}

type Period = EarnedAllowance['period'];

const RESET_EVENT = { day: 'daily-reset', week: 'weekly-reset' } as const;

/** How many resets lie after `from`, up to and with `to`; no more than the limit. */
function resetsBetween(
  region: Aion2ScheduleRegion,
  period: Period,
  from: number,
  to: number,
  limit = 8,
) {
  if (to <= from) return 0;
  const resets = aion2EventWindows(region, RESET_EVENT[period], from, limit);
  return resets.filter(({ start }) => start <= to).length;
}

function nextReset(region: Aion2ScheduleRegion, period: Period, now: number) {
  const [next] = aion2EventWindows(region, RESET_EVENT[period], now, 1);
  return next && { resetsAt: next.start };
}

interface EarnedReading {
  value: number;
  goal: number;
  readAt: number;
  projected: boolean;
  resetsAt?: number;
}

/** What was earned in the current period; null when it was never read. */
export function earnedReading(
  { source, goal, period }: EarnedAllowance,
  readings: AllowanceReadings,
  region: Aion2ScheduleRegion,
  now: number,
): EarnedReading | null {
  function since(amount: number, readAt: number, most = goal): EarnedReading {
    const projected = resetsBetween(region, period, readAt, now, 1) > 0;
    const value = projected ? 0 : amount;
    return { value, goal: most, readAt, projected, ...nextReset(region, period, now) };
  }

  switch (source.reading) {
    case 'kinahToday': {
      const { kinahToday: read } = readings;
      return read ? since(read.amount, read.readAt) : null;
    }
    case 'abyssPointsWeek': {
      const { abyssPointsWeek: read } = readings;
      return read ? since(read.points, read.readAt, read.limit || goal) : null;
    }
    case 'dailyMissions': {
      const { dailyMissions: read } = readings;
      return read ? since(read.taken, read.readAt) : null;
    }
    case 'daevaPass': {
      const tracks = (readings.daevaPass ?? []).flatMap(({ passId, weekXp, readAt }) => {
        const limit = aion2DaevaPassWeeklyLimits[passId];
        return limit === undefined ? [] : [since(weekXp, readAt, limit)];
      });
      const [first] = tracks;
      return first
        ? {
            ...first,
            value: tracks.reduce((sum, { value }) => sum + value, 0),
            goal: tracks.reduce((sum, track) => sum + track.goal, 0),
            readAt: Math.max(...tracks.map(({ readAt }) => readAt)),
            projected: tracks.some(({ projected }) => projected),
          }
        : null;
    }
    case 'shopPurchase': {
      const bought = readings.shopPurchases?.find(({ id }) => id === source.shopId);
      if (!bought) return null;
      const { readAt, resetAt } = bought;
      return resetAt <= now
        ? { value: 0, goal, readAt, projected: true, ...nextReset(region, period, now) }
        : { value: bought.bought, goal, readAt, projected: false, resetsAt: resetAt };
    }
  }
}

function ticketStanding(
  allowance: TicketAllowance,
  { count, bonus, readAt }: TicketReading,
  region: Aion2ScheduleRegion,
  now: number,
  member: boolean,
): AllowanceStanding {
  const { refill, cap, membershipCap } = allowance;
  const limit = (member && membershipCap) || cap;
  let passed = 0;
  let value = count;
  if (refill.every === 'week') {
    passed = resetsBetween(region, 'week', readAt, now, 1);
    if (passed > 0) value = refill.amount;
  } else if (refill.every === 'day') {
    passed = resetsBetween(region, 'day', readAt, now);
    value = Math.max(count, Math.min(limit, count + passed * refill.amount));
  }

  function status(): StandingStatus {
    if (refill.every !== 'week' && value >= limit) return 'wasting';
    if (value <= 0) return 'done';
    return refill.every === 'week' ? 'open' : 'available';
  }
  return {
    allowance,
    status: status(),
    value,
    bonus,
    limit,
    projected: passed > 0,
    readAt,
    // The game doesn't tell when its own clock refills next.
    ...(refill.every !== 'timer' && nextReset(region, refill.every, now)),
  };
}

/** Null when the readings say nothing of the allowance. `member`: the account's membership runs. */
export function aion2AllowanceStanding(
  allowance: Aion2Allowance,
  readings: AllowanceReadings,
  region: Aion2ScheduleRegion,
  now: number,
  member = false,
): AllowanceStanding | null {
  if (allowance.kind === 'earned') {
    const earned = earnedReading(allowance, readings, region, now);
    if (!earned) return null;
    const { goal, ...rest } = earned;
    const status = earned.value >= goal ? 'done' : 'open';
    return { allowance, status, bonus: 0, limit: goal, ...rest };
  }
  const ticket = readings.tickets?.find(({ id }) => id === allowance.ticketId);
  if (!ticket) return null;
  if (allowance.kind === 'ticket') return ticketStanding(allowance, ticket, region, now, member);
  const { timeLeftMs: value = 0, readAt } = ticket;
  const status = value > 0 ? 'available' : 'done';
  return { allowance, status, value, bonus: 0, limit: 0, projected: false, readAt };
}

function unlocked({ unlockLevel }: Aion2Allowance, { profile }: BoardCharacter) {
  return unlockLevel === undefined || profile.level === undefined || profile.level >= unlockLevel;
}

/** Of an allowance that the characters share: as the one saw it who was read last. */
export function latestReading(
  allowance: Aion2Allowance,
  characters: readonly BoardCharacter[],
  region: Aion2ScheduleRegion,
  now: number,
  member: boolean,
): AllowanceStanding | null {
  let latest: AllowanceStanding | null = null;
  for (const character of characters) {
    if (!unlocked(allowance, character)) continue;
    const next = aion2AllowanceStanding(allowance, character.readings, region, now, member);
    if (next && (!latest || next.readAt > latest.readAt)) latest = next;
  }
  return latest;
}

function hasReadings({ readings }: BoardCharacter) {
  return Object.values(readings).some((part) =>
    Array.isArray(part) ? part.length > 0 : part !== undefined,
  );
}

/** The latest reading counts for the whole account, also when it says that there is none. */
function membershipRuns(characters: readonly BoardCharacter[], now: number) {
  let latest: AllowanceReadings['membership'];
  for (const { readings } of characters) {
    const { membership } = readings;
    if (membership && (!latest || membership.readAt > latest.readAt)) latest = membership;
  }
  return (latest?.endsAt ?? 0) > now;
}

function inBoardOrder(characters: readonly BoardCharacter[]) {
  const online = ({ profile }: BoardCharacter) => profile.lastOnlineAt ?? 0;
  return characters.toSorted(
    (one, other) =>
      Number(hasReadings(other)) - Number(hasReadings(one)) ||
      online(other) - online(one) ||
      one.profile.name.localeCompare(other.profile.name),
  );
}

/** For sorting; what never resets comes last. */
export function bySoonestReset(one: AllowanceStanding, other: AllowanceStanding): number {
  const { resetsAt: first = Number.MAX_VALUE } = one;
  const { resetsAt: second = Number.MAX_VALUE } = other;
  return first - second;
}

interface BoardInput {
  characters: readonly BoardCharacter[];
  now: number;
  region: (serverId: number) => Aion2ScheduleRegion;
  /** The keys of allowances that nobody wants to see. */
  hidden?: ReadonlySet<string>;
}

const NOTHING_HIDDEN: ReadonlySet<string> = new Set();

export function aion2AllowanceBoard({
  characters,
  now,
  region,
  hidden = NOTHING_HIDDEN,
}: BoardInput): AllowanceBoard {
  const shown = aion2Allowances.filter(({ key }) => !hidden.has(key));
  const ordered = inBoardOrder(characters);
  const member = membershipRuns(characters, now);
  const entries: BoardEntry[] = [];

  const cards = ordered.map((character): BoardCard => {
    const { serverId } = character.profile;
    const standings = shown.flatMap((allowance) => {
      if (allowance.scope !== 'character' || !unlocked(allowance, character)) return [];
      const { readings } = character;
      return aion2AllowanceStanding(allowance, readings, region(serverId), now, member) ?? [];
    });
    entries.push(...standings.map((standing) => ({ standing, character, serverId })));
    return { character, read: hasReadings(character), standings };
  });

  const servers = [...new Set(ordered.map(({ profile }) => profile.serverId))].map((serverId) => {
    const there = ordered.filter(({ profile }) => profile.serverId === serverId);
    const standings = shown.flatMap((allowance) => {
      if (allowance.scope !== 'server') return [];
      return latestReading(allowance, there, region(serverId), now, member) ?? [];
    });
    entries.push(...standings.map((standing) => ({ standing, serverId })));
    return { serverId, standings };
  });

  const entriesThatAre = (status: StandingStatus) =>
    entries
      .filter(({ standing }) => standing.status === status)
      .sort((one, other) => bySoonestReset(one.standing, other.standing));
  return {
    servers,
    characters: cards,
    wasting: entriesThatAre('wasting'),
    open: entriesThatAre('open'),
  };
}

export interface OverviewRow {
  allowance: Aion2Allowance;
  /** One for each column; null where the character has no such allowance. */
  cells: (AllowanceStanding | null)[];
}

/** The characters side by side: one column for each that was read, one row for each allowance. */
export function aion2AllowanceOverview({ characters }: Pick<AllowanceBoard, 'characters'>) {
  const columns = characters.filter(({ read }) => read);
  const rows = aion2Allowances.flatMap((allowance): OverviewRow[] => {
    const cells = columns.map(
      ({ standings }) =>
        standings.find((standing) => standing.allowance.key === allowance.key) ?? null,
    );
    return cells.some(Boolean) ? [{ allowance, cells }] : [];
  });
  return { columns, rows };
}
