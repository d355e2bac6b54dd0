import { EventEmitter } from 'node:events';
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { AppUpdater } from 'electron-updater';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { testChannels } from '../../../../tests/support/channel-tester';
import { macInstallBlocker, startAppUpdates } from './app-updates';

const shell = vi.hoisted(() => ({
  packaged: true,
  folder: '',
  boxes: [] as string[],
  detail: '',
  answer: 1,
}));

vi.mock('electron', () => ({
  app: {
    get isPackaged() {
      return shell.packaged;
    },
    getPath: () => shell.folder,
    getVersion: () => '1.0.0',
  },
  BrowserWindow: {
    getAllWindows: () => [],
    getFocusedWindow: () => null,
    fromWebContents: () => null,
  },
  dialog: {
    showMessageBox: async ({ message, detail }: { message: string; detail: string }) => {
      shell.boxes.push(message);
      shell.detail = detail;
      return { response: shell.answer };
    },
  },
}));

const onRestartToUpdate = vi.fn();
const recordUsage = vi.fn();
const recordFeatureUse = vi.fn();

function start() {
  const channels = testChannels();
  const updater = Object.assign(new EventEmitter(), {
    setFeedURL: vi.fn(),
    quitAndInstall: vi.fn(),
    checkForUpdates: vi.fn(async () => {
      updater.emit('checking-for-update');
      return null;
    }),
  });
  const updates = startAppUpdates(channels, {
    onChange() {},
    onRestartToUpdate,
    recordUsage,
    recordFeatureUse,
    loadUpdater: () => updater as unknown as AppUpdater,
  });
  return { channels, updater, updates };
}

