import type { PageClient } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import { openWorld, signIn, startApp } from './support/start-app';

const TOUR = "document.querySelector('[role=dialog]')?.textContent";

async function leaveTour(page: PageClient) {
  await page.press('Escape');
  await page.waitFor(`!${TOUR}`);
}

test('each account is shown around once, and finds the tour again in the settings', async () => {
  const app = await startApp(await openWorld());
  const page = await app.mainWindow();
  await signIn(app, page, undefined, { tour: true });
  await page.waitFor(TOUR);
  await leaveTour(page);

  await page.click({ selector: '[data-tour=account]' });
  await page.click({ selector: 'button', text: 'Start' });
  expect(await page.waitFor(TOUR)).toContain('1 of');
  await leaveTour(page);
  await page.click({ selector: 'button', text: 'Sign out' });

  await signIn(app, page, 'Tamsin', { tour: true });
  await page.waitFor(TOUR);
});
