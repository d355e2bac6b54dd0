import { HOUR_MS, MINUTE_MS } from '@/shared/clock';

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
