import { expect, test } from 'vitest';
import { lootEntries } from '../stand-ins/backend/world/loot';
import { openWorld, signIn, startApp } from './support/start-app';

const TAMSIN = { guildId: 'lanterns', characterId: 'aion14' };

test('a member rolls from the home page, and is outbid while looking on', async () => {
  const local = await openWorld();
  const app = await startApp(local);
  const page = await app.mainWindow();
  await signIn(app, page);
  await page.click({ selector: 'button', text: 'Open roll' });
  await page.click({ selector: 'button', text: 'Roll now' });
  await page.see('Your roll');
  const sessionId = 'lanterns-loot2';
  const own = local.world.table(lootEntries).where({ sessionId, characterId: 'aion0' });
  expect(own).toHaveLength(1);

  await page.click({ selector: 'button', text: 'Ashen Veil Hood' });
  await page.see('Update bid');
  const auctionId = 'lanterns-loot3';
  const bids = local.world.table(lootEntries).where({ sessionId: auctionId });
  const bidAmount = Math.max(...bids.map(({ value }) => value)) + 5;
  const bid = { ...TAMSIN, auctionId, priorityTierId: 'lanterns-main', bidAmount };
  await local.world.run('auctions:placeBid', bid, 'tamsin');
  await page.see(`Minimum ${bidAmount + 5}`);
});
