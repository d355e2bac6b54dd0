import { waitFor } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import { openWorld, type RunningApp, signIn, startApp } from './support/start-app';

function widget(app: RunningApp, id: string) {
  return app.shell.page(({ url }) => url.includes(`widget=${id}`));
}

const shown = async (app: RunningApp) =>
  (await app.shell.pages())
    .filter(({ url, visible }) => visible && url.includes('overlay.html'))
    .map(({ url }) => new URL(url).searchParams.get('widget') ?? 'stage')
    .sort();

test('the overlay follows a game, its pages and the player’s choices', async () => {
  const app = await startApp(await openWorld(), { env: { BV_OVERLAY_FAKE_GAME: 'Aion 2' } });
  const main = await app.mainWindow();
  await signIn(app, main);
  await main.see('Mira');

  const toolbar = await widget(app, 'toolbar');
  const meter = await widget(app, 'meter');
  // The stage is there for the party of the activity that runs.
  await waitFor(async () => (await shown(app)).join().includes('meter,stage,toolbar'), {
    what: 'the widgets to show',
  });
  const status = await toolbar.evaluate('bvOverlay.getStatus()');
  expect(status).toMatchObject({ runningGame: 'Aion 2', visible: true });
  const figures = await meter.evaluate('bvOverlay.getAion2Meter()');
  expect(figures).toMatchObject({ enabled: true, available: true });

  await main.evaluate('bvVantor.updateOverlaySettings({ mode: "off" })');
  expect(await shown(app)).toEqual([]);
  await main.evaluate('bvVantor.updateOverlaySettings({ mode: "playing" })');
  await waitFor(async () => (await shown(app)).includes('toolbar'), { what: 'the toolbar' });

  // Desktops that keep the keys to themselves run the app again in their place.
  await toolbar.evaluate('void bvOverlay.onTogglePanel(() => { window.toggled = true })');
  expect(await app.startAgain('--toggle-overlay')).toBe(0);
  await toolbar.waitFor('window.toggled');

  await app.shell.quit();
  expect(await app.ended).toBe(0);
});
