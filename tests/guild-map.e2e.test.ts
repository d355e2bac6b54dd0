import { expect, test } from 'vitest';
import { accounts } from '../stand-ins/backend/world/accounts';
import { openWorld, signIn, startApp } from './support/start-app';

test('the map of the world comes with the app', async () => {
  const local = await openWorld();
  local.world.table(accounts).update('mira', { followedCharacterId: 'wow0' });
  const app = await startApp(local);
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.click({ selector: '[data-tour=guild]' });
  await page.click({ selector: '[role=tab]', text: 'Map' });
  await page.see('In the last 15 minutes');
  const selector = '[role=application] img';
  await page.waitFor(`document.querySelectorAll('${selector}').length > 4`);
  const tiles = await page.evaluate<number[]>(`(async () => {
    const tiles = [...document.querySelectorAll('${selector}')];
    await Promise.all(tiles.map((tile) => tile.decode()));
    return tiles.map((tile) => tile.naturalWidth);
  })()`);
  expect(new Set(tiles)).toEqual(new Set([256]));
});
