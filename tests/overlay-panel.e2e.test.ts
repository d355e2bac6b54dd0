import { waitFor } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import { openWorld, signIn, startApp } from './support/start-app';

const labelled = (label: string) => `document.querySelector('[aria-label="${label}"]') !== null`;

test('the panel opens by its key, counts in every window, and closes by the same key', async () => {
  const app = await startApp(await openWorld(), { env: { BV_OVERLAY_FAKE_GAME: 'Aion 2' } });
  const main = await app.mainWindow();
  await signIn(app, main);
  const toolbar = await app.shell.page(({ url }) => url.includes('widget=toolbar'));
  const stage = await app.shell.page(({ url }) => {
    return url.includes('overlay.html') && !url.includes('widget=');
  });
  const height = async () =>
    (await app.shell.pages()).find(({ url }) => url.includes('widget=toolbar'))?.bounds?.height;
  await main.waitFor(labelled('Activities, 2 waiting'));
  await toolbar.waitFor(labelled('Activities, 2 to answer'));

  expect(await app.startAgain('--toggle-overlay')).toBe(0);
  await toolbar.see('Needs attention');
  await toolbar.click({ selector: 'button', text: 'Sign up' });
  await main.waitFor(labelled('Activities, 1 waiting'));

  await stage.see('Live now');
  await toolbar.click({ selector: '[aria-label="Party"]' });
  await toolbar.click({ selector: 'button', text: 'Hide from screen' });
  await stage.waitFor('!document.body.innerText.includes("Live now")');

  await waitFor(async () => ((await height()) ?? 0) > 400, { what: 'the window to take the room' });
  expect(await app.startAgain('--toggle-overlay')).toBe(0);
  await waitFor(async () => ((await height()) ?? 999) < 40, { what: 'the panel to close' });
  expect(await toolbar.evaluate('!document.querySelector("[data-overlay-screen]")')).toBe(true);

  await app.shell.quit();
  expect(await app.ended).toBe(0);
});

test('without a game the first press of the key opens the panel as well', async () => {
  const app = await startApp(await openWorld());
  const main = await app.mainWindow();
  await signIn(app, main);
  await main.see('Mira');
  await app.shell.pressShortcut('Control+Shift+G');
  const toolbar = await app.shell.page(({ url }) => url.includes('widget=toolbar'));
  await toolbar.see('Needs attention');
  await waitFor(
    async () =>
      (await app.shell.pages()).some((page) => page.id === toolbar.info.id && page.focused),
    { what: 'the panel to get the keyboard' },
  );
  await app.shell.quit();
  expect(await app.ended).toBe(0);
});
