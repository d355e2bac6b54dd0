import { ConvexError } from 'convex/values';
import type { ReactNode } from 'react';
import { memberships, ranks } from 'stand-ins/backend/world/guilds';
import {
  lootEntries,
  lootSessions,
  metricChanges,
  priorityTiers,
} from 'stand-ins/backend/world/loot';
import { passLootTime } from 'stand-ins/backend/world/loot-endings';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MIRAVEL } from '../../../../tests/support/guild-page';
import { openPageBackend, type PageBackend } from '../../../../tests/support/page-backend';
import type { LootKind } from '../backend/functions/loot';
import { type FollowedCharacter, FollowedCharacterProvider } from '../player/followed-character';
import '../ui/ui.css';
import { LootDetail } from './loot-detail';
import { LootFeed } from './loot-feed';

const TAMSIN = { ...MIRAVEL, characterId: 'aion14', characterName: 'Tamsin' };

function around(
  backend: PageBackend,
  screen: ReactNode,
  character: FollowedCharacter | null = MIRAVEL,
) {
  return backend.around(
    <FollowedCharacterProvider value={character}>{screen}</FollowedCharacterProvider>,
  );
}

function sessionOf(backend: PageBackend, itemName: string) {
  return backend.table(lootSessions).find({ guildId: 'lanterns', itemName })!;
}

