/*
 * Tells a member which modules the guild has: four fixed ones, and recruitment on top if the
 * guild's recruitment row has its module flag set.
 */
import { z } from 'zod';
import { member } from '../../access';
import { query } from '../../define';
import { recruitment } from '../../world/applications';

const MODULES = ['activities', 'loot', 'quests', 'crafting'];

export const guildModuleCatalog = query({
  args: { guildId: z.string() },
  handler(ctx, { guildId }) {
    member(ctx, guildId);
    // A guild without a recruitment row just gets the four.
    const recruits = ctx.table(recruitment).get(guildId)?.module;
    return {
      availability: {},
      hasSelection: true,
      enabled: [...MODULES, ...(recruits ? ['recruitment'] : [])],
    };
  },
});
