/*
 * Shows auctions and rolls to a guild member, deciding from the session's times, outcome and the
 * member's rights what can be seen and done. The lifecycle comes first, and the open state, the
 * offered action and the member's standing build on it. Entries are ranked once, and that order
 * serves the participant list, the winners and the best bid. Sealed bids of others stay hidden
 * until there is an outcome, unless the viewer has the right to see them.
 */
import { permissionsOf } from './access';
import type { QueryContext } from './define';
import { characters } from './world/characters';
import type { Membership } from './world/guilds';
import { itemPicture } from './world/item-pictures';
import {
  type LootEntry,
  type LootSession,
  lootEntries,
  lootRanking,
  priorityTiers,
  wishes,
} from './world/loot';
import { namedItem } from './world/names';

const SHOWN_PARTICIPANTS = 50;

/**
 * The order of checks matters: an outcome overrides everything, and an announced session is
 * upcoming whatever its times are. At the very moment of closing it is already resolving.
 */
function lifecycle({ outcome, announced, closesAt }: LootSession, now: number) {
  if (outcome) return outcome;
  if (announced) return 'upcoming';
  return closesAt > now ? 'live' : 'resolving';
}

/**
 * The lifecycle doesn't look at the opening time, so a session can be live there and still not be
 * open here.
 */
export function isOpenLoot(session: LootSession, now: number) {
  return lifecycle(session, now) === 'live' && session.opensAt <= now;
}

/**
 * Cancelled has to be checked first, because it is an outcome too and would otherwise be shown as
 * won or lost.
 */
function standing(session: LootSession, entry: LootEntry, now: number) {
  if (session.outcome === 'cancelled') return 'refunded';
  if (session.outcome) return entry.won ? 'won' : 'lost';
  if (session.kind === 'roll') return 'rolled';
  return isOpenLoot(session, now) ? 'active' : 'closed';
}

/** The least that a bid in each tier has to be: above the best one where that can be seen. */
export function minimumBids(ctx: QueryContext, session: LootSession) {
  const { id: sessionId, guildId, sealed, minBidIncrement } = session;
  const bids = ctx.table(lootEntries).where({ sessionId });
  // With bids of 30 and 45 and an increment of 5 this is 50, so a tier with a minimum of 40 asks
  // for 50 and one with 60 stays at 60. Without bids the maximum is negative infinity, and the
  // tier's own minimum wins.
  const next = Math.max(...bids.map(({ value }) => value)) + minBidIncrement;
  return ctx
    .table(priorityTiers)
    .where({ guildId })
    .map(({ id: tierId, minimumBid }) => ({
      tierId,
      amount: sealed ? minimumBid : Math.max(minimumBid, next),
    }));
}

