import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { every, ticking } from './ticking';

const HOUR = 3_600_000;

beforeEach(() => void vi.useFakeTimers({ now: HOUR }));
afterEach(() => void vi.useRealTimers());

test('tells every tick, on one timer that lives as long as its listeners', () => {
  const clock = ticking(every(500));
  expect(vi.getTimerCount()).toBe(0);
  const [first, second] = [vi.fn(), vi.fn()];
  const stops = [clock.subscribe(first), clock.subscribe(second)];
  expect(vi.getTimerCount()).toBe(1);
  vi.advanceTimersByTime(499);
  expect(clock.now()).toBe(HOUR);
  vi.advanceTimersByTime(1);
  expect(clock.now()).toBe(HOUR + 500);
  expect([first, second].map((listener) => listener.mock.calls.length)).toEqual([1, 1]);
  for (const stop of stops) stop();
  expect(vi.getTimerCount()).toBe(0);
});

test('after a quiet hour it tells the true time at once', () => {
  const clock = ticking(every(500));
  vi.setSystemTime(2 * HOUR);
  expect(clock.now()).toBe(2 * HOUR);
});