async function openDetail(
  backend: PageBackend,
  kind: LootKind,
  itemName: string,
  character = MIRAVEL,
) {
  const { id } = sessionOf(backend, itemName);
  await render(around(backend, <LootDetail kind={kind} id={id} />, character));
  await expect.element(page.getByRole('heading', { name: itemName })).toBeVisible();
  return id;
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const sentTo = (backend: PageBackend, path: string) =>
  backend.sent.filter((call) => call.path === path);

test('the feed lists what is open, opens it and follows it live', async () => {
  const backend = openPageBackend();
  const onOpen = vi.fn();
  const feed = (scope: string) => <LootFeed scope={scope} selectedId={null} onOpen={onOpen} />;
  const { rerender } = await render(around(backend, feed('current'), null));
  await expect.element(page.getByText('No guild to show loot for')).toBeVisible();

  await rerender(around(backend, feed('current')));
  const active = page.getByRole('region', { name: 'Active' });
  await active.getByRole('button', { name: /Ring of Borrowed Hours/ }).click();
  const ring = sessionOf(backend, 'Ring of Borrowed Hours');
  expect(onOpen).toHaveBeenCalledExactlyOnceWith('roll', ring.id, 'lanterns');
  await expect.element(active).toHaveTextContent('Orichalcum Ore ×60');

  for (const { id } of backend.table(lootSessions).all()) backend.table(lootSessions).remove(id);
  await expect.element(page.getByText('Nothing active')).toBeVisible();
  await rerender(around(backend, feed('history')));
  await expect.element(page.getByText('No loot history yet')).toBeVisible();
});

test('loot that could not load is not an empty feed', async () => {
  const backend = openPageBackend();
  const recover = backend.fail('nativeLoot:getFeed');
  await render(around(backend, <LootFeed scope="current" selectedId={null} onOpen={vi.fn()} />));
  await expect.element(page.getByText("Couldn't load loot")).toBeVisible();
  recover();
  await expect.element(page.getByRole('region', { name: 'Active' })).toBeVisible();

  for (const { id } of backend.table(ranks).all()) {
    backend.table(ranks).update(id, { permissions: [] });
  }
  await expect.element(page.getByText("Your rank in this guild doesn't allow that.")).toBeVisible();
});

test('an outbid member bids again, and once', async () => {
  const backend = openPageBackend();
  const auctionId = await openDetail(backend, 'auction', 'Ashen Veil Hood');
  const amount = page.getByRole('spinbutton', { name: 'Bid amount' });
  await expect.element(amount).toHaveValue(50);
  await expect.element(button('Update bid')).toBeDisabled();

  const best = Math.max(
    ...backend
      .table(lootEntries)
      .where({ sessionId: auctionId })
      .map(({ value }) => value),
  );
  await userEvent.fill(amount, `${best + 5}`);
  const release = backend.hold('auctions:placeBid');
  await userEvent.dblClick(button('Update bid'));
  await userEvent.type(amount, '{Enter}');
  await expect.element(button('Withdraw bid')).toBeDisabled();
  release();
  await expect.element(page.getByText(/You're the high bidder/)).toBeVisible();
  await expect.element(amount).not.toBeInTheDocument();
  expect(sentTo(backend, 'auctions:placeBid')).toMatchObject([
    { args: { auctionId, bidAmount: best + 5, priorityTierId: expect.any(String) } },
  ]);

  const told = page.getByRole('status');
  await expect.element(told).toHaveTextContent(`${best + 5} · `);
  await button('Withdraw bid').click();
  await expect.element(page.getByRole('region', { name: 'Place a bid' })).toBeVisible();
  await expect.element(told).toBeEmptyDOMElement();
});

test('a refused bid says why and can be mended', async () => {
  const backend = openPageBackend('tamsin');
  await openDetail(backend, 'auction', "Tidecaller's Orb", TAMSIN);
  const amount = page.getByRole('spinbutton', { name: 'Bid amount' });
  await userEvent.fill(amount, '99999');
  await button('Place bid').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^You have \d+ DKP\.$/);
  await expect.element(amount).toHaveValue(99999);
  await expect.element(button('Place bid')).toBeEnabled();
  await expect.element(page.getByRole('region', { name: /^Bids/ })).toHaveTextContent('Hidden');
});

test('what a guild refuses one character is not told to the alt that is followed next', async () => {
  const backend = openPageBackend();
  const { id } = sessionOf(backend, 'Ashen Veil Hood');
  const detail = <LootDetail kind="auction" id={id} />;
  backend.table(memberships).update(`lanterns-${TAMSIN.characterId}`, { accountId: 'mira' });
  const { rerender } = await render(around(backend, detail));
  backend.fail('auctions:placeBid', new ConvexError({ code: 'FORBIDDEN', message: 'Too poor.' }));
  const answer = backend.hold('auctions:placeBid');
  await userEvent.fill(page.getByRole('spinbutton', { name: 'Bid amount' }), '9000');
  await button('Update bid').click();
  await rerender(around(backend, detail, TAMSIN));
  await expect.element(button('Place bid')).toBeEnabled();
  answer();
  await rerender(around(backend, detail));
  await userEvent.fill(page.getByRole('spinbutton', { name: 'Bid amount' }), '9000');
  await button('Update bid').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Too poor.');
  await rerender(around(backend, detail, TAMSIN));
  await expect.element(button('Place bid')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('an empty amount is no bid, and a dearer priority raises it', async () => {
  const backend = openPageBackend();
  const orb = sessionOf(backend, "Tidecaller's Orb");
  backend.table(priorityTiers).update('lanterns-off', { minimumBid: 0 });
  await openDetail(backend, 'auction', orb.itemName);
  const amount = page.getByRole('spinbutton', { name: 'Bid amount' });
  await page.getByRole('radio', { name: 'Off spec' }).click();
  await userEvent.clear(amount);
  await expect.element(button('Place bid')).toBeDisabled();
  await userEvent.fill(amount, '0');
  await expect.element(button('Place bid')).toBeEnabled();
  await page.getByRole('radio', { name: 'Main spec' }).click();
  await expect.element(amount).toHaveValue(50);
  await userEvent.fill(amount, '77');
  await page.getByRole('radio', { name: 'Off spec' }).click();

  const recover = backend.fail('nativeLoot:getDetail');
  const failed = () =>
    backend.cache.getQueryCache().findAll({ predicate: ({ state }) => state.status === 'error' });
  await expect.poll(() => failed().length).toBe(1);
  recover();
  await expect.poll(() => failed().length).toBe(0);
  await expect.element(amount).toHaveValue(77);
});

test('a roll is made once, also by somebody who leaves and comes back', async () => {
  const backend = openPageBackend();
  const { id } = sessionOf(backend, 'Ring of Borrowed Hours');
  const detail = <LootDetail kind="roll" id={id} />;
  const { rerender } = await render(around(backend, detail));
  const release = backend.hold('nativeLoot:submitRollOnce');
  await userEvent.dblClick(button('Roll now'));
  await expect.element(button('Rolling…')).toBeDisabled();
  await rerender(around(backend, null));
  await rerender(around(backend, detail));
  await expect.element(button('Rolling…')).toBeDisabled();
  release();

  const own = page.getByRole('region', { name: 'Your roll' });
  await expect.element(own).toHaveTextContent(/StatusRolledRoll\d+$/);
  await expect.element(page.getByRole('status')).toHaveTextContent(/^You rolled \d+ · Main spec$/);
  expect(sentTo(backend, 'nativeLoot:submitRollOnce')).toHaveLength(1);
  expect(backend.table(metricChanges).where({ reason: 'Ring of Borrowed Hours' })).toHaveLength(1);

  for (const { id: rankId, permissions } of backend.table(ranks).all()) {
    const rest = permissions.filter((permission) => permission !== 'participate_in_rolls');
    backend.table(ranks).update(rankId, { permissions: rest });
  }
  await expect.element(page.getByText("You can't take part")).toBeVisible();
  await expect.element(own).toBeVisible();
});

test('the end of a roll shows who won', async () => {
  const backend = openPageBackend();
  const id = await openDetail(backend, 'roll', 'Dawnbreaker Greatsword');
  await expect.element(button('Roll now')).toBeVisible();
  backend.table(lootSessions).update(id, { closesAt: Date.now() });
  await expect.element(button('Roll now')).not.toBeInTheDocument();

  passLootTime({ table: backend.table, transact: (work) => work() }, Date.now());
  await expect.element(page.getByText('Awaiting distribution')).toBeVisible();
  const winner = backend.table(lootEntries).find({ sessionId: id, won: true })!;
  await expect
    .element(page.getByRole('region', { name: 'Result' }))
    .toHaveTextContent(` · ${winner.value}`);

  backend.table(lootSessions).remove(id);
  await expect.element(page.getByText("Couldn't load this loot")).toBeVisible();
});
