import { join } from 'node:path';
import { AION_PLAYERS } from 'stand-ins/backend/world/players';
import { allowanceCharacters } from 'stand-ins/backend/world/readings';
import { expect, test, vi } from 'vitest';
import { ROOT } from '../scripts/prepare.mjs';
import { openWorld, signIn, startApp } from './support/start-app';

test('what the game shows of a character reaches the windows and the account', async () => {
  const world = await openWorld();
  const begun = Date.now();
  const app = await startApp(world, {
    env: {
      BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
      BV_AION2_AUTHENTICATED_REPLAY: '1',
      BV_COLLECTOR_PLAY: JSON.stringify({ fights: ['boss'], loop: false, pauseMs: 0 }),
    },
  });
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.waitFor('bvVantor.ownPets().then((pets) => pets?.complete)', { timeout: 30_000 });
  expect(await page.evaluate('bvVantor.ownPetMap().then(({ markers }) => markers.length)')).toBe(
    63_652,
  );
  await vi.waitFor(
    () => {
      const kept = world.world.table(allowanceCharacters).where({ accountId: 'mira' });
      const own = kept.find(({ profile }) => profile.name === AION_PLAYERS[0]);
      expect(own?.readings.kinahToday?.readAt).toBeGreaterThan(begun);
    },
    { timeout: 30_000, interval: 100 },
  );
});
