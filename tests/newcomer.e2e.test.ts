import { join } from 'node:path';
import { expect, test } from 'vitest';
import { DEFAULT_APP_HOTKEY } from '@/shared/overlay/overlay-hotkey';
import { ROOT } from '../scripts/prepare.mjs';
import { openWorld, signIn, startApp } from './support/start-app';

test('a newcomer signs in through the browser, starts the app again and quits', async () => {
  const app = await startApp(await openWorld());
  const page = await app.mainWindow();
  await page.see('Sign in for guild events, loot and character sync.');

  await signIn(app, page);
  await page.see('Miravel');
  const browser = await app.shell.page(({ kind }) => kind === 'outside');
  await browser.see("You're signed in to Brevane.");

  // A second start brings the window of the first back, and opens none.
  const shown = async () =>
    (await app.shell.pages()).filter(({ kind, visible }) => kind === 'window' && visible);
  await app.shell.pressShortcut(DEFAULT_APP_HOTKEY);
  expect(await shown()).toEqual([]);
  expect(await app.startAgain()).toBe(0);
  expect(await shown()).toMatchObject([{ title: 'Brevane', focused: true }]);

  await app.shell.quit();
  expect(await app.ended).toBe(0);
});

test('someone who signed in once is greeted at the next start, whatever ended the app', async () => {
  const world = await openWorld();
  const first = await startApp(world);
  await signIn(first, await first.mainWindow());
  await (await first.mainWindow()).see('Miravel');
  first.child.kill('SIGKILL');
  await first.ended;

  const next = await startApp(world, { folder: first.folder });
  await (await next.mainWindow()).see('Miravel');
});

test('a session that ends elsewhere leads back to the sign-in', async () => {
  const local = await openWorld();
  const app = await startApp(local);
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.see('Miravel');
  local.world.endSessions();
  await page.see('Continue with Discord');
});

/** `npm run bench start` says how soon. */
test('a newcomer watches a fight right after the sign-in', async () => {
  const app = await startApp(await openWorld(), {
    env: {
      // There the collector is a process of the shell.
      BV_SHELL_SYSTEM: 'win32',
      BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
      BV_AION2_AUTHENTICATED_REPLAY: '1',
    },
  });
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.see('Current fight', { timeout: 30_000 });
});

test('somebody without a character finds theirs in the Armory, and the app turns to it', async () => {
  const app = await startApp(await openWorld());
  const page = await app.mainWindow();
  await signIn(app, page, 'Robin');
  await page.click({ selector: 'button', text: 'AION 2' });
  await page.fill({ selector: 'dialog input' }, 'Robin');
  await page.press('Enter');
  await page.click({ selector: 'dialog button', text: 'Chanter' });
  await page.click({ selector: 'dialog label', text: 'New character' });
  await page.click({ selector: 'dialog button', text: 'Confirm link' });

  const character = "document.querySelector('[data-tour=character-switcher]')?.ariaLabel";
  await page.waitFor(`${character}?.endsWith('Robin')`);
  await page.click({ selector: '[aria-label=Character]' });
  await page.click({ selector: '[role=tab]', text: 'Armory' });
  await page.see('Linked');
});
