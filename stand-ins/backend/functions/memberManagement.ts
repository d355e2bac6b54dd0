/*
 * Changes the members of a guild for someone who is allowed to: their status, their main character
 * or whether they belong to it at all. Each mutation goes through managedMember first, which
 * checks the caller's permission and returns the membership, and writes only after that.
 */
import { z } from 'zod';
import type { GuildPermissionKey } from '@/lib/permissions';
import { member } from '../access';
import { type MutationContext, mutation, refuse } from '../define';
import { guilds, type Membership, memberships } from '../world/guilds';
import { memberLocations } from '../world/locations';
import { metricChanges } from '../world/loot';

const whose = { guildId: z.string(), membershipId: z.string() };

function managedMember(
  ctx: MutationContext,
  guildId: string,
  permission: GuildPermissionKey,
  match: Partial<Membership>,
) {
  // The permission is checked before the search, so without it the caller isn't told whether the
  // member exists.
  member(ctx, guildId, permission);
  // The match is spread after guildId and would override it, so callers pass only a membership's
  // id or a characterId.
  const found = ctx.table(memberships).find({ guildId, ...match });
  if (!found) refuse('NOT_FOUND', 'This character is no longer in the guild.');
  if (found.status === 'unlinked') refuse('BAD_REQUEST', 'Nobody on Brevane plays this character.');
  return found;
}

export const updateStatus = mutation({
  args: { ...whose, status: z.enum(['active', 'inactive']) },
  handler(ctx, { guildId, membershipId: id, status }) {
    managedMember(ctx, guildId, 'manage_members', { id });
    ctx.table(memberships).update(id, { status });
  },
});

/** An account has one main character in each game. */
export const setMain = mutation({
  args: { guildId: z.string(), characterId: z.string() },
  handler(ctx, { guildId, characterId }) {
    const { id, accountId } = managedMember(ctx, guildId, 'manage_members', { characterId });
    const game = (row: Membership) => ctx.table(guilds).get(row.guildId)?.gameSlug;
    const table = ctx.table(memberships);
    // The old mains are cleared before the new one is set, since the chosen member may be among
    // them and would otherwise lose the flag again. Mains in guilds of another game are left
    // alone.
    for (const row of table.where({ accountId, isMain: true })) {
      if (game(row) === ctx.table(guilds).get(guildId)?.gameSlug) {
        table.update(row.id, { isMain: false });
      }
    }
    table.update(id, { isMain: true });
  },
});

export const remove = mutation({
  args: whose,
  handler(ctx, { guildId, membershipId: id }) {
    const { characterId, rankId, accountId } = managedMember(ctx, guildId, 'kick_members', { id });
    // The master is known by the rank's id, which for a guild g1 is g1-master. This and the next
    // refusal come before anything is removed.
    if (rankId === `${guildId}-master`) refuse('FORBIDDEN', "The guild's master can't be removed.");
    if (accountId === ctx.user.id)
      refuse('BAD_REQUEST', 'Leave the guild in its settings instead.');
    ctx.table(memberships).remove(id);
    // The location is removed by character alone, but the metric changes only for this guild, so
    // those from other guilds remain.
    ctx.table(memberLocations).remove(characterId);
    for (const change of ctx.table(metricChanges).where({ guildId, characterId })) {
      ctx.table(metricChanges).remove(change.id);
    }
  },
});
