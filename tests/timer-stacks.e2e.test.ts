import { join } from 'node:path';
import { waitFor } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import { ROOT } from '../scripts/prepare.mjs';
import { openWorld, type RunningApp, signIn, startApp } from './support/start-app';

const PREFERENCES = 'bv-overlay:buff-timers-preferences';
const isWidget = (id: string) => (page: { url: string }) => page.url.includes(`widget=${id}`);

function stacks(app: RunningApp, expected: string) {
  return waitFor(
    async () => {
      const pages = (await app.shell.pages()).filter(({ visible }) => visible);
      const shown = ['buffs', 'debuffs', 'cooldowns'].filter((id) => pages.some(isWidget(id)));
      return shown.join() === expected;
    },
    { what: `the stacks ${expected}`, timeout: 20_000 },
  );
}

test('timers show over the game in windows that split and join', async () => {
  const app = await startApp(await openWorld(), {
    env: {
      BV_OVERLAY_FAKE_GAME: 'Aion 2',
      BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
      BV_AION2_AUTHENTICATED_REPLAY: '1',
    },
  });
  const main = await app.mainWindow();
  // The overlay opens their window when it starts, with the account and without the toolbar.
  await main.evaluate(`localStorage.setItem('${PREFERENCES}', '{"enabled":true}')`);
  await main.evaluate(`localStorage.setItem('bv-overlay:toolbar-hidden', 'true')`);
  await signIn(app, main);
  await stacks(app, 'buffs');

  const buffs = await app.shell.page(isWidget('buffs'));
  await buffs.evaluate('bvOverlay.arrangeTimers(true)');
  await buffs.click({ selector: '[aria-label="Split buffs into their own stack"]' });
  await stacks(app, 'buffs,debuffs');

  // It opened where its group was drawn: close enough to snap back.
  const debuffs = await app.shell.page(isWidget('debuffs'));
  await debuffs.see('Done');
  await debuffs.drag({ x: 20, y: 8 }, { x: 20, y: 5 });
  await stacks(app, 'buffs');
  await buffs.see('Cooldowns');

  await buffs.click({ selector: 'button', text: 'Done' });
  await waitFor(async () => !(await buffs.text()).includes('Done'), { what: 'arranging to end' });
  await app.shell.quit();
  expect(await app.ended).toBe(0);
});