beforeEach(() => {
  vi.clearAllMocks();
  vi.useFakeTimers();
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.stubEnv('APPIMAGE', '/opt/brevane.AppImage');
  Object.assign(shell, {
    packaged: true,
    folder: mkdtempSync(join(tmpdir(), 'updates-')),
    boxes: [],
    answer: 1,
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

test('a build that cannot replace itself never looks for updates', async () => {
  vi.stubEnv('APPIMAGE', undefined);
  const { channels, updater, updates } = start();
  await vi.advanceTimersByTimeAsync(3_600_000);
  await updates.checkFromMenu();
  expect(updater.checkForUpdates).not.toHaveBeenCalled();
  expect(await channels.request('main', 'app-update:check')).toEqual({
    status: 'unavailable',
    reason: 'read-only',
  });
  expect(shell.boxes).toEqual(["Brevane can't update itself"]);
});

test.each([
  ['publisherName:\n  - Brevane Ltd', 'current'],
  ['publisherName: Brevane Ltd', 'current'],
  ['publisherName:\nurl: https://cdn.test', 'unavailable'],
  ['url: https://cdn.test', 'unavailable'],
])('on Windows, with %j beside the app, updates are %s', (settings, status) => {
  writeFileSync(join(shell.folder, 'app-update.yml'), settings);
  vi.stubGlobal('process', { ...process, platform: 'win32', resourcesPath: shell.folder });
  expect(start().updates.state().status).toBe(status);
});

test('the app looks for updates after it started and every half hour', async () => {
  const { updater } = start();
  await vi.advanceTimersByTimeAsync(15_000);
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(1);
  updater.emit('update-not-available', {});
  await vi.advanceTimersByTimeAsync(1_785_000);
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(2);
});

test('who asked in the menu is asked to restart when the download is done', async () => {
  const { updater, updates } = start();
  await updates.check();
  updater.emit('update-available', { version: '2.0.0' });
  await updates.checkFromMenu();
  shell.answer = 0;
  updater.emit('update-downloaded', { version: '2.0.0' });
  await vi.advanceTimersByTimeAsync(0);
  expect(shell.boxes).toEqual(['Downloading Brevane 2.0.0', 'Brevane 2.0.0 is ready']);
  expect(onRestartToUpdate).toHaveBeenCalledBefore(updater.quitAndInstall);
  expect(updater.quitAndInstall).toHaveBeenCalledWith(true, true);
  expect(recordUsage).toHaveBeenCalledWith('desktop_app_update_downloaded', {
    to_version: '2.0.0',
  });
});

test.each([
  ['stable', /it installs the next time you quit/],
  ['beta', /^Restart to finish updating\.$/],
])('on macOS a waiting %s release is said to install when it does', async (channel, detail) => {
  vi.stubGlobal('process', { ...process, platform: 'darwin' });
  const { channels, updater, updates } = start();
  await channels.request('main', 'app-update:set-channel', channel);
  await vi.advanceTimersByTimeAsync(0);
  updater.emit('update-downloaded', { version: '2.0.0' });
  await updates.checkFromMenu();
  expect(shell.detail).toMatch(detail);
});

test('nobody is asked to restart for a later download than the one they waited for', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { updater, updates } = start();
  await updates.check();
  updater.emit('update-available', { version: '2.0.0' });
  await updates.checkFromMenu();
  updater.emit('error', new Error('ENOSPC'));
  updater.emit('update-available', { version: '2.0.0' });
  updater.emit('update-downloaded', { version: '2.0.0' });
  await vi.advanceTimersByTimeAsync(0);
  expect(shell.boxes).toEqual(['Downloading Brevane 2.0.0']);
});

test('a beta that the player leaves while the app saves is not installed', async () => {
  const { channels, updater, updates } = start();
  await channels.request('main', 'app-update:set-channel', 'beta');
  await vi.advanceTimersByTimeAsync(0);
  updater.emit('update-downloaded', { version: '2.0.0-beta.1' });
  const stay = vi.fn();
  let saved = () => {};
  onRestartToUpdate.mockReturnValueOnce(
    new Promise((resolve) => {
      saved = () => resolve(stay);
    }),
  );
  const installing = updates.install();
  await channels.request('main', 'app-update:set-channel', 'stable');
  saved();
  await installing;
  expect(updater.quitAndInstall).not.toHaveBeenCalled();
  expect(stay).toHaveBeenCalledOnce();
});

test('an update is handed to the installer once, however often it is asked for', async () => {
  const { updater, updates } = start();
  updater.emit('update-downloaded', { version: '2.0.0' });
  let saved = () => {};
  onRestartToUpdate.mockReturnValueOnce(new Promise<void>((resolve) => (saved = resolve)));
  updates.install();
  updates.install();
  await vi.advanceTimersByTimeAsync(0);
  expect(updater.quitAndInstall).not.toHaveBeenCalled();
  saved();
  await vi.advanceTimersByTimeAsync(0);
  updates.install();
  expect(updater.quitAndInstall).toHaveBeenCalledOnce();

  // One that could not be installed may be tried again.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  updater.emit('error', new Error('EACCES'));
  updater.emit('update-downloaded', { version: '2.0.0' });
  updates.install();
  await vi.advanceTimersByTimeAsync(0);
  expect(updater.quitAndInstall).toHaveBeenCalledTimes(2);
});

test.each(['at once', 'later'])('the app goes on when the installation fails %s', async (when) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { updater, updates } = start();
  const stay = vi.fn();
  onRestartToUpdate.mockResolvedValueOnce(stay);
  const fail = () => updater.emit('error', new Error('EACCES'));
  if (when === 'at once') updater.quitAndInstall.mockImplementationOnce(fail);
  updater.emit('update-downloaded', { version: '2.0.0' });
  await updates.install();
  if (when === 'later') {
    expect(stay).not.toHaveBeenCalled();
    fail();
  }
  expect(stay).toHaveBeenCalledOnce();
});

test('a copy of the app that takes over is not met by the installer', () => {
  const { updater, updates } = start();
  updater.emit('update-downloaded', { version: '2.0.0' });
  expect(updater).toMatchObject({ autoInstallOnAppQuit: true });
  updates.keepDownload();
  expect(updater).toMatchObject({ autoInstallOnAppQuit: false });
});

test('a page can only restart the app through a clear yes', async () => {
  const { channels, updater } = start();
  const confirm = () => channels.request('toolbar', 'app-update:confirm-install');
  expect(await confirm()).toBe(false);
  updater.emit('update-downloaded', { version: '2.0.0' });
  expect(await confirm()).toBe(false);
  expect(updater.quitAndInstall).not.toHaveBeenCalled();
  shell.answer = 0;
  expect(await confirm()).toBe(true);
  expect(updater.quitAndInstall).toHaveBeenCalledTimes(1);
});

test('a chosen channel is remembered, an unknown one changes nothing', async () => {
  const { channels, updates } = start();
  const choose = (channel: unknown) => channels.request('main', 'app-update:set-channel', channel);
  expect(await choose('nightly')).toBe('stable');
  expect(await choose('stable')).toBe('stable');
  expect(recordFeatureUse).not.toHaveBeenCalled();
  expect(await choose('beta')).toBe('beta');
  expect(updates.channel()).toBe('beta');
  expect(JSON.parse(readFileSync(join(shell.folder, 'update-channel.json'), 'utf8'))).toEqual({
    channel: 'beta',
  });
  expect(start().updates.channel()).toBe('beta');
});

test('a preview shows an update without installing one', () => {
  shell.packaged = false;
  vi.stubEnv('BV_UPDATE_PREVIEW', '9.9.9');
  const { updater, updates } = start();
  expect(updates.state()).toEqual({ status: 'ready', version: '9.9.9' });
  updates.install();
  expect(onRestartToUpdate).not.toHaveBeenCalled();
  expect(updater.quitAndInstall).not.toHaveBeenCalled();
});

test.each([
  ['/private/AppTranslocation/1/Brevane.app/Contents/MacOS/Brevane', 'relocate'],
  ['/Volumes/Brevane/Brevane.app/Contents/MacOS/Brevane', 'relocate'],
  ['/usr/local/brevane/bin/x/Brevane', 'relocate'],
  ['/nowhere/Brevane.app/Contents/MacOS/Brevane', 'read-only'],
])('%s is blocked: %s', (executable, reason) => {
  expect(macInstallBlocker('darwin', executable)).toBe(reason);
  expect(macInstallBlocker('win32', executable)).toBeNull();
});
