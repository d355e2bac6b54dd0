import { aion2TrackedShopIds, aion2TrackedTicketIds } from '@/shared/aion2-allowances/catalog';
import { aion2EventWindows } from '@/shared/aion2-schedules/schedule';
import { elapsed } from '../clock';
import { cleanList, isRecord, isWholeBetween, NAME_MAX } from '../value-rules';

const COUNT_MAX = 10_000_000;
const ID_MAX = 4_294_967_295;
const XP_MAX = 100_000_000;
const ABYSS_POINTS_MAX = 1_000_000_000;
/** 366 days. */
const TIME_LEFT_MAX = 31_622_400_000;
const EPOCH_MIN = 1_672_531_200_000;
const EPOCH_MAX = 4_200_000_000_000;
const LIST_MAX = 1000;
const TRACKS_MAX = 8;
const ROSTER_MAX = 40;
/** Values that stay the same are told again after this long. */
const REREAD_MS = 300_000;

export interface AllowanceProfile {
  serverId: number;
  name: string;
  classId?: string;
  level?: number;
  itemLevel?: number;
  lastOnlineAt?: number;
}

interface Read {
  readAt: number;
}

export interface TicketReading extends Read {
  id: number;
  count: number;
  /** Held beyond the regular count. */
  bonus: number;
  timeLeftMs?: number;
}

export interface DaevaPassTrack extends Read {
  passId: number;
  weekXp: number;
  totalXp: number;
}

export interface ShopPurchase extends Read {
  id: number;
  bought: number;
  /** When the game forgets what was bought. */
  resetAt: number;
}

export interface AllowanceReadings {
  tickets?: TicketReading[];
  daevaPass?: DaevaPassTrack[];
  shopPurchases?: ShopPurchase[];
  kinahToday?: { amount: number } & Read;
  abyssPointsWeek?: { points: number; limit: number } & Read;
  dailyMissions?: { taken: number } & Read;
  /** `endsAt` is null without a membership. */
  membership?: { endsAt: number | null } & Read;
}

export interface OwnAllowances {
  profile: AllowanceProfile;
  readings: AllowanceReadings;
}

type Fields = Record<string, unknown>;

function isCount(value: unknown, most = COUNT_MAX): value is number {
  return isWholeBetween(value, 0, most);
}

/** Stricter than elsewhere: the game sends zeros and seconds where it has no time to tell. */
function isTime(value: unknown): value is number {
  return isWholeBetween(value, EPOCH_MIN, EPOCH_MAX);
}

function characterName(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value.length <= NAME_MAX &&
    value.trim() !== '' &&
    !/[\u0000-\u001f\u007f]/.test(value)
  );
}

export function allowanceProfile(input: unknown): AllowanceProfile | null {
  if (!isRecord(input)) return null;
  const { serverId, name, classId, level, itemLevel, lastOnlineAt } = input;
  if (!isWholeBetween(serverId, 1, 65_535) || !characterName(name)) return null;
  const profile: AllowanceProfile = { serverId, name };
  if (classId !== undefined) {
    if (typeof classId !== 'string' || !/^[a-z]{1,32}$/.test(classId)) return null;
    profile.classId = classId;
  }
  if (level !== undefined) {
    if (!isWholeBetween(level, 1, 99)) return null;
    profile.level = level;
  }
  if (itemLevel !== undefined) {
    if (!isWholeBetween(itemLevel, 1, 100_000)) return null;
    profile.itemLevel = itemLevel;
  }
  if (lastOnlineAt !== undefined) {
    if (!isTime(lastOnlineAt)) return null;
    profile.lastOnlineAt = lastOnlineAt;
  }
  return profile;
}

export function ticket(input: unknown): TicketReading | null {
  if (!isRecord(input)) return null;
  const { id, count, bonus, timeLeftMs, readAt } = input;
  if (!isWholeBetween(id, 1, ID_MAX) || !isCount(count) || !isCount(bonus)) return null;
  if (!isTime(readAt)) return null;
  if (timeLeftMs === undefined) return { id, count, bonus, readAt };
  return isCount(timeLeftMs, TIME_LEFT_MAX) ? { id, count, bonus, timeLeftMs, readAt } : null;
}

export function purchase(input: unknown): ShopPurchase | null {
  if (!isRecord(input)) return null;
  const { id, bought, resetAt, readAt } = input;
  if (!isWholeBetween(id, 1, ID_MAX) || !isCount(bought, 10_000)) return null;
  return isTime(resetAt) && isTime(readAt) ? { id, bought, resetAt, readAt } : null;
}

export function track(input: unknown): DaevaPassTrack | null {
  if (!isRecord(input)) return null;
  const { passId, weekXp, totalXp, readAt } = input;
  if (!isWholeBetween(passId, 1, ID_MAX) || !isCount(totalXp, XP_MAX)) return null;
  return isCount(weekXp, totalXp) && isTime(readAt) ? { passId, weekXp, totalXp, readAt } : null;
}

/** A part with one value: undefined when it wasn't read, null when it is out of order. */
export function part<Value extends object>(
  readings: Fields,
  name: string,
  fields: (value: Fields) => Value | null,
): (Value & Read) | null | undefined {
  const value = readings[name];
  if (value === undefined) return undefined;
  if (!isRecord(value) || !isTime(value.readAt)) return null;
  const clean = fields(value);
  return clean && { ...clean, readAt: value.readAt };
}

function list<Entry>(
  readings: Fields,
  name: string,
  most: number,
  clean: (entry: unknown) => Entry | null,
): Entry[] | null | undefined {
  return readings[name] === undefined ? undefined : cleanList(readings[name], most, clean);
}

