import { copyFileSync, existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { playGame } from 'stand-ins/addon/game';
import { expect, onTestFinished, test, vi } from 'vitest';
import { gameComputer, SHIPPED_ADDON } from './support/game-computer';
import { openWorld, signIn, startApp, temporaryFolder } from './support/start-app';

test('the app installs the addon, collects what the game saves and clears up at sign-out', async () => {
  const game = gameComputer();
  onTestFinished(game.dispose);
  const folder = temporaryFolder();
  copyFileSync(game.locationPath, join(folder, 'addon-location.json'));
  const env = { BV_ADDON_SOURCE_PATH: dirname(SHIPPED_ADDON) };
  const app = await startApp(await openWorld(), { folder, env });
  const page = await app.mainWindow();
  const ask = (request: string) => page.evaluate(`bvVantor.${request}`);

  expect(await ask('detectAddonInstall()')).toMatchObject({ path: game.client });
  expect(await ask('installAddon()')).toMatchObject({ ok: true });
  expect(await ask('getInstalledStatus()')).toMatchObject({ installed: true });

  await signIn(app, page);
  await page.see('Mira');
  const data = { generatedAt: 1, guild: { id: 'g', name: 'Guild' }, viewer: { characterId: 'c' } };
  const write = `getAuthSession().then(({ userId }) => bvVantor.writeAddonGuildData(${JSON.stringify(data)}, userId))`;
  expect(await ask(write)).toEqual({ ok: true, error: null });

  const played = await playGame(game.client);
  expect(played.read('Brevane.Guild().guild.name')).toBe('Guild');
  played.run('BrevaneDB.raidLogs = { raid = { character = "Mira", startedAt = time() } }');
  played.logOut();
  expect(await ask('getSavedSnapshot()')).toMatchObject({ db: { character: { name: 'Mira' } } });
  const collected = () => expect(existsSync(join(folder, 'raid-logs.json'))).toBe(true);
  await vi.waitFor(collected, 20_000);

  await ask('signOut()');
  const cleared = async () =>
    expect((await playGame(game.client)).read('Brevane.Guild()')).toBeNull();
  await vi.waitFor(cleared, 20_000);
});

test('a newcomer sets the addon up and joins the guild that the game saw them in', async () => {
  const game = gameComputer();
  onTestFinished(game.dispose);
  const env = { BV_ADDON_SOURCE_PATH: dirname(SHIPPED_ADDON), WINEPREFIX: game.userData };
  const app = await startApp(await openWorld(), { env });
  const page = await app.mainWindow();
  const press = (text: string) => page.click({ selector: 'button', text });

  await page.see('Game not found');
  await app.shell.answerDialog([game.client]);
  await press('Choose folder');
  await press('Install addon');
  await page.see('Run /reload in WoW to finish.');

  const played = await playGame(game.client, { name: 'Anselm', guild: 'The Long Way Home' });
  played.logOut();
  await signIn(app, page, 'Robin');
  await press('Join guild');
  await page.click({ selector: '[aria-label^="Settings"]' });
  await page.click({ selector: '[role="tab"]', text: 'WoW Forever addon' });
  await page.see('Anselm');
  await page.see('The Long Way Home');
});
