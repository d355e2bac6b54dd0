import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { subscribeSecond } from './use-overlay-second';

beforeEach(() => void vi.useFakeTimers({ now: 12_250 }));
afterEach(() => void vi.useRealTimers());

test('ticks on whole seconds while somebody listens', () => {
  const ticks: string[] = [];
  const tick = (name: string) => () => {
    ticks.push(`${name} ${Date.now()}`);
    vi.setSystemTime(Date.now() + 300);
  };
  const stopOne = subscribeSecond(tick('one'));
  const stopTwo = subscribeSecond(tick('two'));
  vi.advanceTimersByTime(750);
  vi.advanceTimersByTime(400);
  expect(ticks).toEqual(['one 13000', 'two 13300', 'one 14000', 'two 14300']);
  stopOne();
  stopTwo();
  expect(vi.getTimerCount()).toBe(0);
  const stopThree = subscribeSecond(tick('three'));
  expect(vi.getTimerCount()).toBe(1);
  stopThree();
});
