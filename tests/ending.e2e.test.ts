import { join } from 'node:path';
import type { PageClient } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import type { CombatHistoryReply } from '@/shared/fights/aion2-combat-summary';
import type { FarmingSession } from '@/shared/readings/farming';
import { ROOT } from '../scripts/prepare.mjs';
import { openWorld, signIn, startApp } from './support/start-app';

/** A recorded game in place of a running one, with one boss after another. */
const playing = (durationMs: number) => ({
  BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
  BV_AION2_AUTHENTICATED_REPLAY: '1',
  BV_OVERLAY_FAKE_GAME: 'Aion 2',
  BV_COLLECTOR_PLAY: JSON.stringify({ fights: ['boss'], loop: true, pauseMs: 0, durationMs }),
});
const fighting = (page: PageClient) =>
  page.waitFor(
    `bvVantor.getAion2Encounter().then((fight) => fight?.state === 'active' && fight.damage > 0)`,
    { timeout: 30_000 },
  );

test('an update waits until the fight is saved, and the meter goes on if it fails', async () => {
  const world = await openWorld();
  const app = await startApp(world, {
    saboteur: './tests/support/updater.mjs',
    env: { ...playing(600_000), APPIMAGE: '/opt/brevane.AppImage' },
  });
  const page = await app.mainWindow();
  await signIn(app, page);
  const becomes = (status: string) =>
    page.waitFor(`bvVantor.getAppUpdateState().then((update) => update.status === '${status}')`);
  const update = async () => {
    await fighting(page);
    await page.evaluate('void bvVantor.checkForAppUpdate()');
    await becomes('ready');
    await page.evaluate('void bvVantor.installAppUpdate()');
  };
  await update();
  await becomes('failed');
  await app.shell.page(({ url }) => url.includes('widget=toolbar'));
  await update();
  await app.ended;

  const next = await startApp(world, { folder: app.folder });
  const nextPage = await next.mainWindow();
  await nextPage.see('Mira');
  const { combats } = await nextPage.evaluate<Extract<CombatHistoryReply, { combats: object }>>(
    'bvVantor.getAion2CombatHistory()',
  );
  expect(combats.map(({ scope, snapshot }) => [scope, snapshot.reason]).sort()).toEqual([
    ['own', 'stopped'],
    ['own', 'stopped'],
    ['party', 'stopped'],
    ['party', 'stopped'],
  ]);
});

test('what Windows ends with its session is kept', async () => {
  const world = await openWorld();
  const start = (folder?: string) =>
    startApp(world, { env: playing(4000), ...(folder && { folder }) });
  const app = await start();
  await signIn(app, await app.mainWindow());
  const overlay = await app.shell.page(({ url }) => url.includes('widget=toolbar'));
  await overlay.evaluate(`bvOverlay.commandFarming('start')`);
  const looted = await overlay.waitFor<FarmingSession['items']>(
    'bvOverlay.farmingSession().then(({ items }) => items.length > 0 && items)',
    { timeout: 30_000 },
  );
  // The second change follows too soon to be written by itself.
  for (const alertVolume of [10, 30])
    await overlay.evaluate(`bvOverlay.updateSettings({ alertVolume: ${alertVolume} })`);
  await app.shell.endSession();

  const next = await start(app.folder);
  const page = await next.mainWindow();
  await page.see('Mira');
  const nextOverlay = await next.shell.page(({ url }) => url.includes('widget=toolbar'));
  expect(await nextOverlay.evaluate('bvOverlay.getStatus()')).toMatchObject({
    settings: { alertVolume: 30 },
  });
  const [session] = await nextOverlay.evaluate<FarmingSession[]>('bvOverlay.farmingHistory()');
  expect(session?.items.length).toBeGreaterThanOrEqual(looted.length);
});
