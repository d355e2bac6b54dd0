import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { dialog, type OpenDialogOptions, type OpenDialogReturnValue } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SIGNED_OUT } from '@/shared/sign-in';
import { sessionOf, testAccount } from '../../../tests/support/account';
import { testChannels } from '../../../tests/support/channel-tester';
import { gameComputer, SHIPPED_ADDON } from '../../../tests/support/game-computer';
import { registerAddonChannels } from './addon-channels';
import { openAddon } from './open-addon';

vi.mock('electron', () => ({
  app: { isPackaged: false },
  dialog: { showOpenDialog: vi.fn() },
}));

const CHANGED = 'The account changed before the addon sync completed.';
const GUILD_DATA = {
  generatedAt: 1,
  guild: { id: 'g1', name: 'Guild' },
  viewer: { characterId: 'c1' },
};

let place: ReturnType<typeof gameComputer>;
let channels: ReturnType<typeof testChannels>;
const account = testAccount();
const recordFeatureUse = vi.fn();

beforeEach(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  recordFeatureUse.mockClear();
  place = gameComputer();
  const addon = openAddon(place.userData);
  addon.switchAddonIntentAccount('user-1');
  account.updateSession(sessionOf('user-1'));
  channels = testChannels();
  registerAddonChannels(channels, {
    addon,
    account,
    mainWindow: () => channels.mainWindow,
    addonSource: () => SHIPPED_ADDON,
    recordFeatureUse,
  });
});
afterEach(() => {
  vi.unstubAllEnvs();
  place.dispose();
});

test('installs the shipped addon and tells how it went', async () => {
  const { addonsPath } = place;
  expect(await channels.request('main', 'addon:get-installed-status')).toMatchObject({
    installed: false,
  });
  expect(await channels.request('main', 'addon:install')).toMatchObject({ ok: true });
  expect(existsSync(join(addonsPath, 'Brevane', 'Brevane.toc'))).toBe(true);
  expect(recordFeatureUse.mock.calls).toEqual([[{ feature: 'addon', action: 'installed' }]]);

  rmSync(place.client, { recursive: true });
  expect(await channels.request('main', 'addon:install')).toEqual({
    ok: false,
    installedPath: null,
    version: null,
    fileCount: 0,
    error: 'WoW Forever folder not found. Choose your game folder and try again.',
  });
  expect(recordFeatureUse).toHaveBeenCalledOnce();
});

test('writes and claims only for the account that is signed in', async () => {
  place.installAddon();
  const path = join(place.addonsPath, 'BrevaneData', 'GuildData.lua');
  const write = (payload: unknown, accountId: unknown) =>
    channels.request('main', 'addon:write-guild-data', payload, accountId);
  await expect(write(GUILD_DATA, 'user-2')).rejects.toThrow(CHANGED);
  expect(existsSync(path)).toBe(false);
  expect(await write(GUILD_DATA, 'user-1')).toEqual({ ok: true, error: null });
  expect(await write(null, 'user-1')).toEqual({ ok: true, error: null });
  expect(readFileSync(path, 'utf8')).toContain('BrevaneGuildData = nil');

  const claim = channels.request('main', 'addon:claim-intents', {}, 'user-1');
  account.updateSession(SIGNED_OUT);
  await expect(claim).rejects.toThrow(CHANGED);
  await expect(write(null, null)).rejects.toThrow(CHANGED);
  expect(await channels.request('main', 'addon:guild-tax-uploads', 'g1')).toEqual({
    batches: [],
    held: 0,
  });
  expect(await channels.request('main', 'addon:mark-guild-tax-upload', 'c', {})).toEqual({
    ok: false,
  });
});

test('answers nobody but the main page', async () => {
  await expect(channels.request('toolbar', 'addon:install')).rejects.toThrow(
    'Addon access is only available in the main app window.',
  );
  await expect(channels.request('main', 'addon:choose-location-sharing', 'true')).rejects.toThrow(
    'Choose on or off.',
  );
  expect(await channels.request('toolbar', 'wow-forever:session')).toBeNull();
});

test('one folder dialog at a time, and a cancelled one changes nothing', async () => {
  let answer: (value: OpenDialogReturnValue) => void = () => {};
  const open = vi.mocked(dialog.showOpenDialog);
  open.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  const choose = () => channels.request('main', 'addon:choose-folder');

  const first = choose();
  expect(await choose()).toBeNull();
  await vi.waitFor(() => expect(open).toHaveBeenCalledOnce());
  expect((open.mock.calls[0] as unknown[])[1] as OpenDialogOptions).toMatchObject({
    title: 'Choose your WoW Forever folder',
    defaultPath: place.client,
  });
  answer({ canceled: true, filePaths: [] });
  expect(await first).toBeNull();

  const second = choose();
  await vi.waitFor(() => expect(open).toHaveBeenCalledTimes(2));
  answer({ canceled: false, filePaths: [place.userData] });
  await expect(second).rejects.toThrow("Couldn't find the game executable.");
  expect(await channels.request('main', 'addon:detect-install')).toMatchObject({
    path: place.client,
  });
});
