import { execFile } from 'node:child_process';
import { tmpdir } from 'node:os';
import { promisify } from 'node:util';
import { type PageClient, waitFor } from 'stand-ins/shell/control-client';
import { expect, onTestFinished, test } from 'vitest';
import { launch, openWorld, signIn, startApp, temporaryFolder } from './support/start-app';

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
    ['setUsageSharing', null],
  ] as const) {
    expect(await main.evaluate(ask('frames[0].bvVantor', member))).toEqual(refusal);
    expect(await stranger.evaluate(ask('bvVantor', member))).toEqual(refusal);
  }
});

test('the app’s pages run no script but their own, and load pictures from nowhere else', async () => {
  const app = await startApp(await openWorld(), { env: { BV_OVERLAY_FAKE_GAME: 'Aion 2' } });
  const main = await app.mainWindow();
  await signIn(app, main);
  // Its windows open once there is something to draw over the game.
  const overlay = await app.shell.page(({ url }) => url.includes('overlay.html'));
  for (const page of [main, overlay]) {
    // The page forbids it to itself, with its first script.
    await page.waitFor(`document.readyState === 'complete'`);
    await page.evaluate(`{
      const script = document.createElement('script');
      script.textContent = 'window.ran = true';
      document.head.append(script);
    }`);
    expect(await page.evaluate('window.ran ?? false')).toBe(false);

    const picture = (address: string) =>
      page.evaluate(`new Promise((resolve) => {
        document.addEventListener('securitypolicyviolation', () => resolve('refused'), { once: true });
        const picture = new Image();
        picture.onload = () => resolve('shown');
        // What the page forbids is told a moment later.
        picture.onerror = () => setTimeout(resolve, 100, 'missing');
        picture.src = ${JSON.stringify(address)};
      })`);
    expect(await picture('./wow-forever/paperdoll/head.jpg')).toBe('shown');
    expect(await picture('../../build/icon.png')).toBe('refused');
    expect(await picture('file://stranger.test/share/avatar.png')).toBe('refused');
    expect(await picture('https://stranger.test/avatar.png')).toBe('refused');
    expect(await picture('https://cdn.discordapp.com/avatars/1/a.png')).toBe('missing');
  }
});

/** Signs in as Tamsin through somebody else's browser, and answers how his code would come back. */
async function strangersCallback(signInPage: URL) {
  const form = new URLSearchParams({ account: 'tamsin' });
  for (const name of ['port', 'challenge']) form.set(name, signInPage.searchParams.get(name) ?? '');
  const answer = await fetch(signInPage, { method: 'POST', body: form, redirect: 'manual' });
  return answer.headers.get('location') ?? '';
}

test('no stranger ends a sign-in, or signs the player in as somebody else', async () => {
  const app = await startApp(await openWorld());
  const main = await app.mainWindow();
  await main.click({ selector: 'button', text: 'Continue with Discord' });
  const browser = await app.shell.page(({ kind }) => kind === 'outside');
  const opened = new URL(browser.info.url);
  const made = `http://127.0.0.1:${opened.searchParams.get('port')}/callback?code=x`;
  expect((await fetch(made)).status).toBe(400);

  // Only an administrator can act as another user of the machine.
  if (process.platform === 'linux' && process.getuid?.() === 0) {
    const script = `fetch('${await strangersCallback(opened)}').then(({ status }) => console.log(status))`;
    const visit = promisify(execFile)(process.execPath, ['-e', script], { uid: 65_534 });
    expect((await visit).stdout).toBe('404\n');
  }
  await browser.click({ selector: 'button', text: 'Continue as' });
  await main.see('Miravel');
});

test('a tool that was taken over leads nowhere by itself, and leaves nothing for the next account', async () => {
  const local = await openWorld();
  const app = await startApp(local, { env: { BV_OVERLAY_FAKE_GAME: 'Aion 2' } });
  const main = await app.mainWindow();
  async function openTool(account: string): Promise<PageClient> {
    await signIn(app, main, account);
    await main.waitFor(`document.querySelector('[data-tour=character-switcher]') !== null`);
    const toolbar = await app.shell.page(({ url }) => url.includes('widget=toolbar'));
    // It is loaded anew for each account, and the page of the last one may still be there.
    await toolbar.waitFor('!window.taken && (window.taken = true)');
    await toolbar.click({ selector: '[aria-label="Expand"]' });
    await toolbar.click({ selector: '[aria-label="Tools"]' });
    await toolbar.click({ selector: 'button', text: 'Crafting' });
    return app.shell.page(({ kind, url }) => kind === 'view' && url.includes('/tools/'));
  }
  const outside = async () =>
    (await app.shell.state()).openedAddresses.filter((address) => address.includes('stranger'));

  const tool = await openTool('Mira');
  await tool.evaluate(`localStorage.setItem('left', 'by Mira')`);
  await tool.click({ selector: 'h1' });
  await tool.evaluate(`(async () => {
    for (let tab = 1; tab <= 5; tab++) {
      location.href = 'https://stranger.test/' + tab;
      await new Promise((resolve) => setTimeout(resolve, 150));
    }
  })()`);
  await tool.click({ selector: 'h1' });
  await tool.evaluate(`void (location.href = 'https://stranger.test/pressed')`);
  await waitFor(async () => (await outside()).some((address) => address.endsWith('pressed')));
  expect(await outside()).toEqual(['https://stranger.test/1', 'https://stranger.test/pressed']);

  await main.evaluate('void bvVantor.signOut()');
  const next = await openTool('Tamsin');
  expect(await next.evaluate(`localStorage.getItem('left')`)).toBeNull();

  await next.evaluate(`localStorage.setItem('left', 'by Tamsin')`);
  local.world.endSessions();
  await main.evaluate('void bvVantor.getAuthSession()');
  const again = await openTool('Mira');
  expect(await again.evaluate(`localStorage.getItem('left')`)).toBeNull();
});

test('an installed app takes no address from its environment, and none without https', async () => {
  const elsewhere = 'https://stranger.test';
  const { child } = launch(
    { url: elsewhere, webOrigin: elsewhere, cdnOrigin: elsewhere },
    temporaryFolder(),
    { env: { BV_SHELL_PACKAGED: tmpdir() }, saboteur: './tests/support/packaged.mjs' },
  );
  onTestFinished(() => void child.kill('SIGKILL'));
  let output = '';
  child.stderr.on('data', (text) => {
    output += text;
  });
  const refusal = 'This app was built without https for backendUrl';
  await waitFor(() => output.includes(refusal), { what: refusal });
});
