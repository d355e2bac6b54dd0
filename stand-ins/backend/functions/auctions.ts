/*
 * Places and withdraws bids in a guild's loot auctions. Both mutations check the place_bids
 * permission for the character and then fetch the auction through openAuction, so neither works
 * once it has closed. A character has at most one bid per auction, and a new bid overwrites the
 * old one.
 */
import { z } from 'zod';
import { member } from '../access';
import { pointsOf } from '../character-records';
import { mutation, type QueryContext, refuse } from '../define';
import { isOpenLoot, minimumBids } from '../loot-records';
import { guilds } from '../world/guilds';
import { lootEntries, lootSessions } from '../world/loot';

const args = { guildId: z.string(), characterId: z.string(), auctionId: z.string() };

/**
 * Loot of another kind or another guild is refused just like a missing auction. Only after that is
 * the time checked, against ctx.now.
 */
function openAuction(ctx: QueryContext, guildId: string, auctionId: string) {
  const auction = ctx.table(lootSessions).get(auctionId);
  if (auction?.guildId !== guildId || auction.kind !== 'auction') {
    refuse('NOT_FOUND', 'This auction no longer exists.');
  }
  if (!isOpenLoot(auction, ctx.now)) refuse('PRECONDITION_FAILED', "This auction isn't open.");
  return auction;
}

export const placeBid = mutation({
  args: { ...args, priorityTierId: z.string(), bidAmount: z.number() },
  handler(ctx, { guildId, characterId, auctionId, priorityTierId: tierId, bidAmount: value }) {
    member(ctx, guildId, 'place_bids', characterId);
    const auction = openAuction(ctx, guildId, auctionId);
    const bids = ctx.table(lootEntries).where({ sessionId: auctionId });
    const own = bids.find((bid) => bid.characterId === characterId);
    const best = Math.max(...bids.map((bid) => bid.value));
    // A tie for the top counts as high bidder as well. Sealed auctions skip this, as the refusal
    // would tell bidders where they stand.
    if (own && !auction.sealed && own.value === best) {
      refuse('CONFLICT', "You're the high bidder already.");
    }
    const least = minimumBids(ctx, auction).find((tier) => tier.tierId === tierId)?.amount;
    // Compared with undefined because a minimum of 0 is valid. With a minimum of 20 and a balance
    // of 50, bids from 20 to 50 pass.
    if (least === undefined) refuse('BAD_REQUEST', 'Choose one of the priorities.');
    if (value < least) refuse('BAD_REQUEST', `Bid at least ${least}.`);

    const balance = pointsOf(ctx, characterId);
    const { displayName } = ctx.table(guilds).get(guildId)!.metric;
    if (value > balance) refuse('PRECONDITION_FAILED', `You have ${balance} ${displayName}.`);

    const bid = { tierId, value, at: ctx.now };
    if (own) ctx.table(lootEntries).update(own.id, bid);
    else ctx.table(lootEntries).insert({ ...bid, sessionId: auctionId, characterId, won: false });
  },
});

export const withdrawAuctionBid = mutation({
  args: { ...args, bidId: z.string() },
  handler(ctx, { guildId, characterId, auctionId, bidId }) {
    member(ctx, guildId, 'place_bids', characterId);
    openAuction(ctx, guildId, auctionId);
    const bid = ctx.table(lootEntries).get(bidId);
    // The bid id comes from the caller, so it must belong to both this auction and this character.
    if (bid?.sessionId !== auctionId || bid.characterId !== characterId) {
      refuse('NOT_FOUND', 'This bid was withdrawn already.');
    }
    ctx.table(lootEntries).remove(bidId);
  },
});
