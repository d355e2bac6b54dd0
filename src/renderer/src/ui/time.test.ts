import { afterEach, expect, test, vi } from 'vitest';
import { calendarDate, calendarDateTime, localTimeZone, timeAgo, timeUntil } from './time';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const NOW = new Date(2026, 2, 11, 15, 5).getTime();

afterEach(() => void vi.unstubAllEnvs());

test.each([
  [-HOUR, 'Just now'],
  [59_999, 'Just now'],
  [MINUTE, '1m ago'],
  [HOUR - 1, '59m ago'],
  [HOUR, '1h ago'],
  [7 * DAY - HOUR, '6d ago'],
  [7 * DAY, 'Mar 4'],
])('%d ms ago reads %s', (elapsed, text) => {
  expect(timeAgo(NOW - elapsed, NOW)).toBe(text);
});

test.each([
  [-DAY, '1m'],
  [30 * SECOND, '1m'],
  [59 * MINUTE + SECOND, '60m'],
  [HOUR, '1h'],
  [2 * HOUR - 1, '1h 59m'],
  [25 * HOUR, '1d'],
])('in %d ms reads %s', (remaining, text) => {
  expect(timeUntil(NOW + remaining, NOW)).toBe(text);
});

test('calendar texts are US English', () => {
  expect(calendarDate(NOW)).toBe('Mar 11');
  expect(calendarDateTime(NOW)).toMatch(/^Mar 11, 3:05\sPM$/);
});

test.each([9e15, -9e15])('%d ms, which no calendar has, reads like a date', (time) => {
  expect(calendarDate(time)).toMatch(/^[A-Z][a-z]{2} \d+$/);
});

test.each([
  ['America/Los_Angeles', 'Mar 14, 1:30 AM', 'Mar 14, 3:30 AM'],
  ['Europe/Berlin', 'Mar 14, 10:30 AM', 'Mar 14, 11:30 AM'],
  ['Asia/Kolkata', 'Mar 14, 3:00 PM', 'Mar 14, 4:00 PM'],
  ['Australia/Sydney', 'Mar 14, 8:30 PM', 'Mar 14, 9:30 PM'],
])('a player who has travelled to %s reads its time', (zone, ...texts) => {
  vi.stubEnv('TZ', zone);
  const hours = [Date.UTC(2027, 2, 14, 9, 30), Date.UTC(2027, 2, 14, 10, 30)];
  expect(hours.map((hour) => calendarDateTime(hour).replace(/\s/g, ' '))).toEqual(texts);
  expect(localTimeZone()).toMatch(zone === 'Asia/Kolkata' ? /^Asia\/(Kolkata|Calcutta)$/ : zone);
});
