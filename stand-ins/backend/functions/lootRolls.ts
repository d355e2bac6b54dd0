/*
 * Pages through the guild's loot rolls that are open now and that the caller's character has no
 * entry in yet, those closing soonest first.
 */
import { z } from 'zod';
import { member } from '../access';
import { query } from '../define';
import { lootEntries, lootSessions } from '../world/loot';

export const getPendingRolls = query({
  args: {
    guildId: z.string(),
    page: z.number().int().positive(),
    limit: z.number().int().positive(),
  },
  handler(ctx, { guildId, page, limit }) {
    const { characterId } = member(ctx, guildId);
    const open = ctx
      .table(lootSessions)
      .where((row) => {
        // The opening time is included and the closing time isn't: a roll from 100 to 200 is live
        // at 100 and 199, but not at 200.
        const live = row.outcome === null && row.opensAt <= ctx.now && row.closesAt > ctx.now;
        return row.guildId === guildId && row.kind === 'roll' && live;
      })
      .filter(({ id }) => !ctx.table(lootEntries).find({ sessionId: id, characterId }))
      .sort((one, other) => one.closesAt - other.closesAt);
    // Pages count from 1, so page 2 with a limit of 10 takes positions 10 to 19.
    return {
      data: open
        .slice((page - 1) * limit, page * limit)
        .map(({ id, itemName, closesAt }) => ({ id, itemName, closesAt })),
    };
  },
});
