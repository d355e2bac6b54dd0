import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import { restoreSession } from './use-restored-session';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function start(read: () => Promise<AccountSession>) {
  let push: (session: AccountSession) => void = () => {};
  const [unfollow, onSession, onState] = [vi.fn(), vi.fn(), vi.fn()];
  const follow = (listener: typeof push) => {
    push = listener;
    return unfollow;
  };
  const running = restoreSession({ read, follow }, onSession, onState);
  return {
    ...running,
    push: (session = SIGNED_OUT) => push(session),
    unfollow,
    onSession,
    onState,
  };
}

/** The pauses between the reads of the next while. */
async function pauses(read: ReturnType<typeof vi.fn>, seconds: number) {
  const times: number[] = [];
  const before = read.mock.calls.length;
  for (let second = 1; second <= seconds; second += 1) {
    await vi.advanceTimersByTimeAsync(1000);
    while (times.length < read.mock.calls.length - before) times.push(second);
  }
  return times.map((time, index) => time - (times[index - 1] ?? 0));
}

test('reads again after ever longer pauses, and from the start after news', async () => {
  const read = vi.fn().mockRejectedValue(new Error('away'));
  const { push, onState, onSession } = start(read);
  await vi.advanceTimersByTimeAsync(0);
  expect(onState).toHaveBeenLastCalledWith('waiting');
  expect(await pauses(read, 60)).toEqual([1, 2, 4, 8, 15, 15, 15]);

  push();
  expect(onSession).toHaveBeenCalledOnce();
  expect(onState).toHaveBeenLastCalledWith('ready');
  expect(await pauses(read, 60)).toEqual([]);
});

test('a pushed session settles a read that then fails, but not one that succeeds', async () => {
  const first = start(async () => {
    throw new Error('late');
  });
  first.push();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(first.onState.mock.calls).toEqual([['ready']]);

  const second = start(async () => SIGNED_OUT);
  second.push();
  await vi.advanceTimersByTimeAsync(0);
  expect(second.onSession).toHaveBeenCalledTimes(2);
});

test('one read at a time, and none after the stop', async () => {
  const read = vi.fn(() => new Promise<AccountSession>(() => {}));
  const { retryNow, stop, unfollow } = start(read);
  retryNow();
  expect(read).toHaveBeenCalledOnce();
  stop();
  expect(unfollow).toHaveBeenCalledOnce();

  const failing = vi.fn().mockRejectedValue(new Error('away'));
  const stopped = start(failing);
  await vi.advanceTimersByTimeAsync(0);
  stopped.stop();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(failing).toHaveBeenCalledOnce();
});
