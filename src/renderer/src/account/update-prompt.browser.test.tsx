import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { UpdateState } from '@/shared/app-update';
import { UPDATE_DISMISSED_KEY } from '../player/use-update-dismissal';
import { appUpdateSummary } from './app-update-summary';
import { UpdatePrompt } from './update-prompt';

const bridge = {
  getAppUpdateState: vi.fn(async (): Promise<UpdateState> => ({ status: 'checking' })),
  onAppUpdateState: vi.fn((_listener: (state: UpdateState) => void) => () => {}),
  installAppUpdate: vi.fn(async () => {}),
  recordFeatureUse: vi.fn(),
};

window.bvVantor = bridge as unknown as VantorBridge;

beforeEach(() => localStorage.clear());

/** The page follows the main process from its first prompt on, for good. */
function ready(version: string) {
  const [listener] = bridge.onAppUpdateState.mock.calls[0]!;
  listener({ status: 'ready', version });
}

const title = page.getByText(/is ready$/);

test('offers each version until it is put off, in every window', async () => {
  await render(<UpdatePrompt />);
  await expect.element(title).not.toBeInTheDocument();
  ready('1.4.0-beta.2');
  await expect.element(title).toHaveTextContent('Nightly build 1.4.0-beta.2 is ready');
  ready('1.4.0');
  await expect.element(title).toHaveTextContent('Update 1.4.0 is ready');

  await page.getByRole('button', { name: 'Later' }).click();
  await expect.element(title).not.toBeInTheDocument();
  expect(localStorage.getItem(UPDATE_DISMISSED_KEY)).toBe('1.4.0');

  // Another window of the app clears the storage that they share.
  localStorage.clear();
  window.dispatchEvent(new StorageEvent('storage', { key: null }));
  await expect.element(title).toBeVisible();
});

test('a restart that fails says so and can be tried again', async () => {
  bridge.installAppUpdate.mockRejectedValueOnce(new Error('locked'));
  await render(<UpdatePrompt />);
  ready('1.5.0');
  const restart = page.getByRole('button', { name: 'Restart' });
  await restart.click();
  await expect.element(page.getByText('Could not restart. Try again.')).toBeVisible();
  await restart.click();
  await expect.element(page.getByRole('button', { name: 'Restarting…' })).toBeDisabled();

  // The app did not quit after all, and a newer version came.
  ready('1.5.1');
  await expect.element(restart).toBeEnabled();
});

test.each<[UpdateState | null, string]>([
  [null, 'Checking update status…'],
  [{ status: 'current', checkedAt: null }, 'Updates on.'],
  [{ status: 'current', checkedAt: 1 }, "You're up to date."],
  [{ status: 'downloading', version: '1.4.0', percent: 0 }, 'Downloading 1.4.0 · 0%'],
  [{ status: 'ready', version: '1.4.0' }, 'Version 1.4.0 is ready. Restart to finish.'],
  [
    { status: 'unavailable', reason: 'read-only' },
    "Can't update itself. Download the latest from localhost:4180.",
  ],
])('%j reads "%s"', (state, text) => {
  expect(appUpdateSummary(state)).toBe(text);
});
