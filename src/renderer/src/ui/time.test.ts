import { expect, test } from 'vitest';
import { calendarDate, calendarDateTime, timeAgo, timeUntil } from './time';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const NOW = new Date(2026, 2, 11, 15, 5).getTime();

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
