import { expect, test } from 'vitest';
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

test('what the overlay opens in the app waits for the sign-in, and opens once', async () => {
  const app = await startApp(await openWorld());
  const page = await app.mainWindow();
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

test('while the guilds are out of reach, the window stays, and sends what was done there', async () => {
  const local = await openWorld();
  const app = await startApp(local);
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.click({ selector: '[data-tour=activities]' });
  const counted = "document.querySelector('[data-tour=activities]').ariaLabel";
  await page.waitFor(`${counted} === 'Activities, 2 waiting'`);

  local.world.setOnline(false);
  await page.click({ selector: 'button', text: 'Sign up' });
  await page.click({ selector: '[data-tour=loot]' });
  await page.click({ selector: '[data-tour=activities]' });
  expect(await page.evaluate(HEADING)).toBe('Activities');

  local.world.setOnline(true);
  await page.waitFor(`${counted} === 'Activities, 1 waiting'`, { timeout: 30_000 });
  expect(await page.evaluate(HEADING)).toBe('Activities');
});
