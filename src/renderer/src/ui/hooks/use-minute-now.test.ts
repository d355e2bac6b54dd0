import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createBucketStore, MINUTE_MS } from './use-minute-now';

beforeEach(() => void vi.useFakeTimers({ now: 10 * MINUTE_MS + 30_000 }));
afterEach(() => void vi.useRealTimers());

test('tells each new minute, on one timer that lives as long as its listeners', () => {
  const store = createBucketStore(MINUTE_MS);
  expect(vi.getTimerCount()).toBe(0);

  const [first, second] = [vi.fn(), vi.fn()];
  const stops = [store.subscribe(first), store.subscribe(second)];
  expect(vi.getTimerCount()).toBe(1);

  vi.advanceTimersByTime(29_000);
  expect(first).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(first).toHaveBeenCalledOnce();
  expect(second).toHaveBeenCalledOnce();
  expect(store.getSnapshot()).toBe(11 * MINUTE_MS);

  for (const stop of stops) stop();
  expect(vi.getTimerCount()).toBe(0);
});

test('a listener after a quiet hour starts with the true time', () => {
  const store = createBucketStore(1);
  vi.setSystemTime(Date.now() + 60 * MINUTE_MS);
  expect(store.getSnapshot()).toBe(Date.now());
  store.subscribe(() => {});
  expect(store.getSnapshot()).toBe(Date.now());
});
