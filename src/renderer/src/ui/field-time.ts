import { DAY_MS, HOUR_MS, MINUTE_MS } from '@/shared/clock';

/** How far dates reach from 1970, less a day for clocks that are ahead of UTC or behind it. */
const CALENDAR_MS = 8_640_000_000_000_000 - DAY_MS;

/**
 * The nearest time that a calendar has. Any member can write one beyond, and no date can be made of
 * that: it would take the whole screen from everybody who is shown it.
 */
export function calendarTime(time: number): number {
  return Math.min(Math.max(time, -CALENDAR_MS), CALENDAR_MS);
}

/** A moment whose time in UTC is what the computer's clock shows at the given one. */
export function localTime(time: number): number {
  return time - new Date(time).getTimezoneOffset() * MINUTE_MS;
}

/** The value that a date-and-time field has for a time. */
export function localInputValue(time: number): string {
  return new Date(localTime(time)).toISOString().slice(0, 16);
}

export function nextHour(time: number): number {
  return time - (localTime(time) % HOUR_MS) + HOUR_MS;
}

/** Null for a field that holds no whole time. */
export function fieldTime(value: string): number | null {
  const time = new Date(value).getTime();
  return Number.isNaN(time) ? null : time;
}
