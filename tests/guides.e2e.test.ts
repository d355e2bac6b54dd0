import { waitFor } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import { openWorld, signIn, startApp } from './support/start-app';

const LINK = 'brevane-desktop://follow?kind=daevanion&region=global&code=gladiator-siege-week';

test('a guide’s link opens it over the game, and its path is drawn once a character follows it', async () => {
  const app = await startApp(await openWorld(), { env: { BV_OVERLAY_FAKE_GAME: 'Aion 2' } });
  const main = await app.mainWindow();
  await signIn(app, main);
  await main.see('Mira');

  expect(await app.startAgain(LINK)).toBe(0);
  const dialog = await app.shell.page(({ url }) => url.includes('widget=fights'));
  await dialog.see('Gladiator, siege week');
  await dialog.click({ selector: 'footer button', text: 'Use guide' });

  const stage = await app.shell.page(({ url }) => /overlay\.html(?!.*widget=)/.test(url));
  await stage.waitFor(`document.querySelector('[aria-label="Guide path on Nezekan"]') !== null`);
  await waitFor(
    async () => {
      const pages = await app.shell.pages();
      const visible = (id: string) => pages.find((page) => page.id === id)?.visible;
      return visible(stage.info.id) && !visible(dialog.info.id);
    },
    { what: 'the path to show without the dialog' },
  );

  await app.shell.quit();
  expect(await app.ended).toBe(0);
});
