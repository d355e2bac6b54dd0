import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type QuitSteps, quitHold } from './quit-sequence';

const never = () => new Promise<void>(() => {});

function quitting(changes: Partial<QuitSteps>) {
  const order: string[] = [];
  const step = (name: string) => async () => void order.push(name);
  const request = quitHold({
    unfinished: () => true,
    finishFight: step('fight'),
    stopCollector: step('collector'),
    flushHistory: step('history'),
    flushUploads: step('uploads'),
    finishSignOut: step('account'),
    quit: step('quit'),
    ...changes,
  });
  /** Whether the app may go on quitting. */
  const ask = () => {
    const preventDefault = vi.fn();
    request({ preventDefault });
    return preventDefault.mock.calls.length === 0;
  };
  return { ask, order };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('quits at once when nothing can be lost', () => {
  const { ask, order } = quitting({ unfinished: () => false });
  expect(ask()).toBe(true);
  expect(order).toEqual([]);
});

test('saves in order, once, and then lets the app quit', async () => {
  const { ask, order } = quitting({});
  expect([ask(), ask()]).toEqual([false, false]);
  await vi.runAllTimersAsync();
  expect(order).toEqual(['fight', 'collector', 'history', 'uploads', 'account', 'quit']);
  expect(ask()).toBe(true);
});

test('waits for capture and uploads only so long, for the history as long as it takes', async () => {
  let historySaved = () => {};
  const { ask, order } = quitting({
    finishFight: never,
    flushHistory: () =>
      new Promise((resolve) => {
        historySaved = resolve;
      }),
    flushUploads: never,
  });
  ask();
  await vi.advanceTimersByTimeAsync(999);
  expect(order).toEqual([]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(order).toEqual(['collector']);
  historySaved();
  await vi.advanceTimersByTimeAsync(4999);
  expect(order).toEqual(['collector']);
  await vi.advanceTimersByTimeAsync(1);
  expect(order).toEqual(['collector', 'account', 'quit']);
});

test.each(['finishFight', 'flushHistory', 'flushUploads'] as const)(
  'quits although %s fails',
  async (step) => {
    const warning = vi.spyOn(console, 'warn').mockReturnValue();
    const { ask, order } = quitting({ [step]: () => Promise.reject(new Error('broken')) });
    ask();
    await vi.runAllTimersAsync();
    expect(order.at(-1)).toBe('quit');
    expect(warning).toHaveBeenCalledOnce();
    warning.mockRestore();
  },
);
