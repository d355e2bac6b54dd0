import { z } from 'zod';
import { member, permissionsOf } from '../access';
import { mutation, query, refuse } from '../define';
import { recruitment } from '../world/applications';

export const getSettings = query({
  args: { guildId: z.string() },
  handler(ctx, { guildId }) {
    member(ctx, guildId);
    const recruitmentEnabled = ctx.table(recruitment).get(guildId)?.enabled ?? false;
    return { settings: { recruitmentEnabled } };
  },
});

export const setRecruitmentEnabled = mutation({
  args: { guildId: z.string(), recruitmentEnabled: z.boolean() },
  handler(ctx, { guildId, recruitmentEnabled: enabled }) {
    const rights = permissionsOf(ctx, member(ctx, guildId));
    if (!rights.includes('manage_guild') && !rights.includes('manage_settings')) {
      refuse('FORBIDDEN', "Your rank in this guild doesn't allow that.");
    }
    ctx.table(recruitment).update(guildId, { enabled });
  },
});
