import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { UpdateChannel, UpdateState } from '@/shared/app-update';
import { DEFAULT_OVERLAY_SETTINGS } from '@/shared/overlay/overlay';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import { AccountPage } from './account-page';

const updates: { push?: (state: UpdateState) => void } = {};

const bridge = {
  platform: 'win32',
  arch: 'x64',
  signOut: vi.fn(async () => {}),
  getWindowsStartup: vi.fn(async (): Promise<boolean | null> => false),
  setWindowsStartup: vi.fn(async (_on: boolean) => {}),
  getUsageSharing: vi.fn(async () => true),
  setUsageSharing: vi.fn(async (on: boolean) => on),
  getUpdateChannel: vi.fn(async (): Promise<UpdateChannel> => 'stable'),
  setUpdateChannel: vi.fn(async (channel: UpdateChannel) => channel),
  getAppUpdateState: vi.fn(async (): Promise<UpdateState> => ({ status: 'current', checkedAt: 1 })),
  onAppUpdateState(listener: (state: UpdateState) => void) {
    updates.push = listener;
    return () => {};
  },
  checkForAppUpdate: vi.fn(async (): Promise<UpdateState> => ({ status: 'checking' })),
  getOverlayStatus: vi.fn(async () => ({
    appHotkeyAvailable: false,
    settings: { ...DEFAULT_OVERLAY_SETTINGS, appHotkey: DEFAULT_OVERLAY_SETTINGS.hotkey },
  })),
  onOverlayStatus: () => () => {},
  getAion2Meter: vi.fn(async () => ({ available: false, encounter: null })),
  getAion2NpcapStatus: vi.fn(async () => ({ service: 'running' })),
  detectAddonInstall: async () => ({ addonsPath: '/game/AddOns' }),
  getInstalledStatus: async () => ({ installed: true, version: '4.5.6' }),
  recordFeatureUse: vi.fn(),
  openDiscord: vi.fn(async () => {}),
};

const refusal = new Error('refused');

beforeEach(() => {
  vi.clearAllMocks();
  window.bvVantor = bridge as unknown as VantorBridge;
});

function show(auth: AccountSession = SIGNED_OUT) {
  const actions = {
    onSignedOut: vi.fn(),
    onStartTour: vi.fn(),
    onChangeAppHotkey: vi.fn(),
    onOpenReleaseNotes: vi.fn(),
  };
  void render(
    <QueryClientProvider client={new QueryClient()}>
      <AccountPage auth={auth} version="1.2.3" {...actions} />
    </QueryClientProvider>,
  );
  return actions;
}

const text = (value: string) => page.getByText(value, { exact: true });
const toggle = (name: string) => page.getByRole('switch', { name });
const button = (name: string) => page.getByRole('button', { name, exact: true });

test.each([
  {
    name: 'Share usage data',
    write: bridge.setUsageSharing,
    before: true,
    warning: 'Could not change usage sharing. Try again.',
  },
  {
    name: 'Nightly access',
    write: bridge.setUpdateChannel,
    before: false,
    warning: 'Could not change nightly access. Try again.',
  },
])(
  '"$name" goes back when it is refused, and says so',
  async ({ name, write, before, warning }) => {
    write.mockRejectedValueOnce(refusal);
    show();
    const control = toggle(name);
    await control.click();
    await expect.element(text(warning)).toBeVisible();
    await expect.element(control).toHaveAttribute('aria-checked', String(before));

    await control.click();
    await expect.element(control).toHaveAttribute('aria-checked', String(!before));
    await expect.element(text(warning)).not.toBeInTheDocument();
  },
);

test('a change that the main process answers with the old value counts as refused', async () => {
  bridge.setUpdateChannel.mockResolvedValueOnce('stable');
  show();
  await toggle('Nightly access').click();
  await expect.element(text('Could not change nightly access. Try again.')).toBeVisible();
  await expect.element(toggle('Nightly access')).not.toBeChecked();
});

test('the start with Windows shows what Windows says', async () => {
  bridge.getWindowsStartup.mockRejectedValueOnce(refusal);
  show();
  await expect.element(text('Could not read your Windows startup setting.')).toBeVisible();
  await button('Retry').click();

  const control = toggle('Start at Windows sign-in');
  bridge.setWindowsStartup.mockRejectedValueOnce(refusal);
  await control.click();
  const warning = text('Could not change your Windows startup setting. Try again.');
  await expect.element(warning).toBeVisible();
  await expect.element(control).not.toBeChecked();

  bridge.getWindowsStartup.mockResolvedValueOnce(true);
  await control.click();
  await expect.element(control).toBeChecked();
  await expect.element(warning).not.toBeInTheDocument();
});

test('a sign-out that fails can be tried again', async () => {
  bridge.signOut.mockRejectedValueOnce(refusal);
  const { onSignedOut } = show({
    signedIn: true,
    userId: 'ada',
    displayName: null,
    email: 'ada@example.com',
    imageUrl: null,
    admin: false,
  });
  await expect.element(text('ada@example.com')).toBeVisible();
  await expect.element(text('Discord account')).toBeVisible();
  await expect
    .element(page.getByText('Brevane desktop v1.2.3 · WoW Forever addon v4.5.6'))
    .toBeVisible();
  await button('Sign out').click();
  await expect.element(text('Sign-out failed. Try again.')).toBeVisible();
  expect(onSignedOut).not.toHaveBeenCalled();
  await button('Sign out').click();
  await vi.waitFor(() => expect(onSignedOut).toHaveBeenCalledOnce());
});

test('follows an update from the check to the restart', async () => {
  show();
  await expect.element(text("You're up to date.")).toBeVisible();
  await button('Check for updates').click();
  await expect.element(button('Checking…')).toBeDisabled();
  updates.push?.({ status: 'downloading', version: '1.3.0', percent: 40 });
  const progress = page.getByRole('progressbar', { name: 'Downloading 1.3.0' });
  await expect.element(progress).toHaveAttribute('aria-valuenow', '40');
  updates.push?.({ status: 'ready', version: '1.3.0' });
  await expect.element(button('Restart to update')).toBeEnabled();
  updates.push?.({ status: 'current', checkedAt: 1 });
});

test('support info is copied, or shown where the clipboard refuses', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText');
  write.mockRejectedValueOnce(refusal).mockResolvedValueOnce();
  bridge.getAion2NpcapStatus.mockRejectedValueOnce(refusal);
  show();
  await expect
    .element(text('Another app or overlay shortcut uses this key. Pick another.'))
    .toBeVisible();
  await expect.element(text('Show or hide Brevane')).toBeVisible();
  await button('Copy').click();
  await expect.element(text('Copy failed. Select and copy the text below.')).toBeVisible();
  const shown = page.getByText('Brevane desktop support info');
  expect(shown.element().textContent).toBe(
    [
      'Brevane desktop support info',
      'Version: 1.2.3',
      'System: Windows x64',
      'Nightly access: off',
      "Updates: You're up to date.",
      'Overlay: In game',
      'Track AION 2 damage: on',
      'Damage meter: Off',
      'Npcap: unknown',
    ].join('\n'),
  );
  expect(bridge.recordFeatureUse).not.toHaveBeenCalled();

  await button('Copy').click();
  await expect.element(button('Copied')).toBeVisible();
  expect(write).toHaveBeenLastCalledWith(expect.stringContaining('Npcap: running'));
  await expect.element(shown).not.toBeInTheDocument();
});
