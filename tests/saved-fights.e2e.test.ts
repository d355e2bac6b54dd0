import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { join } from 'node:path';
import { fightBackups } from 'stand-ins/backend/world/fights';
import type { Play } from 'stand-ins/collector/play';
import type { PageClient } from 'stand-ins/shell/control-client';
import { expect, onTestFinished, test } from 'vitest';
import type { CombatHistoryReply } from '@/shared/fights/aion2-combat-summary';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { ROOT } from '../scripts/prepare.mjs';
import { openWorld, signIn, startApp } from './support/start-app';

const play = (play: Partial<Play>) => ({
  BV_COLLECTOR_PLAY: JSON.stringify({ loop: false, pauseMs: 0, ...play }),
});

/** A recorded game in place of a running one. */
const recordedGame = {
  BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
  BV_AION2_AUTHENTICATED_REPLAY: '1',
};

const history = (page: PageClient) =>
  page.evaluate<Extract<CombatHistoryReply, { combats: object }>>(
    'bvVantor.getAion2CombatHistory()',
  );

/** A game that runs and talks to its server, as far as this machine can tell. */
async function startGame() {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const script = `require('node:net').connect(${port}, '127.0.0.1')`;
  const game = spawn(process.execPath, ['-e', script], { argv0: 'Aion2.exe', stdio: 'ignore' });
  onTestFinished(() => {
    game.kill();
    server.close();
  });
}

/** Only there does the capture go through a program that a test can bring along. */
const testOnLinux = test.runIf(process.platform === 'linux');

testOnLinux('fights go from the game to the windows, the history and the account', async () => {
  const world = await openWorld();
  await startGame();
  const first = await startApp(world, {
    env: {
      BV_CAPTURE_HELPER: join(ROOT, 'stand-ins/collector/bv-capture'),
      ...play({ fights: ['boss', 'boss'], durationMs: 48_000, underwayMs: 40_000 }),
    },
  });
  const page = await first.mainWindow();
  await page.evaluate(`{
    window.told = [];
    bvVantor.onAion2Meter(({ party, totals }) => told.push({ party, total: totals.own?.damage }));
  }`);
  await signIn(first, page);

  // The first fight is over and the second goes on.
  const [ended, running] = await page.waitFor<{ party: PartyEncounter; total: number }[]>(
    `(() => {
      const ended = told.find(({ party }) => party?.reason === 'boss-defeated');
      const running = told.findLast(({ party }) => party?.state === 'active');
      return running?.party.firstHitAt > ended?.party.firstHitAt && [ended, running];
    })()`,
    { timeout: 30_000 },
  );
  expect(ended!.party.members).toHaveLength(8);
  expect(await page.evaluate('told.some(({ party }) => party?.detail?.actors.length === 8)')).toBe(
    true,
  );
  expect(running!.total).toBeGreaterThan(ended!.total);
  expect(await page.evaluate('bvVantor.getMeterSetup()')).toMatchObject({
    access: 'helper',
    npcap: 'running',
  });
  await first.shell.quit();
  expect(await first.ended).toBe(0);

  const uploads = () =>
    readFileSync(join(first.folder, 'aion2-debug.log'), 'utf8').match(/ fight-auto-upload /g);
  const next = await startApp(world, { folder: first.folder });
  const nextPage = await next.mainWindow();
  await nextPage.see('Mira');
  const { combats, publications, error } = await history(nextPage);
  expect(combats.map(({ scope, snapshot }) => [scope, snapshot.reason]).sort()).toEqual([
    ['own', 'boss-defeated'],
    ['own', 'stopped'],
    ['party', 'boss-defeated'],
    ['party', 'stopped'],
  ]);
  expect(error).toBeNull();
  await next.shell.quit();
  await next.ended;

  const backups = world.world.table(fightBackups);
  const kept = combats.flatMap(({ sourceKey }) =>
    backups.all().filter(({ fight }) => fight.sourceKey === sourceKey),
  );
  expect(kept.map(({ fight }) => fight.scope)).toEqual(['party', 'party']);
  expect(Object.values(publications)).toEqual(
    kept.map(({ id }) => ({ uploadId: id, published: true })),
  );
  expect(uploads()).toHaveLength(1);
});

test('a played fight is in the history, and its backup is found again after a restart', async () => {
  const world = await openWorld();
  const openHistory = (page: PageClient) => page.click({ selector: '[aria-label="Combat"]' });
  const openFight = (page: PageClient) => page.click({ selector: '[aria-label$=" tries"] button' });

  const first = await startApp(world, {
    env: { ...recordedGame, ...play({ fights: ['boss'], durationMs: 20_000, fast: true }) },
  });
  const page = await first.mainWindow();
  await signIn(first, page);
  await openHistory(page);
  await openFight(page);
  await page.waitFor(`document.querySelector('[aria-label="Player skills"]') !== null`);
  await page.click({ selector: 'button', text: 'Back up' });
  await page.see('Backed up privately to your account.');
  await first.shell.quit();
  await first.ended;

  const next = await startApp(world, { folder: first.folder });
  const nextPage = await next.mainWindow();
  await nextPage.see('Mira');
  await openHistory(nextPage);
  await openFight(nextPage);
  await nextPage.waitFor(
    `[...document.querySelectorAll('button:disabled')].some(({ textContent }) => textContent === 'Backed up')`,
  );
  await nextPage.click({ selector: '[role=tab]', text: 'Account backups' });
  await nextPage.see('39/100 backups');
  await nextPage.see('Remove backup');
});

test('a fight under way at the sign-out stays with its account', async () => {
  const app = await startApp(await openWorld(), {
    env: { ...recordedGame, ...play({ fights: ['boss'], durationMs: 600_000, underwayMs: 3000 }) },
  });
  const page = await app.mainWindow();
  await page.evaluate('bvVantor.onAion2Meter((status) => { window.meter = status; })');
  const fights = async () => (await history(page)).combats.map(({ scope }) => scope).sort();
  const signOut = async () => {
    await page.click({ selector: '[data-tour=account]' });
    await page.click({ selector: 'button', text: 'Sign out' });
  };
  await signIn(app, page);
  await page.waitFor(`window.meter?.party?.state === 'active'`, { timeout: 30_000 });
  await signOut();
  await signIn(app, page, 'Tamsin');
  await page.see('Tamsin');
  expect(await fights()).toEqual([]);
  await signOut();
  await signIn(app, page);
  await page.see('Miravel');
  expect(await fights()).toEqual(['own', 'party']);
});
