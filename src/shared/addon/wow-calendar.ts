import { isWholeBetween } from '../value-rules';

const LAST_EVENT_ID = '18446744073709551615';
const MAX_OFFSET_SECONDS = 14 * 3600;
const QUARTER_HOUR_SECONDS = 900;

/** A moment as the realm's clock shows it. */
export interface RealmClock {
  year: number;
  month: number;
  day: number;
  hour: number;
  minute: number;
}

/** The id of an event in the game's calendar: a whole number too large for a double. */
export function calendarEventId(value: unknown): string | null {
  if (typeof value !== 'string' || !/^[1-9]\d{0,19}$/.test(value)) return null;
  return value.length === LAST_EVENT_ID.length && value > LAST_EVENT_ID ? null : value;
}

export function realmClock(value: unknown): RealmClock | null {
  const { year, month, day, hour, minute } = (value ?? {}) as Record<string, unknown>;
  if (!isWholeBetween(year, 2020, 2100) || !isWholeBetween(month, 1, 12)) return null;
  const lastDay = new Date(Date.UTC(year, month, 0)).getUTCDate();
  if (!isWholeBetween(day, 1, lastDay)) return null;
  if (!isWholeBetween(hour, 0, 23) || !isWholeBetween(minute, 0, 59)) return null;
  return { year, month, day, hour, minute };
}

/** How many seconds the realm's clock is ahead of UTC. */
export function utcOffset(value: unknown): number | null {
  const known = isWholeBetween(value, -MAX_OFFSET_SECONDS, MAX_OFFSET_SECONDS);
  return known && value % QUARTER_HOUR_SECONDS === 0 ? value : null;
}
