import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { UpdateChannel, UpdateState } from '@/shared/app-update';
import { type FailedAttempt, type Updater, updateCycle } from './update-cycle';

const MINUTE = 60_000;

/** An updater that finds what the test releases, and a cycle that follows it. */
function updaterOn(channel: UpdateChannel, platform: NodeJS.Platform = 'win32') {
  const events = new EventEmitter();
  const updater = Object.assign(events, {
    channel: null,
    allowDowngrade: true,
    allowPrerelease: true,
    autoInstallOnAppQuit: true,
    checkForUpdates: vi.fn(async () => {
      events.emit('checking-for-update');
      return null;
    }),
  }) as unknown as Updater & EventEmitter;
  // As in the real one, whoever names a channel allows downgrades.
  let named: string | null = null;
  Object.defineProperty(updater, 'channel', {
    get: () => named,
    set(next) {
      named = next;
      updater.allowDowngrade = true;
    },
  });
  const states: UpdateState['status'][] = [];
  const failures: FailedAttempt[] = [];
  const cycle = updateCycle({
    updater,
    channel,
    platform,
    blocker: () => null,
    report: ({ status }) => void states.push(status),
    failed: (attempt) => void failures.push(attempt),
    random: () => 0,
  });
  const found = (version: string) => updater.emit('update-available', { version });
  const downloaded = (version: string) => updater.emit('update-downloaded', { version });
  return { updater, cycle, states, failures, found, downloaded };
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => void vi.useRealTimers());

test.each([
  ['win32', 'stable', { channel: 'latest', allowPrerelease: false, autoInstallOnAppQuit: true }],
  ['win32', 'beta', { channel: 'beta', allowPrerelease: true, autoInstallOnAppQuit: true }],
  ['darwin', 'beta', { channel: 'beta', allowPrerelease: true, autoInstallOnAppQuit: false }],
] as const)('on %s, %s sets up the updater and never downgrades', (platform, channel, settings) => {
  const { updater } = updaterOn(channel, platform);
  expect(updater).toMatchObject({ ...settings, allowDowngrade: false });
});

test('a found release is downloaded once, whoever asks meanwhile', async () => {
  const { updater, cycle, found, downloaded } = updaterOn('stable');
  await cycle.check('automatic');
  found('2.0.0');
  updater.emit('download-progress', { percent: 41.6 });
  await cycle.check('player');
  expect(cycle.state()).toEqual({ status: 'downloading', version: '2.0.0', percent: 42 });
  downloaded('2.0.0');
  await cycle.check('player');
  expect(cycle.state()).toEqual({ status: 'ready', version: '2.0.0' });
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(1);
});

test.each<[string, (from: ReturnType<typeof updaterOn>) => void, UpdateState['status'], boolean]>([
  [
    'nothing was found',
    ({ updater }) => updater.emit('update-not-available', {}),
    'checking',
    true,
  ],
  ['a beta is being looked for', () => {}, 'checking', false],
  ['a beta is being downloaded', ({ found }) => found('2.0.0-beta.1'), 'downloading', false],
  [
    'a beta is ready',
    ({ found, downloaded }) => {
      found('2.0.0-beta.1');
      downloaded('2.0.0-beta.1');
    },
    'checking',
    true,
  ],
])('leaving the beta while %s', async (_, reach, status, checksAgain) => {
  const beta = updaterOn('beta');
  await beta.cycle.check('automatic');
  reach(beta);
  beta.cycle.follow('stable');
  await vi.advanceTimersByTimeAsync(0);
  expect(beta.cycle.state().status).toBe(status);
  expect(beta.updater.channel).toBe('latest');
  expect(beta.updater.checkForUpdates).toHaveBeenCalledTimes(checksAgain ? 2 : 1);
});

test('a beta that finishes downloading after the player left it is not installed', async () => {
  const { updater, cycle, states, found, downloaded } = updaterOn('beta');
  await cycle.check('automatic');
  found('2.0.0-beta.1');
  cycle.follow('stable');
  downloaded('2.0.0-beta.1');
  expect(updater.autoInstallOnAppQuit).toBe(false);
  expect(states).not.toContain('ready');
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(2);

  // Trying the beta once more for a moment must not bring it back either.
  cycle.follow('beta');
  cycle.follow('stable');
  expect(updater.autoInstallOnAppQuit).toBe(false);

  await vi.advanceTimersByTimeAsync(0);
  updater.emit('update-not-available', {});
  await cycle.check('automatic');
  found('2.0.0');
  downloaded('2.0.0');
  expect(cycle.state()).toEqual({ status: 'ready', version: '2.0.0' });
  expect(updater.autoInstallOnAppQuit).toBe(true);
});

test('a stable release stays ready for those who join the beta', async () => {
  const { cycle, found, downloaded } = updaterOn('stable');
  await cycle.check('automatic');
  found('2.0.0');
  cycle.follow('beta');
  downloaded('2.0.0');
  expect(cycle.state().status).toBe('ready');
});

test('an automatic check tries twice more, longer apart, before it gives up', async () => {
  const { updater, cycle, states, failures } = updaterOn('stable');
  const fail = () => updater.emit('error', new Error('net::ERR_CONNECTION_TIMED_OUT'));
  await cycle.check('automatic');
  fail();
  fail();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(2);
  fail();
  await vi.advanceTimersByTimeAsync(19_999);
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(1);
  fail();
  expect(failures).toMatchObject([{ cause: 'timeout', attempts: 3, automatic: true }]);
  expect(states.at(-1)).toBe('failed');
});

test('a player who asks during the wait for a retry starts over and hears of a failure at once', async () => {
  const { updater, cycle, failures } = updaterOn('stable');
  await cycle.check('automatic');
  updater.emit('error', new Error('ENOTFOUND'));
  await cycle.check('automatic');
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(1);
  await cycle.check('player');
  updater.emit('error', new Error('ENOTFOUND'));
  expect(failures).toMatchObject([{ cause: 'dns', attempts: 1, automatic: false }]);
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(2);
});
