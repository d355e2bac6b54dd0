import { afterEach, expect, test, vi } from 'vitest';
import { externalValue } from './external-value';
import { whileSeen } from './while-seen';

afterEach(() => {
  vi.restoreAllMocks();
});

test('a hidden page hears nothing, and catches up as soon as it shows', () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  function hide(now: boolean) {
    hidden.mockReturnValue(now);
    document.dispatchEvent(new Event('visibilitychange'));
  }
  const value = externalValue(0);
  const heard: number[] = [];
  const stop = whileSeen(value.subscribe)(() => heard.push(value.current()));
  value.set(1);
  hide(true);
  value.set(2);
  value.set(3);
  expect(heard).toEqual([1]);
  hide(false);
  value.set(4);
  stop();
  value.set(5);
  hide(false);
  expect(heard).toEqual([1, 3, 4]);
});
