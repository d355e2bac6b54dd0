/*
 * Assembles what a guild member sees inside the game: coming events, trade offers, crafting
 * requests, and tax still owed. Each part is read from its own table for the viewer's guild, with
 * the viewer's character marking what is theirs. The game's record of the guild is optional, and
 * defaults fill in when there is none.
 */
import type { QueryContext } from './define';
import { activities, signUps, takesPlace } from './world/activities';
import { characters } from './world/characters';
import { craftingRequests } from './world/crafting';
import { calendarImports, gameGuilds } from './world/game-guilds';
import { taxPayments, taxWeek } from './world/guild-tax';
import type { Membership } from './world/guilds';
import { isAvailable, LISTED_FOR, listings } from './world/market';

/**
 * Lists the guild's scheduled activities that haven't started, soonest first. One that starts
 * exactly now is left out already.
 */
function upcomingEvents(ctx: QueryContext, { guildId, characterId }: Membership) {
  return ctx
    .table(activities)
    .where((row) => row.guildId === guildId && row.status === 'scheduled')
    .filter(({ scheduledAt }) => scheduledAt > ctx.now)
    .sort((one, other) => one.scheduledAt - other.scheduledAt)
    .map((activity) => {
      // One set of answers serves twice: takesPlace picks those that count towards the capacity,
      // while the viewer's own status is shown whatever it is.
      const answers = ctx.table(signUps).where({ activityId: activity.id });
      return {
        id: activity.id,
        name: activity.name,
        type: activity.type,
        startsAt: activity.scheduledAt,
        duration: activity.durationMinutes,
        signedUp: answers.filter(takesPlace).length,
        capacity: activity.maxParticipants,
        myStatus: answers.find((row) => row.characterId === characterId)?.status ?? null,
      };
    });
}

/**
 * A price is given for sales alone and is null for other kinds. The expiry isn't stored but worked
 * out from the publishing time plus LISTED_FOR.
 */
function tradeBoard(ctx: QueryContext, { guildId, characterId }: Membership) {
  return ctx
    .table(listings)
    .where((row) => row.guildId === guildId && isAvailable(row, ctx.now))
    .map((listing) => ({
      id: listing.id,
      itemId: listing.itemId,
      item: listing.itemLink,
      name: listing.itemName,
      quantity: listing.quantity,
      kind: listing.kind,
      price: listing.kind === 'sale' ? listing.priceCopper : null,
      seller: ctx.table(characters).get(listing.characterId)?.name ?? '',
      mine: listing.characterId === characterId,
      expiresAt: listing.publishedAt + LISTED_FOR,
      interested: listing.interested.length,
      myInterest: listing.interested.includes(characterId),
    }));
}

function requestedCrafts(ctx: QueryContext, { guildId, characterId }: Membership) {
  // Accepts null because a request may have no crafter or nobody asked; the name is then null too.
  const nameOf = (id: string | null) => ctx.table(characters).get(id)?.name ?? null;
  // Newest requests come first. The viewer's part is the first match of requester, crafter and
  // asked, so someone who is both requester and crafter appears as the requester.
  return ctx
    .table(craftingRequests)
    .where({ guildId })
    .sort((one, other) => other.at - one.at)
    .map(({ guildId: _, requesterId, crafterId, askedId, ...request }) => ({
      ...request,
      requester: nameOf(requesterId) ?? '',
      requesterCharacterId: requesterId,
      crafter: nameOf(crafterId),
      crafterCharacterId: crafterId,
      askedCrafter: nameOf(askedId),
      viewerPart:
        (requesterId === characterId && 'requester') ||
        (crafterId === characterId && 'crafter') ||
        (askedId === characterId && 'asked') ||
        null,
    }));
}

/** What a member still owes for this week. */
function taxBalance(ctx: QueryContext, { guildId, characterId }: Membership, weekly: number) {
  const { startsAt, endsAt } = taxWeek(ctx.now);
  // Payments are matched by the sender's name and not by an id, so the character's present name
  // has to equal the one on the payment.
  const sender = ctx.table(characters).get(characterId)!.name;
  const paid = ctx
    .table(taxPayments)
    .where((row) => row.guildId === guildId && row.sender === sender && row.takenAt >= startsAt);
  // Starts from the weekly sum and takes off each payment: 10000 with payments of 4000 and 2500
  // leaves 3500 copper.
  const copper = paid.reduce((rest, payment) => rest - payment.copper, weekly);
  // A member who has paid in full or more gets no taxBalance key at all, rather than a zero or
  // negative sum.
  return copper > 0 ? { taxBalance: { copper, weekEndsAt: endsAt } } : {};
}

/** What the game's addon tells a member about the guild, but for its people and groups. */
export function guildInGame(ctx: QueryContext, viewer: Membership) {
  const { guildId } = viewer;
  const guild = ctx.table(gameGuilds).get(guildId);
  // The tax fields at the end are spread in only when the guild has a game record, since the
  // weekly sum comes from there. Without one the keys are absent, while the bank characters are an
  // empty list.
  return {
    guildInGameName: guild?.inGameName ?? null,
    battleNetLinked: guild?.battleNetLinked ?? false,
    craftingUsable: guild?.craftingUsable ?? true,
    profilesRevision: guild?.profilesRevision ?? 0,
    calendarImports: ctx
      .table(calendarImports)
      .where({ guildId })
      .map(({ eventId }) => eventId),
    events: upcomingEvents(ctx, viewer),
    announcements: guild?.announcements ?? [],
    offers: tradeBoard(ctx, viewer),
    craftingRequests: requestedCrafts(ctx, viewer),
    pingRoles: guild?.pingRoles ?? [],
    taxBankCharacters: guild?.tax.bankCharacters ?? [],
    ...(guild && {
      taxMailSubject: guild.tax.mailSubject,
      taxBankDeposits: true,
      ...taxBalance(ctx, viewer, guild.tax.weeklyCopper),
    }),
  };
}
