import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { ROOT } from '../scripts/prepare.mjs';
import { openWorld, signIn, startApp, temporaryFolder } from './support/start-app';

const playing = {
  BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
  BV_AION2_AUTHENTICATED_REPLAY: '1',
  BV_COLLECTOR_PLAY: JSON.stringify({ fights: ['boss'], loop: false, durationMs: 2000 }),
};

/** Every text below a folder, as the app's partition keeps its cookies in files of its own. */
function texts(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => readFileSync(join(entry.parentPath, entry.name), 'utf8'));
}

test('a bug report tells what happened, but not who it happened to', async () => {
  const app = await startApp(await openWorld(), { env: playing });
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.see('Mira');
  await page.waitFor(
    'bvVantor.getAion2CombatHistory().then(({ combats }) => combats.length === 2)',
    {
      timeout: 30_000,
    },
  );
  const fight = await page.evaluate<string>(
    `bvVantor.getAion2CombatHistory().then(({ combats }) => bvVantor.aion2SupportReport(combats[0].sourceKey))`,
  );
  expect(JSON.parse(fight)).toMatchObject({ fightDiagnostics: 'recorded', region: 'eu' });

  const file = join(temporaryFolder(), 'report.json');
  await app.shell.answerDialog(file);
  await page.evaluate(`bvVantor.saveBugReport('The meter missed half of the fight.')`);
  const report = readFileSync(file, 'utf8');
  const { diagnostics, performance, combatLog } = JSON.parse(report);
  const events = diagnostics.context.entries.map(({ event }: { event: string }) => event);
  expect(events).toEqual(
    expect.arrayContaining(['session-changed', 'collector-status', 'own-identity', 'encounter']),
  );
  expect(performance.baseline.processes[0][1]).toBe('main');
  expect(combatLog.frames).toBeGreaterThan(0);

  const log = readFileSync(join(app.folder, 'aion2-debug.log'), 'utf8');
  const told = log + report + fight;
  const token = await page.evaluate<string>('bvVantor.getConvexToken()');
  const session = await page.evaluate<Record<string, string>>('bvVantor.getAuthSession()');
  const cookies =
    texts(join(app.folder, 'Partitions'))
      .join()
      .match(/[\w.-]{20,}/g) ?? [];
  const { openedAddresses } = await app.shell.state();
  const challenge = new URL(openedAddresses[0]!).searchParams.get('challenge')!;
  const identity = JSON.parse(readFileSync(join(app.folder, 'aion2-identity.json'), 'utf8'));
  const secrets = [token, ...cookies, challenge, session.email!, 'Mira', identity.name, app.folder];
  expect(cookies.length).toBeGreaterThan(0);
  expect(secrets.filter((secret) => told.includes(secret))).toEqual([]);
  expect(told).not.toMatch(/\b\d{1,3}(\.\d{1,3}){3}\b/);

  await page.evaluate('void bvVantor.signOut()');
  const left = () => readFileSync(join(app.folder, 'aion2-debug.log'), 'utf8');
  await expect.poll(left).toMatch(/^\S+ session-changed {"signedIn":false/);
  await app.shell.quit();
});

test('who stops sharing is not counted again, even if the app dies at once', async () => {
  const world = await openWorld();
  const first = await startApp(world);
  const page = await first.mainWindow();
  await page.see('Continue with Discord');
  expect(await page.evaluate('bvVantor.getUsageSharing()')).toBe(true);
  await page.evaluate('bvVantor.setUsageSharing(false)');
  first.child.kill('SIGKILL');
  await first.ended;

  const next = await startApp(world, { folder: first.folder });
  const nextPage = await next.mainWindow();
  await nextPage.see('Continue with Discord');
  expect(await nextPage.evaluate('bvVantor.getUsageSharing()')).toBe(false);
  expect(next.output()).not.toContain('[usage]');
  await next.shell.quit();
});
