import { join } from 'node:path';
import { fightBackups } from 'stand-ins/backend/world/fights';
import type { PageClient } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import type { CombatHistoryReply } from '@/shared/aion2-combat-summary';
import { ROOT } from '../scripts/prepare.mjs';
import { openWorld, signIn, startApp } from './support/start-app';

/** A recorded game in place of a running one. */
const playing = (play: object) => ({
  BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
  BV_AION2_AUTHENTICATED_REPLAY: '1',
  BV_COLLECTOR_PLAY: JSON.stringify({ fights: ['boss'], loop: false, pauseMs: 0, ...play }),
});

const history = (page: PageClient) =>
  page.evaluate<Extract<CombatHistoryReply, { combats: object }>>(
    'bvVantor.getAion2CombatHistory()',
  );

test('a fight is saved, also when the app quits in the middle of it', async () => {
  const world = await openWorld();
  const env = playing({ durationMs: 60_000 });
  const first = await startApp(world, { env });
  const page = await first.mainWindow();
  await signIn(first, page);
  await page.waitFor(
    `bvVantor.getAion2Meter().then(({ encounter }) => encounter?.state === 'active' && encounter.elapsedMs > 1000)`,
    { timeout: 30_000 },
  );
  expect((await history(page)).combats).toEqual([]);
  await first.shell.quit();
  await first.ended;

  const next = await startApp(world, { folder: first.folder });
  const nextPage = await next.mainWindow();
  await nextPage.see('Mira');
  const { combats, error } = await history(nextPage);
  expect(combats.map(({ scope }) => scope).sort()).toEqual(['own', 'party']);
  expect(error).toBeNull();

  const { sourceKey } = combats[0]!;
  const backup = await nextPage.evaluate<{ uploadId: string }>(
    `bvVantor.backUpAion2Combat('${sourceKey}')`,
  );
  expect(world.world.table(fightBackups).get(backup.uploadId)?.fight.sourceKey).toBe(sourceKey);
});

test('a played fight is in the history, and its backup is found again after a restart', async () => {
  const world = await openWorld();
  const openHistory = (page: PageClient) => page.click({ selector: '[aria-label="Combat"]' });
  const openFight = (page: PageClient) => page.click({ selector: '[aria-label$=" tries"] button' });

  const first = await startApp(world, { env: playing({ durationMs: 20_000, fast: true }) });
  const page = await first.mainWindow();
  await signIn(first, page);
  await openHistory(page);
  await openFight(page);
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
