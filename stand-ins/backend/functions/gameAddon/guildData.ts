import { z } from 'zod';
import { member, permissionsOf } from '../../access';
import { query, refuse } from '../../define';
import { lfgBoard } from '../../lfg-board';
import { accounts } from '../../world/accounts';
import { applications } from '../../world/applications';
import { characters } from '../../world/characters';
import { guilds, memberships, ranks } from '../../world/guilds';

const whose = { guildId: z.string(), characterId: z.string() };

export const guildData = query({
  args: { ...whose, now: z.number(), includeMembers: z.literal(false) },
  handler(ctx, { guildId, characterId }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    const guild = ctx.table(guilds).get(guildId)!;
    if (guild.gameSlug !== 'wow-forever') {
      refuse('BAD_REQUEST', "This guild doesn't play WoW Forever.");
    }
    const rights = permissionsOf(ctx, viewer);
    const canViewApplications = rights.includes('view_applications');
    const pending = ctx.table(applications).where({ guildId, status: 'pending' }).length;
    return {
      guildName: guild.name,
      battleNetLinked: false,
      viewer: {
        characterId,
        characterName: ctx.table(characters).get(characterId)!.name,
        canManageMembers: rights.includes('manage_members'),
        canViewApplications,
        canCreateActivities: rights.includes('create_activities'),
      },
      ...(canViewApplications && { recruitment: { pending } }),
      ...lfgBoard(ctx, viewer),
    };
  },
});

export const guildRoster = query({
  args: whose,
  handler(ctx, { guildId, characterId }) {
    member(ctx, guildId, 'view_members', characterId);
    return ctx
      .table(memberships)
      .where({ guildId })
      .map((row) => ({
        name: ctx.table(characters).get(row.characterId)!.name,
        linked: row.status !== 'unlinked',
        player: ctx.table(accounts).get(row.accountId)?.name ?? null,
        isMain: row.isMain,
        role: ctx.table(ranks).get(row.rankId)?.name ?? null,
      }));
  },
});
