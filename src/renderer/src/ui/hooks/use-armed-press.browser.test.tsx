import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useArmedPress } from './use-armed-press';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

async function control(action: () => Promise<unknown>) {
  const { result, act } = await renderHook(() => useArmedPress(action));
  return {
    press: () => act(() => result.current.press()),
    wait: (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms)),
    shown: () => [result.current.phase, result.current.failed],
  };
}

const idle = ['idle', false];
const armed = ['armed', false];

test('a second press runs the action only within three seconds', async () => {
  const action = vi.fn(async () => {});
  const { press, wait, shown } = await control(action);
  await press();
  await wait(3000);
  expect(shown()).toEqual(idle);
  await press();
  await wait(2900);
  expect(shown()).toEqual(armed);
  expect(action).not.toHaveBeenCalled();
  await press();
  expect(action).toHaveBeenCalledOnce();
  expect(shown()).toEqual(['done', false]);
  await wait(1500);
  expect(shown()).toEqual(idle);
});

test('a press while done arms again, for its full time', async () => {
  const { press, wait, shown } = await control(async () => {});
  await press();
  await press();
  await wait(1000);
  await press();
  await wait(2900);
  expect(shown()).toEqual(armed);
});

test('an action without an answer fails, and its late answer changes nothing', async () => {
  const action = vi.fn(() => new Promise((resolve) => setTimeout(resolve, 3500)));
  const { press, wait, shown } = await control(action);
  await press();
  await press();
  await press();
  expect(shown()).toEqual(['pending', false]);
  await wait(3000);
  expect(shown()).toEqual(['idle', true]);
  await wait(1000);
  expect(shown()).toEqual(['idle', true]);
  expect(action).toHaveBeenCalledOnce();
  await press();
  expect(shown()).toEqual(armed);
});

test('an action that fails at once is a failure like any other', async () => {
  const { press, shown } = await control(() => {
    throw new Error('no bridge');
  });
  await press();
  await press();
  expect(shown()).toEqual(['idle', true]);
});
