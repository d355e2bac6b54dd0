/*
 * Answers three reads about a guild: a summary for one viewer, a compact roster, and the bulky
 * details in pages. Each handler passes the caller through member first, and the viewer's rights
 * then decide how much comes back. The roster sends recipe counts and talent points, while the
 * details carry recipe names, single picks and gear, so a client can load the small list first and
 * the long one page by page.
 */
import { z } from 'zod';
import { member, permissionsOf } from '../../access';
import { pageArgs, query, refuse } from '../../define';
import { guildInGame } from '../../guild-in-game';
import { lfgBoard } from '../../lfg-board';
import { accounts } from '../../world/accounts';
import { applications } from '../../world/applications';
import { characters } from '../../world/characters';
import { type GameProfile, gameProfiles } from '../../world/game-profiles';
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
    // The count is taken for any viewer but sent on only with the right to view applications.
    // Spreading false adds no property, so for others recruitment is absent, not null or zero.
    const pending = ctx.table(applications).where({ guildId, status: 'pending' }).length;
    return {
      guildName: guild.name,
      viewer: {
        characterId,
        characterName: ctx.table(characters).get(characterId)!.name,
        canManageMembers: rights.includes('manage_members'),
        canViewApplications,
        canCreateActivities: rights.includes('create_activities'),
      },
      ...(canViewApplications && { recruitment: { pending } }),
      ...guildInGame(ctx, viewer),
      ...lfgBoard(ctx, viewer),
    };
  },
});

/**
 * Cuts a stored profile down to what the roster needs: each profession's recipes become a count,
 * so 40 recipes leave as recipeCount: 40, and picks and gear are dropped. A member without a
 * profile gets null, which keeps the member on the roster.
 */
function rosterProfile(profile: GameProfile | undefined) {
  if (!profile) return null;
  const { fetchedAt, itemLevel, talents, professions } = profile;
  return {
    fetchedAt,
    itemLevel,
    talents: talents.map(({ name, points }) => ({ name, points })),
    professions: professions.map(({ recipes, ...profession }) => ({
      ...profession,
      recipeCount: recipes.length,
    })),
  };
}

export const guildRoster = query({
  args: whose,
  handler(ctx, { guildId, characterId }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    const seesAll = permissionsOf(ctx, viewer).includes('view_members');
    // Without view_members the roster isn't refused but shrinks to one row. The comparison is by
    // membership, so other characters of the same account stay hidden too.
    return ctx
      .table(memberships)
      .where((row) => row.guildId === guildId && (seesAll || row.id === viewer.id))
      .map((row) => ({
        name: ctx.table(characters).get(row.characterId)!.name,
        linked: row.status !== 'unlinked',
        player: ctx.table(accounts).get(row.accountId)?.name ?? null,
        isMain: row.isMain,
        role: ctx.table(ranks).get(row.rankId)?.name ?? null,
        profile: rosterProfile(ctx.table(gameProfiles).get(row.characterId)),
      }));
  },
});

/** The long lists, member by member. */
export const memberDetails = query({
  args: { ...whose, paginationOpts: pageArgs },
  handler(ctx, { guildId, characterId, paginationOpts }) {
    member(ctx, guildId, 'view_members', characterId);
    // Members without a profile are dropped before the rows are paged. The handler below reads the
    // profile without a check and relies on this filter.
    const profiled = ctx
      .table(memberships)
      .where((row) => row.guildId === guildId && !!ctx.table(gameProfiles).get(row.characterId));
    return ctx.page(profiled, paginationOpts, (row) => {
      const { name, classId } = ctx.table(characters).get(row.characterId)!;
      // The picks of the separate trees end up in one flat list, each marked with its tree: trees
      // with 2 and 3 picks give five entries.
      const { professions, talents, gear } = ctx.table(gameProfiles).get(row.characterId)!;
      return {
        name,
        characterId: row.characterId,
        characterClass: classId,
        avatarUrl: null,
        recipes: professions.map(({ name: profession, recipes }) => ({
          profession,
          names: recipes,
        })),
        talentPicks: talents.flatMap(({ name: tree, picks }) =>
          picks.map((pick) => ({ tree, ...pick })),
        ),
        gear,
      };
    });
  },
});
