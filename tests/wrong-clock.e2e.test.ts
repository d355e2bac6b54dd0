import { test } from 'vitest';
import { lootSessions } from '../stand-ins/backend/world/loot';
import { notifications } from '../stand-ins/backend/world/notifications';
import { openWorld, signIn, startApp } from './support/start-app';

const MINUTE = 60_000;

test('a clock that is ahead keeps nobody from an open roll, nor from the guild’s alerts', async () => {
  const now = () => Date.now() - 20 * MINUTE;
  const local = await openWorld({ clock: now });
  const rolls = local.world.table(lootSessions);
  rolls.update('lanterns-loot2', { closesAt: now() + 15 * MINUTE });
  const app = await startApp(local, { env: { BV_OVERLAY_FAKE_GAME: 'Aion 2' } });
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.click({ selector: 'button', text: 'Open roll' });
  await page.see('Ends in 15m');
  await page.click({ selector: 'button', text: 'Roll now' });
  await page.see('Your roll');

  const stage = await app.shell.page(({ url }) => /overlay\.html(?!.*widget=)/.test(url));
  await stage.waitFor('bvOverlay.getStatus().then(({ visible }) => visible)');
  const inbox = local.world.table(notifications);
  const { id: _, ...former } = inbox.find({ accountId: 'mira', kind: 'announcement_posted' })!;
  inbox.insert({ ...former, title: 'Gates open early', createdAt: now(), readAt: null });
  await stage.see('Gates open early');
});
