/*
 * Tells whether one of the armory profiles linked to the caller's account has the given name and
 * server, and changes nothing.
 */
import { z } from 'zod';
import { mutation } from '../../define';
import { armoryLinks, armoryProfiles } from '../../world/armory';

export const attestVantorCharacter = mutation({
  args: { name: z.string(), serverId: z.number().int(), classId: z.string().optional() },
  handler(ctx, { name, serverId, classId }) {
    const verified = ctx
      .table(armoryLinks)
      .where({ accountId: ctx.user.id })
      .map(({ profileId }) => ctx.table(armoryProfiles).get(profileId))
      .some((profile) => {
        // The class decides only when both sides have one, so a missing classId on either side
        // still allows a match.
        const sameClass = !classId || !profile?.classId || profile.classId === classId;
        return profile?.name === name && profile.serverId === serverId && sameClass;
      });
    return { verified };
  },
});
