import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { type ClientRequest, type RequestOptions, request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { configureRequestUrl, type DownloadOptions, HttpExecutor } from 'builder-util-runtime';
import { AppImageUpdater } from 'electron-updater';
import { startWorld, type World } from 'stand-ins/backend/start-world';
import { releases } from 'stand-ins/backend/world/releases';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { UpdateState } from '@/shared/app-update';
import { buildSettings } from '@/shared/build-settings';
import { testChannels } from '../../../../tests/support/channel-tester';
import { startAppUpdates } from './app-updates';

let folder = '';
let world: World;

vi.mock('electron', () => ({
  app: { isPackaged: true, getPath: () => folder, getVersion: () => '1.0.0' },
  BrowserWindow: { getAllWindows: () => [] },
}));

/** The shell's own requests need the shell. */
class PlainRequests extends HttpExecutor<ClientRequest> {
  createRequest(options: RequestOptions, callback: (response: never) => void) {
    return request(options, callback as never);
  }

  download(url: URL, destination: string, options: DownloadOptions): Promise<string> {
    return options.cancellationToken.createPromise((resolve, reject, onCancel) => {
      const target = { headers: options.headers ?? {} };
      configureRequestUrl(url, target);
      const callback = (error: Error | null) => (error ? reject(error) : resolve(destination));
      this.doDownload(
        target,
        { destination, options, onCancel, callback, responseHandler: null },
        0,
      );
    });
  }
}

/** The updater that players have, for an app that is installed in the test's folder. */
function installedUpdater() {
  const updater = new AppImageUpdater(null, {
    version: '1.0.0',
    name: 'Brevane',
    isPackaged: true,
    appUpdateConfigPath: join(folder, 'app-update.yml'),
    userDataPath: folder,
    baseCachePath: folder,
    whenReady: async () => {},
    relaunch() {},
    quit() {},
    onQuit() {},
  });
  return Object.assign(updater, { httpExecutor: new PlainRequests() });
}

function start() {
  const channels = testChannels();
  const updates = startAppUpdates(channels, {
    onChange() {},
    onRestartToUpdate: async () => () => {},
    recordUsage() {},
    recordFeatureUse() {},
    loadUpdater: installedUpdater,
  });
  const reached = (status: UpdateState['status']) =>
    vi.waitFor(() => {
      expect(updates.state().status).toBe(status);
      return updates.state();
    });
  return { channels, updates, reached };
}

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'update-feed-'));
  world = await startWorld();
  const installed = join(folder, 'Brevane.AppImage');
  writeFileSync(installed, 'The app as it is.');
  // Packaging puts it beside the app.
  writeFileSync(join(folder, 'app-update.yml'), 'updaterCacheDirName: downloads');
  vi.stubEnv('APPIMAGE', installed);
  buildSettings.updateFeed = `${world.url}/Brevane/desktop/`;
  vi.useFakeTimers({ toFake: ['setInterval'] });
  for (const level of ['info', 'warn', 'error', 'debug'] as const) {
    vi.spyOn(console, level).mockImplementation(() => {});
  }
});
afterEach(async () => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  await world.stop();
  rmSync(folder, { recursive: true });
});

test('a newer release on the feed is downloaded, checked and ready', async () => {
  world.world.table(releases).update('latest', { version: '9.0.4' });
  world.world.table(releases).update('beta', { version: '9.1.0-beta.2' });
  const { updates, reached } = start();
  await updates.check();
  expect(await reached('ready')).toEqual({ status: 'ready', version: '9.0.4' });
  const downloaded = join(folder, 'downloads/pending/Brevane-9.0.4.AppImage');
  expect(existsSync(downloaded) && readFileSync(downloaded, 'utf8')).toContain('9.0.4');
});

test('those who joined the beta get the beta', async () => {
  world.world.table(releases).update('latest', { version: '1.0.0' });
  world.world.table(releases).update('beta', { version: '9.1.0-beta.2' });
  const { channels, updates, reached } = start();
  await updates.check();
  expect(await reached('current')).toMatchObject({ checkedAt: expect.any(Number) });
  await channels.request('main', 'app-update:set-channel', 'beta');
  expect(await reached('ready')).toEqual({ status: 'ready', version: '9.1.0-beta.2' });
});

test('a feed that can not be reached has its sentence', async () => {
  const { updates, reached } = start();
  world.world.setOnline(false);
  await updates.check();
  expect(await reached('failed')).toMatchObject({
    message: "Couldn't reach the update server. Check your connection.",
  });
});
