import { cpSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { type PageClient, waitFor } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import { windowsProgram } from '@/main/system/powershell';
import { DEFAULT_APP_HOTKEY } from '@/shared/overlay/overlay-hotkey';
import {
  openWorld,
  ROOT,
  signIn,
  startApp,
  temporaryFolder,
  type World,
} from './support/start-app';

/** What a packaged app has beside its archive. */
function resources() {
  const folder = temporaryFolder();
  const collector = join(folder, 'collector');
  cpSync(join(ROOT, 'resources'), folder, { recursive: true });
  cpSync(join(ROOT, 'out/collector'), collector, { recursive: true });
  writeFileSync(join(collector, 'package.json'), '{ "type": "module" }');
  mkdirSync(join(collector, 'node_modules'));
  symlinkSync(join(ROOT, 'node_modules/koffi'), join(collector, 'node_modules/koffi'));
  return folder;
}

async function startAndQuit(world: World, system: string, packaged: boolean) {
  const folder = temporaryFolder();
  // The game that is only said to run never comes to the front.
  writeFileSync(join(folder, 'overlay-settings.json'), '{ "onlyAboveGame": false }');
  const app = await startApp(world, {
    folder,
    saboteur: './tests/support/electron-types.mjs',
    env: {
      BV_SHELL_SYSTEM: system,
      BV_SHELL_PACKAGED: packaged ? resources() : '',
      // Windows no longer knows a folder that was moved to a drive that is gone.
      BV_SHELL_NO_PATH: 'desktop',
      BV_OVERLAY_FAKE_GAME: 'Aion 2',
    },
  });
  await signIn(app, await app.mainWindow());
  await app.shell.page(({ url }) => url.includes('widget=meter'));
  await app.shell.quit();
  expect(await app.ended).toBe(0);
}

test.each(['win32', 'darwin', 'linux'])(
  'on %s the app starts with what Electron has there, packaged and not',
  async (system) => {
    const world = await openWorld();
    await Promise.all([startAndQuit(world, system, false), startAndQuit(world, system, true)]);
  },
);

test('on macOS the app goes on without its window, and comes back with it', async () => {
  const app = await startApp(await openWorld(), { env: { BV_SHELL_SYSTEM: 'darwin' } });
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.see('Miravel');
  await page.close();
  // Alerts go on as well, from a page that nobody sees.
  await app.shell.page(({ url }) => url.includes('overlay.html'));
  expect(await app.startAgain()).toBe(0);
  await (await app.mainWindow()).see('Miravel');
});

/** An installed app on Windows, which answers with `told` whatever it is asked. */
async function startOnWindows(told: string, env?: Record<string, string>) {
  const programs = temporaryFolder();
  const powershell = join(programs, windowsProgram('WindowsPowerShell/v1.0/powershell.exe'));
  writeFileSync(powershell, `#!/bin/sh\necho '${told}'`, { mode: 0o755 });
  writeFileSync(join(programs, 'app-update.yml'), 'publisherName: Brevane Ltd');
  return startApp(await openWorld(), {
    saboteur: './tests/support/updater.mjs',
    env: {
      BV_SHELL_SYSTEM: 'win32',
      BV_SHELL_PACKAGED: programs,
      PATH: `${programs}${delimiter}${process.env.PATH}`,
      ...env,
    },
  });
}

async function downloadUpdate(page: PageClient) {
  await page.evaluate('void bvVantor.checkForAppUpdate()');
  await page.waitFor(`bvVantor.getAppUpdateState().then(({ status }) => status === 'ready')`);
}

test('on Windows an app with more rights still hears of its icon, waits in the tray, and keeps them with an update', async () => {
  const app = await startOnWindows('True', { BV_SHELL_ELEVATED: '1' });
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.see('Miravel');
  const isShown = async () =>
    (await app.shell.pages()).some(({ id, visible }) => visible && id === page.info.id);

  // The menu that the shell has by itself would close the window.
  await page.press('Control+W');
  await page.evaluate('new Promise((done) => setTimeout(done, 20))');
  expect(await isShown()).toBe(true);
  const zoom = 'document.documentElement.currentCSSZoom';
  await page.press('Control+=');
  await page.waitFor(`${zoom} > 1`);
  await page.press('Control+0');
  await page.waitFor(`${zoom} === 1`);
  await page.close();
  await waitFor(async () => !(await isShown()));
  const { notifications } = await app.shell.state();
  expect(notifications).toMatchObject([{ title: 'Brevane is still running' }]);
  await app.shell.pressTray();
  expect(await isShown()).toBe(true);
  await app.shell.pressShortcut(DEFAULT_APP_HOTKEY);
  expect(await isShown()).toBe(false);
  expect(await app.startAgain()).toBe(0);
  expect(await isShown()).toBe(true);

  await downloadUpdate(page);
  await page.evaluate('bvVantor.installAppUpdate()');
  const restart = readFileSync(join(app.folder, 'update-as-administrator.json'), 'utf8');
  expect(JSON.parse(restart)).toEqual({ chosen: true });
});

test('on Windows a restart as administrator leaves the waiting update to a later end', async () => {
  const app = await startOnWindows('{"outcome":"started"}');
  const page = await app.mainWindow();
  await downloadUpdate(page);
  await page.evaluate('void bvVantor.restartAsAdministrator()');
  expect(await app.ended).toBe(0);
  // The installer would end the copy that has just taken over.
  expect(app.output()).not.toContain('The installer runs.');
});
