import { expect, test } from 'vitest';
import { openWorld, signIn, startApp } from './support/start-app';

/** What the main process answers, or the sentence of its refusal. */
const ask = (bridge: string, member: string) =>
  `${bridge}.${member}().then((answer) => answer ?? null, ({ message }) => message.split('Error: ').at(-1))`;

test('only the app’s own pages get an answer, neither strangers nor frames inside those pages', async () => {
  const app = await startApp(await openWorld(), { saboteur: './tests/support/intruders.mjs' });
  const main = await app.mainWindow();
  await signIn(app, main);
  await main.see('Miravel');
  await main.evaluate(`new Promise((resolve) => {
    const frame = document.createElement('iframe');
    frame.src = location.href;
    frame.onload = resolve;
    document.body.append(frame);
  })`);
  const stranger = await app.shell.page(({ title }) => title === 'Stranger');

  expect(await main.evaluate(ask('bvVantor', 'getConvexToken'))).toMatch(/^ey/);
  for (const [member, refusal] of [
    ['getConvexToken', 'Authentication belongs to the local Brevane windows.'],
    ['signOut', 'Authentication belongs to the local Brevane windows.'],
    ['getSavedSnapshot', expect.stringContaining('Addon access is only available in the')],
    ['openDiscord', 'Discord opens only from Vantor.'],
    ['takePendingDestination', null],
  ] as const) {
    expect(await main.evaluate(ask('frames[0].bvVantor', member))).toEqual(refusal);
    expect(await stranger.evaluate(ask('bvVantor', member))).toEqual(refusal);
  }
});

test('the app’s pages run no script but their own', async () => {
  const app = await startApp(await openWorld());
  const main = await app.mainWindow();
  const foreign = `{
    const script = document.createElement('script');
    script.textContent = 'window.ran = true';
    document.head.append(script);
  }`;
  await main.evaluate(foreign);
  expect(await main.evaluate('window.ran ?? false')).toBe(false);
});

test('a picture’s address leads to no file of the player and to no stranger’s machine', async () => {
  const app = await startApp(await openWorld(), { env: { BV_OVERLAY_FAKE_GAME: 'Aion 2' } });
  const main = await app.mainWindow();
  await signIn(app, main);
  const overlay = await app.shell.page(({ url }) => url.includes('overlay.html'));
  for (const page of [main, overlay]) {
    // The page forbids it to itself, with its first script.
    await page.waitFor(`document.readyState === 'complete'`);
    const picture = (address: string, outcomes: string) =>
      page.evaluate(`new Promise((resolve) => {
        const picture = new Image();
        ${outcomes}
        picture.src = ${JSON.stringify(address)};
      })`);
    const loads = 'picture.onload = () => resolve(true); picture.onerror = () => resolve(false);';
    const refused = `document.addEventListener('securitypolicyviolation', resolve, { once: true });`;
    expect(await picture('./wow-forever/paperdoll/head.jpg', loads)).toBe(true);
    expect(await picture('../../build/icon.png', loads)).toBe(false);
    await picture('file://stranger.test/share/avatar.png', refused);
  }
});
