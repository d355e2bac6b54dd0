import { copyFileSync, existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { playGame } from 'stand-ins/addon/game';
import { activities, signUps } from 'stand-ins/backend/world/activities';
import { characters } from 'stand-ins/backend/world/characters';
import { listings } from 'stand-ins/backend/world/market';
import { raidLogSegments } from 'stand-ins/backend/world/raid-logs';
import { raidReservations } from 'stand-ins/backend/world/raid-reservations';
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

  // The page goes with its account, and answers nothing more.
  await page.evaluate('void bvVantor.signOut()');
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
  await press('World of Warcraft: Forever');
  await page.see('Filled in from Anselm');
  await page.waitFor("document.querySelector('dialog [type=submit]')?.disabled === false");
  await page.press('Escape');
  await press('Join guild');
  await page.click({ selector: '[aria-label^="Settings"]' });
  await page.click({ selector: '[role="tab"]', text: 'WoW Forever addon' });
  await page.see('Anselm');
  await page.see('The Long Way Home');
});

/** What the game copies for an item. */
function itemCode(character: string, count: number) {
  const hex = (text: string) => Buffer.from(text).toString('hex');
  const item = [910010, count, hex('item:910010'), hex('Frostpetal')];
  return ['BVM1', hex(character), hex('Emberfall'), ...item].join(':');
}

test('guild and game hear of each other, each thing once, also when the page is replaced', async () => {
  const game = gameComputer();
  onTestFinished(game.dispose);
  game.installAddon();
  const folder = temporaryFolder();
  copyFileSync(game.locationPath, join(folder, 'addon-location.json'));
  const local = await openWorld();
  const { world } = local;
  const env = { BV_ADDON_SOURCE_PATH: dirname(SHIPPED_ADDON) };
  const app = await startApp(local, { folder, env });
  const page = await app.mainWindow();
  const player = { name: 'Mirawen', guild: 'The Long Way Home' };
  const play = () => playGame(game.client, player);
  (await play()).logOut();
  await signIn(app, page);
  await page.see('Mira');

  const [reserver] = world.table(raidReservations).find({ managed: true })!.participants;
  const { name: reservedBy } = world.table(characters).get(reserver!.characterId)!;
  await vi.waitFor(async () => {
    const { read } = await play();
    expect(read('Brevane.Member("Grumbold").main')).toBe(true);
    expect(read(`Brevane.ReservedBy(${reserver!.itemIds[0]})`)).toContain(reservedBy);
  }, 20_000);

  const counts = Array.from({ length: 40 }, (_, index) => index + 1);
  const offered = () =>
    world
      .table(listings)
      .where({ characterId: 'wow0' })
      .map(({ quantity }) => quantity);
  const before = offered().length;
  const played = await play();
  for (const count of counts) {
    const fields = `{ code = "${itemCode('Mirawen', count)}", offer = "gift" }`;
    played.run(`Brevane.Request("marketOffer", ${fields})`);
  }
  played.run(`
    local now = time()
    local seen = { class = "MAGE", seconds = 1200, firstSeen = now - 1200, lastSeen = now }
    BrevaneDB.raidLogs = { raid = {
      character = "Mirawen", guildName = "The Long Way Home", instanceName = "Emberfall",
      instanceId = 5, startedAt = now - 1200, endedAt = now, members = { Mirawen = seen },
    } }`);
  played.logOut();

  await vi.waitFor(() => expect(offered().length).toBeGreaterThan(before + 2), {
    timeout: 20_000,
    interval: 1,
  });
  await page.evaluate('location.reload()');
  await vi.waitFor(async () => {
    const { read } = await play();
    expect(read('Chat')).toEqual(counts.map(() => 'Offer posted.'));
  }, 20_000);
  expect(offered().slice(before)).toEqual(counts);

  await vi.waitFor(() => expect(world.table(raidLogSegments).get('raid')).toBeDefined(), 20_000);
  await page.click({ selector: '[aria-label^="Settings"]' });
  await page.click({ selector: '[role="tab"]', text: 'WoW Forever addon' });
  await page.click({ selector: 'button', text: 'Emberfall · ' });
  await page.click({ selector: 'button', text: 'Record 1 attendance' });
  await page.see('Saved attendance for 1 character');
  const raid = world.table(activities).find({ name: 'Emberfall world bosses' })!;
  const came = world.table(signUps).find({ activityId: raid.id, characterId: 'wow0' });
  expect(came?.status).toBe('attended');
});
