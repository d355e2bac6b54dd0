/*
 * Answers which permissions the caller's membership in a guild carries, optionally for one named
 * character of theirs.
 */
import { z } from 'zod';
import { member, permissionsOf } from '../access';
import { query } from '../define';

export const getMyGuildPermissions = query({
  args: { guildId: z.string(), characterId: z.string().optional() },
  handler: (ctx, { guildId, characterId }) => ({
    permissions: permissionsOf(ctx, member(ctx, guildId, undefined, characterId)),
  }),
});
