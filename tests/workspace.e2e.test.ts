import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { functions } from 'stand-ins/backend/functions';
import { expect, onTestFinished, test, vi } from 'vitest';
import { notifications } from '../stand-ins/backend/world/notifications';
import { openWorld, signIn, startApp } from './support/start-app';

const HEADING = "document.querySelector('h1[aria-current]')?.textContent";
const CHARACTER = "document.querySelector('[data-tour=character-switcher]')?.ariaLabel";

test('an account finds nothing of the one before it', async () => {
  const app = await startApp(await openWorld());
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.waitFor(`${CHARACTER}?.endsWith('Miravel')`);
  await page.click({ selector: '[data-tour=account]' });
  await page.click({ selector: 'button', text: 'Sign out' });

  await signIn(app, page, 'Tamsin');
  await page.waitFor(`${CHARACTER}?.endsWith('Tamsin')`);
  expect(await page.evaluate(HEADING)).toBe('Home');
  await page.press('Alt+ArrowLeft');
  expect(await page.evaluate(HEADING)).toBe('Home');
  await page.click({ selector: '[data-tour=character-switcher]' });
  await page.see('Add a character');
  expect(await page.text()).not.toContain('Mirabelleduclairdelune');
});

/** A line to the backend that can be cut while the web app stays in reach. */
async function openLine(url: string) {
  const { hostname, port } = new URL(url);
  const sockets = new Set<Socket>();
  let open = true;
  const server = createServer((near) => {
    if (!open) return near.destroy();
    const far = connect(Number(port), hostname);
    for (const socket of [near, far]) socket.on('error', () => {});
    near.pipe(far).pipe(near);
    sockets.add(near);
  });
  onTestFinished(() => void server.close());
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    setOpen(now: boolean) {
      open = now;
      if (!open) for (const socket of sockets) socket.destroy();
    },
  };
}

test('what one account could no longer send is not sent as the next one', async () => {
  const local = await openWorld();
  const inbox = local.world.table(notifications);
  const { id: _, ...news } = inbox.find({ accountId: 'mira', readAt: null })!;
  const { id } = inbox.insert({ ...news, accountId: 'tamsin' });
  const line = await openLine(local.url);
  const app = await startApp(local, { env: { BV_BACKEND_URL: line.url } });
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.click({ selector: '[data-tour=notifications]' });
  await page.see('Mark all as read');
  line.setOpen(false);
  await page.click({ selector: 'button', text: 'Mark all as read' });
  await page.click({ selector: '[data-tour=account]' });
  await page.click({ selector: 'button', text: 'Sign out' });

  await signIn(app, page, 'Tamsin');
  await page.waitFor(`document.querySelector('[aria-label^="Connecting to"]') !== null`);
  line.setOpen(true);
  await page.waitFor(`${CHARACTER}?.endsWith('Tamsin')`, { timeout: 30_000 });
  expect(inbox.get(id)).toMatchObject({ readAt: null });
});

test('what the overlay opens in the app waits for the sign-in, and opens once', async () => {
  const app = await startApp(await openWorld());
  const page = await app.mainWindow();
  await page.evaluate(`bvVantor.showFights({ tab: 'settings' })`);
  const overlay = await app.shell.page(({ url }) => url.includes('overlay.html'));
  const open = (kind: string) => overlay.evaluate(`void bvOverlay.openInApp({ kind: '${kind}' })`);

  await page.see('Continue with Discord');
  await open('account');
  await signIn(app, page);
  await page.waitFor(`${HEADING} === 'Settings'`);

  await open('overlay-settings');
  await page.waitFor(`${HEADING} === 'In-game overlay'`);
  expect(await page.evaluate('bvVantor.takePendingDestination()')).toBeNull();
});

test('while the guilds are out of reach, the window stays, and says that nothing is sent', async () => {
  const local = await openWorld();
  const app = await startApp(local);
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.click({ selector: '[data-tour=activities]' });
  const counted = "document.querySelector('[data-tour=activities]').ariaLabel";
  await page.waitFor(`${counted} === 'Activities, 2 waiting'`);

  local.world.setOnline(false);
  await page.click({ selector: 'button', text: 'Sign up' });
  await page.see('You were offline, so nothing was sent.');
  await page.click({ selector: '[data-tour=loot]' });
  await page.click({ selector: '[data-tour=activities]' });
  expect(await page.evaluate(HEADING)).toBe('Activities');

  local.world.setOnline(true);
  const answered = async () => {
    await page.click({ selector: 'button', text: 'Sign up' });
    await page.waitFor(`${counted} === 'Activities, 1 waiting'`, { timeout: 2000 });
  };
  await vi.waitFor(answered, 30_000);
});

test.each([
  ['a list', 'Mira', 'activities', 'Quests', 'quests:available', 'Try again'],
  [
    'what others on the page read as well',
    'Mira',
    'character',
    'Armory',
    'aionGuides/progress:linkedCharacters',
    'Retry',
  ],
  ['a whole screen', 'Vesna', 'guild', 'Reports', 'robRun/reports:access', 'Try again'],
])('%s that failed is asked for at every press', async (_what, account, place, tab, path, text) => {
  const works = functions.get(path)!;
  const repair = () => void functions.set(path, works);
  onTestFinished(repair);
  const handler = vi.fn(() => {
    throw new Error('Broken');
  });
  functions.set(path, { ...works, handler });
  const app = await startApp(await openWorld());
  const page = await app.mainWindow();
  await signIn(app, page, account);
  await page.click({ selector: `[data-tour=${place}]` });
  await page.click({ selector: '[role=tab]', text: tab });
  const again = { selector: 'main button', text };
  const offered = `[...document.querySelectorAll('main button')].some((button) =>
    button.textContent === '${text}')`;
  await page.waitFor(offered);
  handler.mockClear();
  await page.click(again);
  await vi.waitFor(() => expect(handler).toHaveBeenCalled());
  // Any sooner, this press would have been the last one.
  repair();
  await page.click(again);
  await page.waitFor(`!${offered}`);
});

test('every place and tab can be read and used by everyone', async () => {
  const app = await startApp(await openWorld());
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.waitFor(`${CHARACTER}?.endsWith('Miravel')`);
  await page.evaluate(readFileSync(createRequire(import.meta.url).resolve('axe-core'), 'utf8'));

  const names = (selector: string) =>
    page.evaluate<string[]>(
      `[...document.querySelectorAll('${selector}')].map((el) => el.dataset.tour ?? el.textContent)`,
    );
  /** Of the screen that is shown, once it is loaded and stands still. */
  const faults = async () => {
    await page.waitFor(`document.querySelector('main')?.innerText &&
      !document.querySelector('main [role=status][aria-label]') &&
      document.getAnimations().every(({ playState }) => playState !== 'running')`);
    return page.evaluate<string[]>(`axe.run({
      // Some names say more than the eye sees at once.
      rules: { 'label-content-name-mismatch': { enabled: false } },
    }).then(({ violations }) => violations.flatMap(({ id, nodes }) =>
      nodes.map(({ html }) => document.querySelector('h1').textContent + ': ' + id + ' ' + html)))`);
  };

  const found: string[] = [];
  for (const place of (await names('nav[aria-label=Brevane] [data-tour]')).slice(1)) {
    await page.click({ selector: `[data-tour=${place}]` });
    found.push(...(await faults()));
    for (const tab of (await names('[data-shell] > div > section [role=tab]')).slice(1)) {
      await page.click({ selector: '[role=tab]', text: tab });
      found.push(...(await faults()));
    }
  }
  expect(found).toEqual([]);
});