/** The parts in their fixed order: records are compared by their JSON text. */
function inOrder(readings: AllowanceReadings): AllowanceReadings {
  const { tickets, daevaPass, shopPurchases } = readings;
  const { kinahToday, abyssPointsWeek, dailyMissions, membership } = readings;
  return {
    ...(tickets && { tickets }),
    ...(daevaPass && { daevaPass }),
    ...(shopPurchases && { shopPurchases }),
    ...(kinahToday && { kinahToday }),
    ...(abyssPointsWeek && { abyssPointsWeek }),
    ...(dailyMissions && { dailyMissions }),
    ...(membership && { membership }),
  };
}

export function allowanceReadings(input: unknown): AllowanceReadings | null {
  if (!isRecord(input)) return null;
  const tickets = list(input, 'tickets', LIST_MAX, ticket);
  const daevaPass = list(input, 'daevaPass', TRACKS_MAX, track);
  const shopPurchases = list(input, 'shopPurchases', LIST_MAX, purchase);
  const kinahToday = part(input, 'kinahToday', ({ amount }) =>
    isCount(amount, 1_000_000) ? { amount } : null,
  );
  const abyssPointsWeek = part(input, 'abyssPointsWeek', ({ points, limit }) =>
    isWholeBetween(limit, 1, ABYSS_POINTS_MAX) && isCount(points, limit) ? { points, limit } : null,
  );
  const dailyMissions = part(input, 'dailyMissions', ({ taken }) =>
    isCount(taken, 20) ? { taken } : null,
  );
  const membership = part(input, 'membership', ({ endsAt }) =>
    endsAt === null || isTime(endsAt) ? { endsAt } : null,
  );
  if (tickets === null || daevaPass === null || shopPurchases === null) return null;
  if (kinahToday === null || abyssPointsWeek === null) return null;
  if (dailyMissions === null || membership === null) return null;
  return inOrder({
    tickets: tickets?.filter(({ id }) => aion2TrackedTicketIds.has(id)),
    daevaPass,
    shopPurchases: shopPurchases?.filter(({ id }) => aion2TrackedShopIds.has(id)),
    kinahToday,
    abyssPointsWeek,
    dailyMissions,
    membership,
  });
}

export function ownAllowances(input: unknown): OwnAllowances | null {
  if (!isRecord(input)) return null;
  const profile = allowanceProfile(input.profile);
  const readings = allowanceReadings(input.readings);
  return profile && readings && { profile, readings };
}

/** The account's characters. */
export function ownRoster(input: unknown): AllowanceProfile[] | null {
  const profiles = cleanList(input, ROSTER_MAX, allowanceProfile);
  return profiles?.length ? profiles : null;
}

/** One entry for each key, the one read later; of two read at the same time, the new one. */
function newestByKey<Entry extends Read>(
  known: Entry[] | undefined,
  next: Entry[] | undefined,
  keyOf: (entry: Entry) => number,
): Entry[] | undefined {
  if (!next) return known;
  const entries = new Map<number, Entry>();
  for (const entry of [...(known ?? []), ...next]) {
    const held = entries.get(keyOf(entry));
    if (!held || held.readAt <= entry.readAt) entries.set(keyOf(entry), entry);
  }
  return [...entries.values()].sort((one, other) => keyOf(one) - keyOf(other));
}

function newest<Part extends Read>(known: Part | undefined, next: Part | undefined) {
  return known && (!next || known.readAt > next.readAt) ? known : next;
}

const idOf = ({ id }: { id: number }) => id;
const passIdOf = ({ passId }: DaevaPassTrack) => passId;

export function mergeAllowanceReadings(
  known: AllowanceReadings,
  next: AllowanceReadings,
): AllowanceReadings {
  return inOrder({
    tickets: newestByKey(known.tickets, next.tickets, idOf),
    daevaPass: newestByKey(known.daevaPass, next.daevaPass, passIdOf),
    shopPurchases: newestByKey(known.shopPurchases, next.shopPurchases, idOf),
    kinahToday: newest(known.kinahToday, next.kinahToday),
    abyssPointsWeek: newest(known.abyssPointsWeek, next.abyssPointsWeek),
    dailyMissions: newest(known.dailyMissions, next.dailyMissions),
    membership: newest(known.membership, next.membership),
  });
}

/** The values as text without their read times, and these times in the same order. */
function valuesAndTimes(readings: AllowanceReadings) {
  const times: number[] = [];
  // Merging with nothing sorts the lists, so that the same entries meet.
  const sorted = mergeAllowanceReadings({}, readings);
  const values = JSON.stringify(sorted, (key, value) => {
    if (key !== 'readAt') return value;
    times.push(value);
    return undefined;
  });
  return { values, times };
}

/**
 * Whether the game reset something between two times. A reading doesn't tell which client's clock
 * it follows, so any client's reset counts. Every weekly reset is also a daily one.
 */
function resetBetween(one: number, other: number) {
  const [from, to] = one < other ? [one, other] : [other, one];
  return (['eu', 'kr', 'tw'] as const).some((region) => {
    const [reset] = aion2EventWindows(region, 'daily-reset', from, 1);
    return reset !== undefined && reset.start <= to;
  });
}

/** Whether `next` says nothing new beyond having been read again lately. */
export function allowanceRereadOnly(
  previous: AllowanceReadings,
  next: AllowanceReadings,
  now: number,
): boolean {
  if (JSON.stringify(previous) === JSON.stringify(next)) return true;
  const before = valuesAndTimes(previous);
  const after = valuesAndTimes(next);
  if (before.values !== after.values) return false;
  if (before.times.length === 0 || before.times.length !== after.times.length) return false;
  if (elapsed(Math.max(...before.times), now) >= REREAD_MS) return false;
  return before.times.every((time, index) => {
    const again = after.times[index]!;
    return time === again || !resetBetween(time, again);
  });
}
