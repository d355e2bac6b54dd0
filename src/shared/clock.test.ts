import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { aging, clockAhead, clockSetBack, elapsed, stopwatch, tellClockAhead } from './clock';

const HOUR = 3_600_000;

beforeEach(() => void vi.useFakeTimers({ now: 10 * HOUR }));
afterEach(() => void vi.useRealTimers());

test('what lasts is measured, whatever happens to the clock', () => {
  const age = stopwatch();
  const setBack = clockSetBack();
  vi.advanceTimersByTime(HOUR);
  expect([age(), setBack()]).toEqual([HOUR, 0]);
  vi.setSystemTime(Date.now() - 3 * HOUR);
  vi.advanceTimersByTime(5000);
  expect([age(), setBack(), setBack()]).toEqual([HOUR + 5000, 3 * HOUR, 0]);
  vi.setSystemTime(Date.now() + 3 * HOUR);
  expect(setBack()).toBe(0);
});

test.each([
  ['was set back', -3 * HOUR, HOUR],
  ['ran on while the computer slept', 10 * HOUR, 11 * HOUR],
])('what the clock says of an age when it %s', (_, change, expected) => {
  const age = aging();
  vi.advanceTimersByTime(HOUR);
  vi.setSystemTime(Date.now() + change);
  expect(age()).toBe(expected);
});

test.each([
  ['goes on', 0, 3 * HOUR],
  ['was put right', -3 * HOUR, 0],
  ['ran on while the computer slept', 10 * HOUR, 3 * HOUR],
])('how far a clock is ahead of the backend’s that %s', (_, change, expected) => {
  tellClockAhead(3 * HOUR);
  vi.advanceTimersByTime(HOUR);
  vi.setSystemTime(Date.now() + change);
  expect(clockAhead()).toBe(expected);
});

test('a moment in the future is long past', () => {
  expect(elapsed(9 * HOUR)).toBe(HOUR);
  expect(elapsed(10 * HOUR)).toBe(0);
  expect(elapsed(11 * HOUR)).toBe(Number.POSITIVE_INFINITY);
});

/**
 * A moment taken from the time of day. Taking away a length of time, written in capitals, only
 * gives another moment; a call such as `utcOffset(now)` gives a length too.
 */
const SPAN = / - (?![A-Z\d_]+\b|\w+\(|\(\w+ %)/;
const DIRECT = new RegExp(`Date\\.now\\(\\)${SPAN.source}`);
/** By way of a variable, up to the end of the function or whatever it stands in. */
const NAMED = new RegExp(
  `(\\w+)(?:: number)? = Date\\.now\\(\\)(?:(?!\\n\\})[^])*?(?<![\\w.])\\1${SPAN.source}`,
);

test('nothing else measures by the time of day, which can be set back', () => {
  const source = join(import.meta.dirname, '..');
  const files = readdirSync(source, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file),
  );
  const strays = files.filter((file) => {
    const text = readFileSync(join(source, file), 'utf8');
    return DIRECT.test(text) || NAMED.test(text);
  });
  expect(strays).toEqual(['shared/clock.ts']);
});
