import { cpSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openWorld, ROOT, startApp, temporaryFolder, type World } from './support/start-app';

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
      BV_OVERLAY_FAKE_GAME: 'Aion 2',
    },
  });
  await (await app.mainWindow()).see('Continue with Discord');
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