/** An auction or a roll as a member sees it. */
export function lootRecord(ctx: QueryContext, session: LootSession, viewer: Membership) {
  const { id: sessionId, guildId, kind, itemName, outcome, sealed } = session;
  const state = lifecycle(session, ctx.now);
  const live = isOpenLoot(session, ctx.now);
  const rights = permissionsOf(ctx, viewer);
  const allowed = rights.includes(kind === 'auction' ? 'place_bids' : 'participate_in_rolls');
  const tierRows = ctx.table(priorityTiers).where({ guildId });
  const tiers = tierRows.map(({ id, name, color }) => ({ id, name, color }));
  const tierOf = ({ tierId }: LootEntry) => tiers.find(({ id }) => id === tierId) ?? null;
  const nameOf = (characterId: string) => ctx.table(characters).get(characterId)!.name;

  const entries = lootRanking(session, ctx.table(lootEntries).where({ sessionId }), tierRows);
  const own = entries.find(({ characterId }) => characterId === viewer.characterId);
  const winners = outcome ? entries.filter(({ won }) => won) : [];
  // An outcome lifts the seal for everyone, and view_sealed_bids lifts it earlier.
  const hidden = sealed && !outcome && !rights.includes('view_sealed_bids');
  const item = namedItem(itemName);
  // Only an approved wish of the viewer for this same item counts.
  const wish = ctx.table(wishes).find(({ characterId, itemId, approved }) => {
    return characterId === viewer.characterId && itemId === session.itemId && approved;
  });

  // Entering is offered only while the session is open and the rank allows it. A roll can't be
  // changed once made, so its owner just gets the details, whereas a bid can still be managed.
  function action() {
    if (!live || !allowed) return outcome ? 'view_result' : 'view_details';
    if (kind === 'roll') return own ? 'view_details' : 'submit_roll';
    return own ? 'manage_bid' : 'place_bid';
  }

  const common = {
    id: sessionId,
    lifecycle: state,
    opensAt: session.opensAt,
    closesAt: session.closesAt,
    availableAction: action(),
    actionDisabledReason:
      live && !allowed ? "Your rank can't take part in the guild's loot yet." : null,
    item: {
      name: itemName,
      image: itemPicture(item),
      quantity: session.quantity,
      grade: item.rarity.charAt(0).toUpperCase() + item.rarity.slice(1),
      ...(session.trait && { trait: session.trait }),
    },
    wishlist: wish ? { priority: wish.priority } : null,
    // The order would give hidden bids away.
    participants: (hidden ? entries.toSorted((one, other) => one.at - other.at) : entries)
      .slice(0, SHOWN_PARTICIPANTS)
      .map((entry) => {
        // Comparing the objects works because own was taken from these same entries, and
        // reordering them copies no entry. The viewer's own value thus stays visible in a sealed
        // session.
        const isOwn = entry === own;
        const valuesHidden = hidden && !isOwn;
        return {
          character: { id: entry.characterId, name: nameOf(entry.characterId) },
          isOwn,
          tier: tierOf(entry),
          valuesHidden,
          value: valuesHidden ? null : entry.value,
        };
      }),
    participantsTruncated: entries.length > SHOWN_PARTICIPANTS,
    priorityTiers: tiers,
    description: session.description,
  };
  // Stays undefined for a viewer without an entry, which makes myParticipation null in both kinds.
  const part = own && { status: standing(session, own, ctx.now), tier: tierOf(own) };

  if (kind === 'auction') {
    // The ranking puts the leading bid first; without bids this is undefined and the public value
    // is null.
    const [best] = entries;
    // Left false for a sealed auction even when the viewer leads, as it would reveal how the
    // hidden bids compare. The leader of an open one gets canUpdateBid false.
    const isHighBidder = live && !sealed && own !== undefined && own === best;
    const [winner] = winners;
    return {
      ...common,
      kind,
      myParticipation: own && part ? { ...part, bidId: own.id, amount: own.value } : null,
      startingBid: session.startingBid,
      minimumBids: minimumBids(ctx, session),
      minBidIncrement: session.minBidIncrement,
      publicValue: hidden ? null : (best?.value ?? null),
      isHighBidder,
      canUpdateBid: live && allowed && !isHighBidder,
      winner: winner
        ? { character: { name: nameOf(winner.characterId) }, value: winner.value }
        : null,
    };
  }
  const points = `${session.entryFee} points`;
  // An entry fee of 0 gives null for both fee fields, and maxWinners is filled in only when there
  // is more than one place.
  return {
    ...common,
    kind,
    myParticipation: own && part ? { ...part, value: own.value } : null,
    entryFeeExplanation: session.entryFee > 0 ? `Rolling costs ${points}, whoever wins.` : null,
    entryFeeAmount: session.entryFee || null,
    allowMultipleWinners: session.places > 1,
    maxWinners: session.places > 1 ? session.places : null,
    winners: winners.map((entry) => ({
      character: { name: nameOf(entry.characterId) },
      tier: tierOf(entry),
      value: entry.value,
    })),
  };
}
