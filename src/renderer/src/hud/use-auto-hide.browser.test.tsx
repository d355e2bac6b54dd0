import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useReached } from './use-auto-hide';

afterEach(() => void vi.useRealTimers());

test('what is to go after a while goes, also when the clock is set back meanwhile', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const end = Date.now() + 5000;
  const { result, act } = await renderHook(() => useReached(end));
  await act(() => vi.advanceTimersByTime(4900));
  expect(result.current).toBe(false);
  vi.setSystemTime(end - 3_600_000);
  await act(() => vi.advanceTimersByTime(100));
  expect(result.current).toBe(true);
});
