import { z } from 'zod';
import { ownCharacter } from '../access';
import { query } from '../define';
import { leaveStatus, leaves } from '../world/leaves';

export const getMyLoAStats = query({
  args: { characterId: z.string() },
  handler(ctx, { characterId }) {
    ownCharacter(ctx, characterId);
    const statuses = ctx
      .table(leaves)
      .where({ characterId })
      .map((row) => leaveStatus(row, ctx.now));
    return {
      pending: statuses.filter((status) => status === 'pending').length,
      active: statuses.filter((status) => status === 'active').length,
    };
  },
});
