import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { testChannels } from '../../../tests/support/channel-tester';
import { isTrayLoginLaunch, registerWindowsStartup } from './windows-startup';

const system = vi.hoisted(() => ({ packaged: true, open: false, allowed: true }));
vi.mock('electron', () => ({
  app: {
    get isPackaged() {
      return system.packaged;
    },
    getLoginItemSettings: () => ({
      openAtLogin: system.open,
      launchItems: [{ scope: 'user', name: 'app.test', enabled: system.open && system.allowed }],
    }),
    setLoginItemSettings: ({ openAtLogin }: { openAtLogin: boolean }) => {
      system.open = openAtLogin;
    },
  },
}));

const platform = process.platform;
let channels: ReturnType<typeof testChannels>;

beforeEach(() => {
  Object.defineProperty(process, 'platform', { value: 'win32' });
  Object.assign(system, { packaged: true, open: false, allowed: true });
  channels = testChannels();
  registerWindowsStartup(channels, 'app.test');
});
afterEach(() => void Object.defineProperty(process, 'platform', { value: platform }));

const set = (enabled: unknown) => channels.request('main', 'startup:set', enabled);
const get = () => channels.request('main', 'startup:get');

test('the app starts with Windows for as long as the player wants', async () => {
  await set(true);
  expect(await get()).toBe(true);
  expect(isTrayLoginLaunch(['app', '--bv-start-in-tray'])).toBe(true);
  await set(false);
  expect(await get()).toBe(false);
  await expect(set('yes')).rejects.toThrow('Invalid startup setting.');
});

test('what Windows refuses is not reported as done', async () => {
  system.allowed = false;
  await expect(set(true)).rejects.toThrow('Windows did not apply the startup setting.');
  expect(await get()).toBe(false);
});

test('a development build has no login item', async () => {
  system.packaged = false;
  expect(await get()).toBeNull();
  await expect(set(true)).rejects.toThrow('Windows startup is unavailable.');
  expect(isTrayLoginLaunch(['app', '--bv-start-in-tray'])).toBe(false);
});
