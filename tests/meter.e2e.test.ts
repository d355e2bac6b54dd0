import { join } from 'node:path';
import { AION_PLAYERS } from 'stand-ins/backend/world/players';
import { waitFor } from 'stand-ins/shell/control-client';
import { expect, test } from 'vitest';
import { ROOT } from '../scripts/prepare.mjs';
import { openWorld, signIn, startApp } from './support/start-app';

test('the damage meter follows a fight over the game', async () => {
  const app = await startApp(await openWorld(), {
    env: {
      BV_OVERLAY_FAKE_GAME: 'Aion 2',
      BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
      BV_AION2_AUTHENTICATED_REPLAY: '1',
      BV_COLLECTOR_PLAY: JSON.stringify({ fights: ['boss'], loop: false, pauseMs: 0 }),
    },
  });
  await signIn(app, await app.mainWindow());
  const widget = (id: string) => app.shell.page(({ url }) => url.includes(`widget=${id}`));
  const onScreen = async (id: string) =>
    (await app.shell.pages()).some(({ url, visible }) => visible && url.includes(`widget=${id}`));

  const meter = await widget('meter');
  await meter.see('Combat', { timeout: 30_000 });
  for (const name of AION_PLAYERS.slice(0, 8)) await meter.see(name);
  expect(await onScreen('meter')).toBe(true);

  await meter.click({ selector: '[aria-label="Open HPS in its own window"]' });
  await (await widget('hps')).see('follows Segment');
  await waitFor(() => onScreen('hps'), { what: 'the healing window' });

  await meter.click({ selector: '[aria-label="Hide meter"]' });
  await waitFor(async () => !(await onScreen('meter')), { what: 'the meter to go' });
  await app.shell.quit();
  expect(await app.ended).toBe(0);
});
