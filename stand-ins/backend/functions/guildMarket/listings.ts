import { z } from 'zod';
import { marketItem, marketTerms } from '@/lib/guild-market/import';
import { member, permissionsOf } from '../../access';
import { type MutationContext, mutation, refuse } from '../../define';
import { characters } from '../../world/characters';
import { isAvailable, listings } from '../../world/market';

const call = { guildId: z.string(), characterId: z.string() };

function availableListing(ctx: MutationContext, guildId: string, listingId: string) {
  const listing = ctx.table(listings).get(listingId);
  if (listing?.guildId !== guildId || !isAvailable(listing, ctx.now)) {
    refuse('NOT_FOUND', 'This offer is gone.');
  }
  return listing;
}

export const publish = mutation({
  args: {
    ...call,
    sourceCharacterName: z.string(),
    requestId: z.string().min(1),
    ...marketItem.shape,
    ...marketTerms.shape,
  },
  handler(ctx, { sourceCharacterName, requestId, ...offer }) {
    member(ctx, offer.guildId, undefined, offer.characterId);
    const { name } = ctx.table(characters).get(offer.characterId)!;
    if (name.toLowerCase() !== sourceCharacterName.toLowerCase()) {
      refuse('BAD_REQUEST', `This item was copied by ${sourceCharacterName}.`);
    }
    if (ctx.table(listings).find({ requestId })) return;
    const open = { status: 'available', publishedAt: ctx.now, interested: [] } as const;
    ctx.table(listings).insert({ ...offer, ...open, interested: [], requestId });
  },
});

export const setInterest = mutation({
  args: { ...call, listingId: z.string(), interested: z.boolean() },
  handler(ctx, { guildId, characterId, listingId, interested }) {
    member(ctx, guildId, undefined, characterId);
    const listing = availableListing(ctx, guildId, listingId);
    if (listing.characterId === characterId) refuse('BAD_REQUEST', 'This is your own offer.');
    const others = listing.interested.filter((id) => id !== characterId);
    const all = interested ? [...others, characterId] : others;
    ctx.table(listings).update(listingId, { interested: all });
  },
});

export const close = mutation({
  args: { ...call, listingId: z.string(), status: z.enum(['delivered', 'withdrawn']) },
  handler(ctx, { guildId, characterId, listingId, status }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    const listing = availableListing(ctx, guildId, listingId);
    const officer = permissionsOf(ctx, viewer).includes('manage_members');
    if (listing.characterId !== characterId && !(officer && status === 'withdrawn')) {
      refuse('FORBIDDEN', 'Only its owner can close this offer.');
    }
    ctx.table(listings).update(listingId, { status });
  },
});
