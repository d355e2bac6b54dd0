import type { BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { testChannels } from '../../../tests/support/channel-tester';
import { followAdPrivacy } from './ad-privacy';

const { app } = vi.hoisted(() => ({
  app: { isPackaged: false } as { isPackaged: boolean; overwolf?: object },
}));
vi.mock('electron', () => ({ app }));

const REFUSAL = "Ad privacy belongs to the app's own window.";
const window = { isDestroyed: () => false } as BrowserWindow;
let mainWindow: BrowserWindow | null;
let pages: ReturnType<typeof testChannels>;

beforeEach(() => {
  mainWindow = window;
  pages = testChannels();
  followAdPrivacy(pages, () => mainWindow);
});

afterEach(() => {
  vi.unstubAllEnvs();
  app.overwolf = undefined;
  app.isPackaged = false;
});

test('without the host no consent is needed, and a preview is for developers only', async () => {
  expect(await pages.request('main', 'ads:consent-required')).toBe(false);
  await expect(pages.request('main', 'ads:open-privacy-settings')).rejects.toThrow('no ads');
  vi.stubEnv('BV_AD_CONSENT_PREVIEW', '1');
  expect(await pages.request('main', 'ads:consent-required')).toBe(true);
  app.isPackaged = true;
  expect(await pages.request('main', 'ads:consent-required')).toBe(false);
  await expect(pages.request({ window: 'stranger' }, 'ads:consent-required')).rejects.toThrow(
    REFUSAL,
  );
});

test('the host opens its settings over the main window, if there is one', async () => {
  const openAdPrivacySettingsWindow = vi.fn(async (_options: object) => {});
  app.overwolf = { isCMPRequired: async () => true, openAdPrivacySettingsWindow };
  expect(await pages.request('toolbar', 'ads:consent-required')).toBe(true);
  await pages.request('main', 'ads:open-privacy-settings', 'vendors');
  expect(openAdPrivacySettingsWindow.mock.lastCall?.[0]).toMatchObject({
    tab: 'vendors',
    backgroundColor: '#111318',
    parent: window,
    modal: true,
  });
  mainWindow = null;
  await pages.request('main', 'ads:open-privacy-settings', 'VENDORS');
  const options = openAdPrivacySettingsWindow.mock.lastCall?.[0];
  expect(options).toMatchObject({ tab: 'purposes' });
  expect(options).not.toHaveProperty('modal');
});
