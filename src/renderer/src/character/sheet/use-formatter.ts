import { currentLocale } from 'generated/messages';
import { useState } from 'react';
import { backendNow, DAY_MS, HOUR_MS, MINUTE_MS } from '@/shared/clock';

const UNITS = [
  ['year', 365 * DAY_MS],
  ['month', 30 * DAY_MS],
  ['day', DAY_MS],
  ['hour', HOUR_MS],
  ['minute', MINUTE_MS],
  ['second', 1000],
] as const;

export type Formatter = ReturnType<typeof createFormatter>;

export function createFormatter(locale: string) {
  const phrases = new Intl.RelativeTimeFormat(locale, { numeric: 'auto' });
  return {
    relativeTime(date: Date | number, now: Date | number = backendNow()) {
      const difference = Number(date) - Number(now);
      const [unit, length] =
        UNITS.find(([, milliseconds]) => milliseconds <= Math.abs(difference)) ?? UNITS[5];
      // Without the addition, a rounded "minus nothing" reads "0 seconds ago".
      return phrases.format(Math.round(difference / length) + 0, unit);
    },
  };
}

export function useFormatter(): Formatter {
  const [formatter] = useState(() => createFormatter(currentLocale()));
  return formatter;
}
