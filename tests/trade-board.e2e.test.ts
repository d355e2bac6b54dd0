import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { accounts } from '../stand-ins/backend/world/accounts';
import { listings } from '../stand-ins/backend/world/market';
import { gameComputer } from './support/game-computer';
import { openWorld, signIn, startApp } from './support/start-app';

/** A process that looks as if it was the game. */
function runGame() {
  const game = gameComputer();
  const client = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1e6)'], {
    argv0: join(game.client, 'Wow.exe'),
    stdio: 'ignore',
  });
  onTestFinished(() => {
    client.kill();
    game.dispose();
  });
}

function bagCode(count: number) {
  const hex = (text: string) => Buffer.from(text).toString('hex');
  const item = [14046, count, hex('item:14046'), hex('Runecloth Bag')];
  return ['BVM1', hex('Mirawen'), hex('Emberfall'), ...item].join(':');
}

test('an item copied in the game becomes an offer that a guildmate wants', async () => {
  const local = await openWorld();
  local.world.table(accounts).update('mira', { followedCharacterId: 'wow0' });
  runGame();
  const app = await startApp(local);
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.see('Mirawen');

  // What lay on the clipboard before the app knew of the game doesn't count, so it is copied anew.
  let count = 0;
  await vi.waitFor(async () => {
    count += 1;
    await page.evaluate(`navigator.clipboard.writeText("${bagCode(count)}")`);
    await page.see(`From Mirawen · up to ${count}`, { timeout: 3000 });
  }, 20_000);
  await page.see('Runecloth Bag');

  await page.click({ selector: '[role="radio"]', text: 'Free to guild' });
  await page.click({ selector: 'button', text: 'Publish offer' });
  await page.see('Offer published. Your guild can now see it.');
  const offers = local.world.table(listings).where({ characterId: 'wow0', itemId: 14046 });
  const [offer] = offers.filter(({ status }) => status === 'available');
  expect(offer).toMatchObject({ itemName: 'Runecloth Bag', quantity: count, kind: 'gift' });

  const call = { guildId: 'longway', characterId: 'wow14', listingId: offer!.id };
  await local.world.run(
    'guildMarket/listings:setInterest',
    { ...call, interested: true },
    'tamsin',
  );
  await page.see('1 interested');
});
