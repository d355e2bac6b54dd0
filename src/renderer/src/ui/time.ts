import { getLocale } from '@/lib/locale';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '@/shared/clock';
import { calendarTime, localTime } from './field-time';

/**
 * Formats times for where the computer is now. A format of the system's own stays in the time zone
 * that it was made in, also when a player has travelled on. Without a locale it is the player's.
 */
export function localFormat(locale: string | undefined, options: Intl.DateTimeFormatOptions) {
  let utc: Intl.DateTimeFormat | undefined;
  return {
    format(time: Date | number): string {
      utc ??= new Intl.DateTimeFormat(locale ?? getLocale(), { ...options, timeZone: 'UTC' });
      return utc.format(localTime(calendarTime(Number(time))));
    },
  };
}

/** The name of the computer's time zone. */
export function localTimeZone(): string {
  return new Intl.DateTimeFormat().resolvedOptions().timeZone;
}

const DATE = localFormat('en-US', { month: 'short', day: 'numeric' });
const DATE_TIME = localFormat('en-US', {
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
});

export function calendarDate(value: Date | number) {
  return DATE.format(value);
}

export function calendarDateTime(value: Date | number) {
  return DATE_TIME.format(value);
}

export function timeAgo(value: number, now: number) {
  const elapsed = now - value;
  if (elapsed < MINUTE_MS) return 'Just now';
  if (elapsed < HOUR_MS) return `${Math.floor(elapsed / MINUTE_MS)}m ago`;
  if (elapsed < DAY_MS) return `${Math.floor(elapsed / HOUR_MS)}h ago`;
  if (elapsed < 7 * DAY_MS) return `${Math.floor(elapsed / DAY_MS)}d ago`;
  return calendarDate(value);
}

/** Never less than a minute, also for a time already past. */
export function timeUntil(value: number, now: number) {
  const remaining = Math.max(0, value - now);
  if (remaining < HOUR_MS) return `${Math.max(1, Math.ceil(remaining / MINUTE_MS))}m`;
  if (remaining >= DAY_MS) return `${Math.floor(remaining / DAY_MS)}d`;
  const minutes = Math.floor((remaining % HOUR_MS) / MINUTE_MS);
  const hours = `${Math.floor(remaining / HOUR_MS)}h`;
  return minutes > 0 ? `${hours} ${minutes}m` : hours;
}
