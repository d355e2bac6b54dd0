import { aion2TrackedShopIds, aion2TrackedTicketIds } from '@/shared/aion2-allowances/catalog';
import { aion2EventWindows } from '@/shared/aion2-schedules/schedule';
import { elapsed } from '../clock';
import {
  every,
  lineUpTo,
  made,
  matching,
  maybe,
  named,
  nullOr,
  type Read,
  type Reader,
  record,
  some,
  undefinedOr,
  where,
  whole,
} from '../readers';
import { NAME_MAX } from '../value-rules';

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

const count = whole(0, COUNT_MAX);
const id = whole(1, ID_MAX);
/** Stricter than elsewhere: the game sends zeros and seconds where it has no time to tell. */
const time = whole(EPOCH_MIN, EPOCH_MAX);

const profile = record({
  serverId: whole(1, 65_535),
  name: where(lineUpTo(NAME_MAX), (name) => name.trim() !== ''),
  classId: undefinedOr(matching(/^[a-z]{1,32}$/)),
  level: undefinedOr(whole(1, 99)),
  itemLevel: undefinedOr(whole(1, 100_000)),
  lastOnlineAt: undefinedOr(time),
});
export type AllowanceProfile = Read<typeof profile>;
export const allowanceProfile = maybe(named('character profile', profile));

const ticketReading = record({
  id,
  count,
  /** Held beyond the regular count. */
  bonus: count,
  timeLeftMs: undefinedOr(whole(0, TIME_LEFT_MAX)),
  readAt: time,
});
export type TicketReading = Read<typeof ticketReading>;
export const ticket = maybe(named('ticket', ticketReading));

const shopPurchase = record({
  id,
  bought: whole(0, 10_000),
  /** When the game forgets what was bought. */
  resetAt: time,
  readAt: time,
});
export const purchase = maybe(named('shop purchase', shopPurchase));

const passTrack = where(
  record({ passId: id, weekXp: whole(0, XP_MAX), totalXp: whole(0, XP_MAX), readAt: time }),
  ({ weekXp, totalXp }) => weekXp <= totalXp,
);
export const track = maybe(named('pass track', passTrack));

const dated = maybe(named('allowance', record({ readAt: time })));
type Dated = NonNullable<ReturnType<typeof dated>>;

/** A part with one value: undefined when it wasn't read, null when it is out of order. */
export function part<Value extends object>(
  readings: Record<string, unknown>,
  name: string,
  fields: (value: Record<string, unknown>) => Value | null,
): (Value & Dated) | null | undefined {
  const value = readings[name];
  if (value === undefined) return undefined;
  const read = dated(value);
  const known = read && fields(value as Record<string, unknown>);
  return known && { ...known, ...read };
}

const tracked = <Entry extends { id: number }>(read: Reader<Entry>, ids: ReadonlySet<number>) =>
  made(every(read, LIST_MAX), (entries) => entries.filter((entry) => ids.has(entry.id)));

/** The parts have a fixed order: records are compared by their JSON text. */
const allReadings = record({
  tickets: undefinedOr(tracked(ticketReading, aion2TrackedTicketIds)),
  daevaPass: undefinedOr(every(passTrack, TRACKS_MAX)),
  shopPurchases: undefinedOr(tracked(shopPurchase, aion2TrackedShopIds)),
  kinahToday: undefinedOr(record({ amount: whole(0, 1_000_000), readAt: time })),
  abyssPointsWeek: undefinedOr(
    where(
      record({
        points: whole(0, ABYSS_POINTS_MAX),
        limit: whole(1, ABYSS_POINTS_MAX),
        readAt: time,
      }),
      ({ points, limit }) => points <= limit,
    ),
  ),
  dailyMissions: undefinedOr(record({ taken: whole(0, 20), readAt: time })),
  membership: undefinedOr(
    record({
      /** Null without a membership. */
      endsAt: nullOr(time),
      readAt: time,
    }),
  ),
});
export type AllowanceReadings = Read<typeof allReadings>;
export const allowanceReadings = maybe(named('allowance readings', allReadings));

const allowances = record({ profile, readings: allReadings });
export type OwnAllowances = Read<typeof allowances>;
export const ownAllowances = maybe(named('own allowances', allowances));

const roster = some(profile, ROSTER_MAX);
/** The account's characters. */
export const ownRoster = maybe(named('own roster', roster));

/** One entry for each key, the one read later; of two read at the same time, the new one. */
function newestByKey<Entry extends Dated>(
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

function newest<Part extends Dated>(known: Part | undefined, next: Part | undefined) {
  return known && (!next || known.readAt > next.readAt) ? known : next;
}

const idOf = ({ id }: { id: number }) => id;
const passIdOf = ({ passId }: { passId: number }) => passId;

export function mergeAllowanceReadings(
  known: AllowanceReadings,
  next: AllowanceReadings,
): AllowanceReadings {
  const merged = {
    tickets: newestByKey(known.tickets, next.tickets, idOf),
    daevaPass: newestByKey(known.daevaPass, next.daevaPass, passIdOf),
    shopPurchases: newestByKey(known.shopPurchases, next.shopPurchases, idOf),
    kinahToday: newest(known.kinahToday, next.kinahToday),
    abyssPointsWeek: newest(known.abyssPointsWeek, next.abyssPointsWeek),
    dailyMissions: newest(known.dailyMissions, next.dailyMissions),
    membership: newest(known.membership, next.membership),
  };
  return Object.fromEntries(Object.entries(merged).filter(([, values]) => values));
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
