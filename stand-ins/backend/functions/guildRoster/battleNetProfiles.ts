/*
 * Lists the recipes a guild member knows, by profession, from the game profile of the member's
 * character.
 */
import { z } from 'zod';
import { member } from '../../access';
import { query } from '../../define';
import { gameProfiles } from '../../world/game-profiles';
import { memberships } from '../../world/guilds';

export const memberRecipes = query({
  args: { guildId: z.string(), membershipId: z.string() },
  handler(ctx, { guildId, membershipId: id }) {
    member(ctx, guildId, 'view_members');
    // Both ids have to fit, so a membership of another guild isn't found; without a membership or
    // a profile the list is empty.
    const membership = ctx.table(memberships).find({ guildId, id });
    const profile = ctx.table(gameProfiles).get(membership?.characterId);
    return (profile?.professions ?? []).map(({ name, recipes }) => ({
      profession: name,
      names: recipes,
    }));
  },
});
