/*
 * Reads and switches whether a guild is recruiting, a flag in the recruitment table under the
 * guild's id. Reading asks for no particular permission, while switching names two to member.
 */
import { z } from 'zod';
import { member } from '../access';
import { mutation, query } from '../define';
import { recruitment } from '../world/applications';

export const getSettings = query({
  args: { guildId: z.string() },
  handler(ctx, { guildId }) {
    member(ctx, guildId);
    // A guild without a recruitment row counts as not recruiting.
    const recruitmentEnabled = ctx.table(recruitment).get(guildId)?.enabled ?? false;
    return { settings: { recruitmentEnabled } };
  },
});

export const setRecruitmentEnabled = mutation({
  args: { guildId: z.string(), recruitmentEnabled: z.boolean() },
  handler(ctx, { guildId, recruitmentEnabled: enabled }) {
    member(ctx, guildId, ['manage_guild', 'manage_settings']);
    ctx.table(recruitment).update(guildId, { enabled });
  },
});
