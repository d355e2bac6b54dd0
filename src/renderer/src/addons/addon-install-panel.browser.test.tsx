import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { AddonInstallResult, InstalledAddon } from '@/shared/addon/addon-install';
import { type AddonInstallLocation, MISSING_INSTALL } from '@/shared/addon/addon-location';
import { wowForeverAddon } from '../player/addon/game-addons';
import { useAddonInstall } from '../player/addon/use-addon-install';
import { AddonInstallPanel } from './addon-install-panel';

const GAME: AddonInstallLocation = { found: true, path: '/game', addonsPath: '/game/AddOns' };
const ABSENT: InstalledAddon = { installed: false, version: null, path: null, updatedFrom: null };
const INSTALLED = { ...ABSENT, installed: true, version: '2.0' };
const DONE = { ok: true, error: null } as AddonInstallResult;

const bridge = {
  detectAddonInstall: vi.fn<() => Promise<AddonInstallLocation>>(),
  getInstalledStatus: vi.fn<() => Promise<InstalledAddon>>(),
  chooseAddonFolder: vi.fn<() => Promise<AddonInstallLocation | null>>(),
  installAddon: vi.fn<() => Promise<AddonInstallResult>>(),
};

function Panel() {
  return <AddonInstallPanel game={wowForeverAddon} install={useAddonInstall()} />;
}

async function show(game: AddonInstallLocation, status = ABSENT) {
  bridge.detectAddonInstall.mockResolvedValue(game);
  bridge.getInstalledStatus.mockResolvedValue(status);
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <Panel />
    </QueryClientProvider>,
  );
}

const text = (value: string) => page.getByText(value, { exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });

/** A request that is answered when the test says so. */
function waiting<Value>() {
  let answer: (value: Value) => void = () => {};
  const promise = new Promise<Value>((resolve) => {
    answer = resolve;
  });
  return { promise, answer };
}

beforeEach(() => {
  vi.resetAllMocks();
  window.bvVantor = bridge as unknown as VantorBridge;
});

test('a chosen folder shows at once, while the app looks into it', async () => {
  await show(MISSING_INSTALL);
  await expect.element(text('Game not found')).toBeVisible();
  expect(button('Addon options').query()).toBeNull();

  bridge.chooseAddonFolder.mockRejectedValueOnce(new Error('Choose another folder.'));
  await button('Choose folder').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^Choose another folder\.$/);

  const looked = waiting<AddonInstallLocation>();
  bridge.chooseAddonFolder.mockResolvedValueOnce(GAME);
  bridge.detectAddonInstall.mockReturnValue(looked.promise);
  await button('Choose folder').click();
  await expect.element(text('Checking…')).toBeVisible();
  expect(button('Check again').query()).toBeNull();
  looked.answer(GAME);
  await expect.element(text('Not installed')).toBeVisible();
});

test('installing lasts until the new version shows, and tells what the player has to do', async () => {
  await show(GAME);
  const installed = waiting<AddonInstallResult>();
  bridge.installAddon.mockReturnValue(installed.promise);
  await button('Install addon').click();
  await expect.element(button('Installing…')).toBeDisabled();

  bridge.getInstalledStatus.mockResolvedValue(INSTALLED);
  installed.answer(DONE);
  await expect.element(text('Installed · v2.0')).toBeVisible();
  await expect.element(page.getByRole('status')).toHaveTextContent('Run /reload in WoW to finish.');
});

test('a failed repair says why and leaves the addon as it is', async () => {
  await show(GAME, INSTALLED);
  bridge.installAddon.mockResolvedValue({ ...DONE, ok: false, error: 'The disk is full.' });
  await button('Addon options').click();
  await button('Repair addon').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The disk is full.');
  await expect.element(text('Installed · v2.0')).toBeVisible();
});

test('a failed look is repeated only when asked to', async () => {
  bridge.detectAddonInstall.mockRejectedValue(new Error('The folder is a link.'));
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <Panel />
    </QueryClientProvider>,
  );
  await expect.element(text('The folder is a link.')).toBeVisible();
  expect(bridge.detectAddonInstall).toHaveBeenCalledOnce();
  bridge.detectAddonInstall.mockResolvedValue(GAME);
  bridge.getInstalledStatus.mockResolvedValue({ ...INSTALLED, updatedFrom: '1.0' });
  await button('Check again').click();
  await expect.element(text('Run /reload in WoW to finish.')).toBeVisible();
});
