import { expect, test } from 'vitest';
import { clanResults } from '../stand-ins/backend/world/rob-run';
import { type ClanNews, drawClanNews } from '../stand-ins/rob-run/clan-news';
import { openWorld, signIn, startApp } from './support/start-app';

const NEWS: ClanNews[] = [
  { heading: 'YESTERDAY' },
  { kind: 'CONFLICT WON', property: 'Glassblower Court', clock: '14:30' },
  { kind: 'PROPERTY CLAIM', property: 'Ferry Stairs', clock: '18:45' },
];

test('a pasted screenshot is read inside the app, and its results join the history', async () => {
  const local = await openWorld();
  const app = await startApp(local);
  const page = await app.mainWindow();
  await signIn(app, page, 'Vesna');
  await page.click({ selector: '[data-tour=guild]' });
  await page.click({ selector: '[role=tab]', text: 'Reports' });
  await page.see('Or paste or drop an image here.');

  await page.evaluate(`(async () => {
    const picture = (${drawClanNews})(${JSON.stringify(NEWS)});
    const png = await new Promise((resolve) => picture.toBlob(resolve));
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File([png], 'news.png', { type: 'image/png' }));
    document.body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  })()`);
  await page.see('Compare each 24-hour time with the original clock beside it.', {
    timeout: 30_000,
  });
  await page.click({ selector: 'button', text: 'Save results' });
  await page.see('2 results saved. No Discord recap queued.');
  const results = local.world.table(clanResults).where({ property: 'Glassblower Court' });
  expect(results).toMatchObject([{ kind: 'conflict_won', region: 'eu', state: 'Saltmarsh' }]);
  expect(new Date(results[0]!.occurredAt).toTimeString()).toMatch(/^14:30/);
});
