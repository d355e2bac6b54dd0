import { afterEach, expect, test, vi } from 'vitest';
import { pulse } from './pulse';

afterEach(() => {
  vi.useRealTimers();
  document.documentElement.removeAttribute('data-reduce-motion');
});

test('a mark pulses with the seconds, unless motion is reduced', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const mark = document.createElement('i');
  const stop = pulse(mark);
  const afterSecond = () => {
    vi.advanceTimersByTime(1000);
    return mark.style.opacity;
  };
  expect([afterSecond(), afterSecond(), afterSecond()]).toEqual(['0.5', '', '0.5']);
  document.documentElement.setAttribute('data-reduce-motion', '');
  expect([afterSecond(), afterSecond()]).toEqual(['', '']);
  document.documentElement.removeAttribute('data-reduce-motion');
  expect(afterSecond()).toBe('0.5');
  stop();
  expect(mark.style.opacity).toBe('');
  expect(vi.getTimerCount()).toBe(0);
});
