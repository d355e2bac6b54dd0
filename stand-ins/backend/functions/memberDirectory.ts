/*
 * Shows a guild's members as flat rows put together from membership, character, game profile, rank
 * and account. directoryRow builds them for both the paged directory and the single entry, and a
 * third query counts the members by status. The directory filters by status and sorts all rows,
 * then cuts out a page and searches only within it. Each query requires view_members before it
 * reads anything.
 */
import { z } from 'zod';
import { member } from '../access';
import { pageArgs, type QueryContext, query } from '../define';
import { accounts } from '../world/accounts';
import { characters } from '../world/characters';
import { SPECIALIZATIONS } from '../world/classes';
import { gameProfiles } from '../world/game-profiles';
import { type Membership, memberships, ranks } from '../world/guilds';

/**
 * Derived from directoryRow, so a field added or renamed there reaches the sort functions without
 * a second declaration.
 */
type Row = ReturnType<typeof directoryRow>;

function directoryRow(ctx: QueryContext, membership: Membership) {
  const { id, characterId, accountId, rankId, status, isMain, joinedAt } = membership;
  // A membership must have its character. Profile, rank and account may be missing, and their
  // fields then fall back to null, an empty list or an empty name.
  const character = ctx.table(characters).get(characterId)!;
  const profile = ctx.table(gameProfiles).get(characterId);
  const rank = ctx.table(ranks).get(rankId);
  const inWow = character.gameSlug === 'wow-forever';
  // Of the recipes only the number goes into a row, which keeps the directory small; memberRecipes
  // returns their names for one member.
  return {
    membershipId: id,
    characterId,
    characterName: character.name,
    characterClass: character.classId,
    characterSpecialization: inWow ? SPECIALIZATIONS[character.role].value : null,
    characterLevel: character.level,
    wowEquippedItemLevel: profile?.itemLevel ?? null,
    wowProfessions: profile?.professions.map(({ name }) => name) ?? [],
    battleNetProfessions:
      profile?.professions.map(({ recipes, ...profession }) => ({
        ...profession,
        recipeCount: recipes.length,
      })) ?? [],
    status,
    isMain,
    joinedAt,
    lastActivity: membership.lastActiveAt,
    customRoles: rank ? [{ id: rank.id, name: rank.name, color: rank.color }] : [],
    username: ctx.table(accounts).get(accountId)?.name ?? '',
    imageUrl: ctx.table(accounts).get(accountId)?.image ?? null,
    gameSlug: character.gameSlug,
  };
}

/**
 * The orders are all ascending, and the page query turns them round with -1. Its sortKey values
 * each need an entry here, since the lookup doesn't expect a missing one. An unknown item level
 * counts as 0, so it comes first when ascending.
 */
const ORDERS: Record<string, (one: Row, other: Row) => number> = {
  characterName: (one, other) => one.characterName.localeCompare(other.characterName),
  joinedAt: (one, other) => one.joinedAt - other.joinedAt,
  itemLevel: (one, other) => (one.wowEquippedItemLevel ?? 0) - (other.wowEquippedItemLevel ?? 0),
};

export const memberDirectoryPage = query({
  args: {
    guildId: z.string(),
    status: z.enum(['all', 'active', 'inactive', 'pending', 'unlinked']),
    searchQuery: z.string().max(100).optional(),
    sortKey: z.enum(['characterName', 'joinedAt', 'itemLevel']),
    sortDirection: z.enum(['asc', 'desc']),
    paginationOpts: pageArgs,
  },
  handler(ctx, { guildId, status, searchQuery = '', sortKey, sortDirection, paginationOpts }) {
    member(ctx, guildId, 'view_members');
    const direction = sortDirection === 'asc' ? 1 : -1;
    // The rows get an extra id for ctx.page, with the same value as membershipId.
    const rows = ctx
      .table(memberships)
      .where((row) => row.guildId === guildId && (status === 'all' || row.status === status))
      .map((row) => ({ id: row.id, ...directoryRow(ctx, row) }))
      .sort((one, other) => direction * ORDERS[sortKey]!(one, other));
    // The callback takes the extra id off again, so it doesn't reach the answer.
    const { page, ...rest } = ctx.page(rows, paginationOpts, ({ id: _, ...row }) => row);
    // Searches go through one page of members at a time, so a page may come back empty.
    const wanted = searchQuery.toLowerCase();
    // The name of the character or of the account may match. An empty search is contained in both,
    // so the page stays whole, and rest is passed on unchanged even if nothing on the page
    // matches.
    const found = page.filter(({ characterName, username }) =>
      [characterName, username].some((name) => name.toLowerCase().includes(wanted)),
    );
    return { ...rest, page: found };
  },
});

export const getStatusCountsQuery = query({
  args: { guildId: z.string() },
  handler(ctx, { guildId }) {
    member(ctx, guildId, 'view_members');
    // Every status needs its key from the start, as adding 1 to a missing one would give NaN.
    const counts = { all: 0, active: 0, inactive: 0, pending: 0, unlinked: 0 };
    for (const { status } of ctx.table(memberships).where({ guildId })) {
      counts.all += 1;
      counts[status] += 1;
    }
    return counts;
  },
});

export const memberDirectoryEntry = query({
  args: { guildId: z.string(), memberCharacterId: z.string() },
  handler(ctx, { guildId, memberCharacterId: characterId }) {
    member(ctx, guildId, 'view_members');
    // Both the guild and the character have to match, so a character from elsewhere gives null and
    // no error.
    const membership = ctx.table(memberships).find({ guildId, characterId });
    return membership ? directoryRow(ctx, membership) : null;
  },
});
