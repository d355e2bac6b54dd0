/*
 * Serves a guild's loot feed and single loot records, and takes rolls. Each handler first calls
 * member with the permission it needs; the two queries pass the result on as the viewer for whom
 * lootRecord builds a record. A roll checks the session, the tier, earlier entries and the
 * balance, and only then writes an entry and, where there is a fee, a points charge. That entry is
 * also what later brings the finished session into the character's history.
 */
import { z } from 'zod';
import { member } from '../access';
import { pointsOf } from '../character-records';
import { mutation, query, refuse } from '../define';
import { isOpenLoot, lootRecord } from '../loot-records';
import {
  type LootSession,
  lootEntries,
  lootSessions,
  metricChanges,
  priorityTiers,
} from '../world/loot';
import { createRandom } from '../world/random';

const whose = { guildId: z.string(), characterId: z.string() };

export const getFeed = query({
  args: { ...whose, scope: z.enum(['current', 'history']), limit: z.number().int().positive() },
  handler(ctx, { guildId, characterId, scope, limit }) {
    const viewer = member(ctx, guildId, 'view_loot', characterId);
    const ofGuild = ctx.table(lootSessions).where({ guildId });
    // A session awaiting distribution already has an outcome but still counts as current, so it
    // doesn't move to history yet.
    const open = ({ outcome }: LootSession) => !outcome || outcome === 'awaiting_distribution';
    const tookPart = ({ id: sessionId }: LootSession) =>
      ctx.table(lootEntries).find({ sessionId, characterId }) !== undefined;
    // Current sessions without an outcome come first, then those awaiting distribution, each group
    // by earliest closing time. History holds only sessions this character has an entry in, latest
    // closing first.
    const rows =
      scope === 'current'
        ? ofGuild
            .filter(open)
            .sort(
              (one, other) =>
                Number(one.outcome !== null) - Number(other.outcome !== null) ||
                one.closesAt - other.closesAt,
            )
        : ofGuild
            .filter((session) => !open(session) && tookPart(session))
            .sort((one, other) => other.closesAt - one.closesAt);
    // One row beyond the limit is enough for hasMore: with a limit of 20, 21 rows give 20 records
    // and true, 20 rows give false.
    return {
      records: rows.slice(0, limit).map((session) => lootRecord(ctx, session, viewer)),
      hasMore: rows.length > limit,
    };
  },
});

export const getDetail = query({
  args: { ...whose, kind: z.enum(['auction', 'roll']), id: z.string() },
  handler(ctx, { guildId, characterId, kind, id }) {
    const viewer = member(ctx, guildId, 'view_loot', characterId);
    const session = ctx.table(lootSessions).get(id);
    // An unknown id yields undefined, which never equals guildId, so a missing session, another
    // guild's and one of the wrong kind all get the same answer.
    if (session?.guildId !== guildId || session.kind !== kind) {
      refuse('NOT_FOUND', 'This loot no longer exists.');
    }
    return { kind, record: lootRecord(ctx, session, viewer) };
  },
});

export const submitRollOnce = mutation({
  args: { ...whose, sessionId: z.string(), priorityTierId: z.string() },
  handler(ctx, { guildId, characterId, sessionId, priorityTierId: tierId }) {
    member(ctx, guildId, 'participate_in_rolls', characterId);
    const session = ctx.table(lootSessions).get(sessionId);
    if (session?.guildId !== guildId || session.kind !== 'roll') {
      refuse('NOT_FOUND', 'This roll no longer exists.');
    }
    if (!isOpenLoot(session, ctx.now)) refuse('PRECONDITION_FAILED', "This roll isn't open.");
    const tier = ctx.table(priorityTiers).find({ guildId, id: tierId });
    if (!tier) refuse('BAD_REQUEST', 'Choose one of the priorities.');
    // Keeps to one entry per character and session. It has to run before the insert and the
    // charge, or a second call would cost the fee again.
    if (ctx.table(lootEntries).find({ sessionId, characterId })) {
      refuse('CONFLICT', 'You already rolled for this item.');
    }
    const { entryFee, itemName: reason } = session;
    if (entryFee > pointsOf(ctx, characterId)) {
      refuse('PRECONDITION_FAILED', `You don't have the ${entryFee} points that rolling costs.`);
    }
    // The seed consists of the session and the character alone, so the time of the call has no
    // influence on the value.
    const value = createRandom(`${sessionId} ${characterId}`).int(1, 100);
    ctx
      .table(lootEntries)
      .insert({ sessionId, characterId, tierId, value, at: ctx.now, won: false });
    // The fee is booked as a negative change, and a free roll leaves no change behind.
    if (entryFee > 0) {
      const charge = { guildId, characterId, amount: -entryFee, reason, at: ctx.now };
      ctx.table(metricChanges).insert(charge);
    }
    return { rollValue: value, priorityTier: { name: tier.name } };
  },
});
