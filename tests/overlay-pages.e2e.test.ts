import { waitFor } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import { openWorld, type RunningApp, signIn, startApp } from './support/start-app';

const isWidget = (id: string) => (page: { url: string }) => page.url.includes(`widget=${id}`);

async function window(app: RunningApp, id: string) {
  const page = (await app.shell.pages()).find(isWidget(id));
  return page?.visible ? page.bounds : null;
}

const shown = (app: RunningApp, id: string) =>
  waitFor(() => window(app, id), { what: `the ${id} to show` });
const gone = (app: RunningApp, id: string) =>
  waitFor(async () => !(await window(app, id)), { what: `the ${id} to go` });

test('the overlay’s windows place themselves, can be moved and closed, and go with the account', async () => {
  const app = await startApp(await openWorld(), { env: { BV_OVERLAY_FAKE_GAME: 'Aion 2' } });
  const main = await app.mainWindow();
  await signIn(app, main);
  // It comes to the front with the sign-in.
  await main.see('Miravel');

  // The first time, the overlay introduces itself.
  const dialog = await app.shell.page(isWidget('fights'));
  await shown(app, 'fights');
  await dialog.see('Getting started');
  // It came by itself, so the game still has the keyboard.
  await dialog.click({ selector: 'h1, h2', text: 'Getting started' });
  await dialog.press('Escape');
  await gone(app, 'fights');

  const meter = await app.shell.page(isWidget('meter'));
  const { x, y } = await shown(app, 'meter');
  expect(y).toBe(40);
  // Its edge is no control of the meter.
  await meter.drag({ x: 2, y: 30 }, { x: -198, y: 90 });
  await waitFor(async () => (await window(app, 'meter'))?.x !== x, { what: 'the meter to move' });

  const toolbar = await app.shell.page(isWidget('toolbar'));
  await toolbar.click({ selector: '[aria-label="Expand"]' });
  await toolbar.click({ selector: '[aria-label="Tools"]' });
  await toolbar.click({ selector: 'button', text: 'Crafting' });
  await shown(app, 'tools');
  const tools = await app.shell.page(isWidget('tools'));
  await tools.see('Crafting');
  await tools.hover({ selector: 'h1' });
  await tools.click({ selector: '[aria-label="Hide tool"]' });
  await gone(app, 'tools');

  await main.evaluate('void bvVantor.signOut()');
  await gone(app, 'meter');
  await gone(app, 'toolbar');
  await app.shell.quit();
  expect(await app.ended).toBe(0);
});
