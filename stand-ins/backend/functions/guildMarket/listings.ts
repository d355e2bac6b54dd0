/*
 * Runs a guild's market, where members offer items, show interest in them and close their offers.
 * Offers stay in the table when they end: closing changes the status, and age is judged on
 * reading, by isAvailable and a given time. Lists therefore work out the expiry from publishedAt,
 * and a changed status is the one trace of an offer closed by hand. Officers, meaning those who
 * may manage members, can withdraw offers of others.
 */
import { z } from 'zod';
import { marketItem, marketTerms } from '@/lib/guild-market/import';
import { member, permissionsOf } from '../../access';
import { type MutationContext, mutation, pageArgs, query, refuse } from '../../define';
import { characters } from '../../world/characters';
import type { Membership } from '../../world/guilds';
import { isAvailable, LISTED_FOR, type Listing, listings } from '../../world/market';

const call = { guildId: z.string(), characterId: z.string() };

/**
 * Shared by access and publish, so what a client is told beforehand matches what is enforced.
 */
const canPublish = ({ status }: Membership) => status === 'active';

export const access = query({
  args: call,
  handler(ctx, { guildId, characterId }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    const { name: characterName } = ctx.table(characters).get(characterId)!;
    return { characterName, canPublish: canPublish(viewer) };
  },
});

export const list = query({
  args: {
    ...call,
    search: z.string().max(100),
    status: z.enum(['available', 'mine']),
    now: z.number(),
    paginationOpts: pageArgs,
  },
  handler(ctx, { guildId, characterId, search, status, now, paginationOpts }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    const officer = permissionsOf(ctx, viewer).includes('manage_members');
    // Case and surrounding spaces don't matter, and a blank search keeps every row.
    const wanted = search.trim().toLowerCase();
    // Under mine the viewer's own offers appear whatever their status or age; otherwise an offer
    // must be available at the time the caller passed in. Own means of this character, not of the
    // account's others.
    const isListed = (listing: Listing) =>
      status === 'mine' ? listing.characterId === characterId : isAvailable(listing, now);
    const rows = ctx
      .table(listings)
      .where((row) => row.guildId === guildId && isListed(row))
      .filter(({ itemName }) => itemName.toLowerCase().includes(wanted))
      .sort((one, other) => other.publishedAt - one.publishedAt);
    return ctx.page(rows, paginationOpts, (row) => {
      // Takes out what mustn't be sent as it is: the request id is left out, and the list of
      // interested characters is reduced to a count and whether the viewer is among them.
      const { id, guildId: _, characterId: sellerId, publishedAt, interested, ...offer } = row;
      const { requestId: __, ...shown } = offer;
      const mine = sellerId === characterId;
      return {
        _id: id,
        ...shown,
        characterName: ctx.table(characters).get(sellerId)?.name ?? '',
        expiresAt: publishedAt + LISTED_FOR,
        interested: interested.includes(characterId),
        interestCount: interested.length,
        mine,
        canWithdraw: officer && !mine,
      };
    });
  },
});

export const interests = query({
  args: { guildId: z.string(), listingId: z.string(), paginationOpts: pageArgs },
  handler(ctx, { guildId, listingId, paginationOpts }) {
    member(ctx, guildId);
    const listing = ctx.table(listings).get(listingId);
    if (listing?.guildId !== guildId) refuse('NOT_FOUND', 'This offer is gone.');
    // Characters that can't be found any more are left out before paging, so this list can be
    // shorter than the interestCount shown with the offer.
    const interested = listing.interested.flatMap((id) => ctx.table(characters).get(id) ?? []);
    return ctx.page(interested, paginationOpts, ({ id, name }) => ({ id, name }));
  },
});

export const publish = mutation({
  args: {
    ...call,
    sourceCharacterName: z.string(),
    requestId: z.string().min(1),
    ...marketItem.shape,
    ...marketTerms.shape,
  },
  handler(ctx, { sourceCharacterName, requestId, ...offer }) {
    const seller = member(ctx, offer.guildId, undefined, offer.characterId);
    if (!canPublish(seller)) refuse('FORBIDDEN', 'Only active members can publish offers.');
    const { name } = ctx.table(characters).get(offer.characterId)!;
    // The item must be published by the character that copied it, as told by the name sent along.
    // Case is ignored, so MIRA and Mira agree.
    if (name.toLowerCase() !== sourceCharacterName.toLowerCase()) {
      refuse('BAD_REQUEST', `This item was copied by ${sourceCharacterName}.`);
    }
    // A repeated request ends quietly without a second offer. The character is part of the search,
    // so the same request id from another character still publishes.
    if (ctx.table(listings).find({ requestId, characterId: offer.characterId })) return;
    // Spread after the offer, so the status and the time of publishing come from the server.
    const open = { status: 'available', publishedAt: ctx.now } as const;
    ctx.table(listings).insert({ ...offer, ...open, interested: [], requestId });
  },
});

/** An offer that hasn't ended by anybody's word. */
function unclosedListing(ctx: MutationContext, guildId: string, listingId: string) {
  // Looks at the stored status alone and not at the age. That lets close work on an offer whose
  // time has run out, while setInterest has to check the time itself.
  const listing = ctx.table(listings).get(listingId);
  if (listing?.guildId !== guildId || listing.status !== 'available') {
    refuse('NOT_FOUND', 'This offer is gone.');
  }
  return listing;
}

export const setInterest = mutation({
  args: { ...call, listingId: z.string(), interested: z.boolean() },
  handler(ctx, { guildId, characterId, listingId, interested }) {
    member(ctx, guildId, undefined, characterId);
    const listing = unclosedListing(ctx, guildId, listingId);
    if (!isAvailable(listing, ctx.now)) refuse('NOT_FOUND', 'This offer is gone.');
    if (listing.characterId === characterId) refuse('BAD_REQUEST', 'This is your own offer.');
    // Taking the character out before adding it again prevents duplicates: with a and b
    // interested, another yes from a gives b, a. Saying no twice leaves the list as it is.
    const others = listing.interested.filter((id) => id !== characterId);
    const all = interested ? [...others, characterId] : others;
    ctx.table(listings).update(listingId, { interested: all });
  },
});

export const close = mutation({
  args: { ...call, listingId: z.string(), status: z.enum(['delivered', 'withdrawn']) },
  handler(ctx, { guildId, characterId, listingId, status }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    const listing = unclosedListing(ctx, guildId, listingId);
    const officer = permissionsOf(ctx, viewer).includes('manage_members');
    // The owner may choose either ending. An officer may only withdraw, since delivered is for the
    // owner to say.
    if (listing.characterId !== characterId && !(officer && status === 'withdrawn')) {
      refuse('FORBIDDEN', 'Only its owner can close this offer.');
    }
    ctx.table(listings).update(listingId, { status });
  },
});
