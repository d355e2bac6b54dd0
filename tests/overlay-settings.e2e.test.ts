import { waitFor } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import { openWorld, signIn, startApp } from './support/start-app';

test('what is set in the dialog holds in every window, at once', async () => {
  const app = await startApp(await openWorld(), { env: { BV_OVERLAY_FAKE_GAME: 'Aion 2' } });
  const main = await app.mainWindow();
  await signIn(app, main);
  const page = (widget: string) => app.shell.page(({ url }) => url.includes(`widget=${widget}`));
  const [dialog, meter, toolbar] = await Promise.all(['fights', 'meter', 'toolbar'].map(page));
  if (!dialog || !meter || !toolbar) throw new Error('The overlay has no windows');
  await dialog.see('Getting started');

  await dialog.click({ selector: '[data-navigation-label="Appearance"]' });
  await dialog.click({ selector: '[aria-label="Rose"]' });
  for (const window of [meter, toolbar]) {
    await window.waitFor(
      'document.documentElement.style.getPropertyValue("--color-primary") === "#e11d48"',
    );
  }

  const toolbarShown = async () =>
    (await app.shell.pages()).some(({ url, visible }) => visible && url.includes('widget=toolbar'));
  await waitFor(toolbarShown, { what: 'the toolbar to show' });
  await dialog.click({ selector: '[data-navigation-label="Toolbar"]' });
  await dialog.click({ selector: '[aria-label="Show toolbar"]' });
  await waitFor(async () => !(await toolbarShown()), { what: 'the toolbar to go' });

  // The main process keeps this one, and tells every window.
  await dialog.click({ selector: '[data-navigation-label="Damage meter"]' });
  await dialog.click({ selector: '[aria-label="Keep the last fight"]' });
  await dialog.waitFor(
    'document.querySelector("[aria-label=\\"Keep the last fight\\"]").ariaChecked === "true"',
  );
  expect(await main.evaluate('bvVantor.getOverlayStatus()')).toMatchObject({
    settings: { keepLastFight: true },
  });
  // Outside of Windows it would do nothing.
  expect(await dialog.text()).not.toContain('Only above the game');

  await app.shell.quit();
  expect(await app.ended).toBe(0);
});

test('on Windows alerts are moved from the main window, for which the overlay steps aside', async () => {
  const app = await startApp(await openWorld(), {
    env: { BV_SHELL_SYSTEM: 'win32', BV_OVERLAY_FAKE_GAME: 'Aion 2' },
  });
  const main = await app.mainWindow();
  await signIn(app, main);
  await main.click({ selector: '[data-tour=overlay]' });
  await main.see('Over Aion 2');
  // Otherwise these keys lead back to the place before.
  await main.click({ selector: '[aria-label^="Panel hotkey"]' });
  await main.press('Alt+ArrowLeft');
  await main.waitFor(`document.querySelector('[aria-label^="Panel hotkey: Alt Left."]') !== null`);
  await main.click({ selector: 'button', text: 'Move' });
  const stage = await app.shell.page(
    ({ url, visible }) => visible && url.includes('overlay.html') && !url.includes('widget='),
  );
  await stage.see('Move your alerts');
  await main.click({ selector: 'button', text: 'Done' });
  await waitFor(
    async () =>
      !(await app.shell.pages()).some(({ id, visible }) => visible && id === stage.info.id),
  );

  await app.shell.quit();
  expect(await app.ended).toBe(0);
});
