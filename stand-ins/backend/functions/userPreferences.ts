/*
 * Reads and stores the signed-in user's choice about publishing boss fights, in one row keyed by
 * the user's id that is created on the first change; until then the answer is false.
 */
import { z } from 'zod';
import { mutation, query } from '../define';
import { preferences as saved } from '../world/accounts';

export const preferences = query({
  handler: (ctx) => ({
    publishBossFights: ctx.table(saved).get(ctx.user.id)?.publishBossFights ?? false,
  }),
});

export const update = mutation({
  args: { publishBossFights: z.boolean() },
  handler(ctx, change) {
    const table = ctx.table(saved);
    if (table.get(ctx.user.id)) table.update(ctx.user.id, change);
    else table.insert({ id: ctx.user.id, ...change });
  },
});
