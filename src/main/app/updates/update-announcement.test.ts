import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { notify } from '@/main/system/notify';
import { updateAnnouncement } from './update-announcement';

vi.mock('@/main/system/notify', () => ({ notify: vi.fn(() => true) }));

beforeEach(() => {
  vi.clearAllMocks();
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

function announcement() {
  const now = { allowed: true, inCombat: false };
  const follow = updateAnnouncement({
    allowed: () => now.allowed,
    inCombat: () => now.inCombat,
    openApp() {},
  });
  return { now, follow };
}

const ready = { status: 'ready', version: '2.0.0' } as const;

test('a finished download waits for the end of the fight and is announced once', () => {
  const { now, follow } = announcement();
  now.inCombat = true;
  follow(ready);
  vi.advanceTimersByTime(60_000);
  expect(notify).not.toHaveBeenCalled();
  now.inCombat = false;
  vi.advanceTimersByTime(30_000);
  follow(ready);
  expect(notify).toHaveBeenCalledTimes(1);
  follow({ ...ready, version: '2.0.1' });
  expect(notify).toHaveBeenCalledTimes(2);
});

test('an update that was dropped during the fight is not announced after it', () => {
  const { now, follow } = announcement();
  now.inCombat = true;
  follow(ready);
  follow({ status: 'current', checkedAt: 1 });
  now.inCombat = false;
  vi.advanceTimersByTime(30_000);
  expect(notify).not.toHaveBeenCalled();
});

test('where notifications are off, a later report tries again', () => {
  const { now, follow } = announcement();
  now.allowed = false;
  follow(ready);
  now.allowed = true;
  follow(ready);
  expect(notify).toHaveBeenCalledTimes(1);
});
