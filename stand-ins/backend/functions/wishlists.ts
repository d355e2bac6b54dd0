/*
 * Gives a player one page of their own character's approved wishes, along with those awaiting
 * approval. Only the approved ones are sorted, paged and counted in the total.
 */
import { z } from 'zod';
import { ownCharacter } from '../access';
import { query } from '../define';
import { type Wish, wishes } from '../world/loot';

export const getMyWishlist = query({
  args: {
    characterId: z.string(),
    page: z.number().int().positive(),
    limit: z.number().int().positive(),
    includePending: z.boolean(),
    sort: z.array(z.strictObject({ id: z.literal('priority'), desc: z.boolean() })).optional(),
  },
  handler(ctx, { characterId, page, limit, includePending, sort }) {
    ownCharacter(ctx, characterId);
    const rows = ctx.table(wishes).where({ characterId });
    // Highest priority comes first unless the caller asks for ascending order. Only the first sort
    // entry is read.
    const byPriority = (one: Wish, other: Wish) =>
      sort?.[0]?.desc === false ? one.priority - other.priority : other.priority - one.priority;
    const approved = rows.filter((wish) => wish.approved).sort(byPriority);
    // Pages count from 1: page 2 with a limit of 10 takes indexes 10 to 19. A page past the end is
    // empty.
    return {
      data: approved.slice((page - 1) * limit, page * limit).map((wish) => ({
        id: wish.id,
        item: { name: wish.itemName, category: wish.category },
        priority: wish.priority,
        notes: wish.notes,
      })),
      pendingApprovals: rows
        .filter((wish) => includePending && !wish.approved)
        .map(({ id, itemName, priority }) => ({
          id,
          item: { name: itemName },
          requestedPriority: priority,
        })),
      pagination: { total: approved.length },
    };
  },
});
