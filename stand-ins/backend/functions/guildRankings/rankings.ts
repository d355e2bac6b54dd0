/*
 * Ranks a guild's characters by honorable kills, once for the place of a single character and once
 * for the whole board. Both queries pass the caller through member first and then read whether the
 * guild is linked to Battle.net; without the link there is no ranking at all. They share
 * honorRanking, so a character's place is worked out the same way in both.
 */
import { z } from 'zod';
import { member } from '../../access';
import { type QueryContext, query } from '../../define';
import { characters } from '../../world/characters';
import { SPECIALIZATIONS } from '../../world/classes';
import { gameGuilds } from '../../world/game-guilds';
import { gameProfiles } from '../../world/game-profiles';
import { memberships } from '../../world/guilds';

/** The guild's characters by their honorable kills, the best first. */
function honorRanking(ctx: QueryContext, guildId: string) {
  // A member without a game profile turns into an empty array, which flatMap drops, so such
  // characters take up no place.
  return ctx
    .table(memberships)
    .where({ guildId })
    .flatMap(({ characterId }) => ctx.table(gameProfiles).get(characterId) ?? [])
    .sort((one, other) => other.honorableKills - one.honorableKills);
}

export const addonPlace = query({
  args: { guildId: z.string(), characterId: z.string() },
  handler(ctx, { guildId, characterId }) {
    member(ctx, guildId, undefined, characterId);
    const connected = ctx.table(gameGuilds).get(guildId)?.battleNetLinked ?? false;
    if (!connected) return { connected, asOf: null, yourPlace: null };
    const ranking = honorRanking(ctx, guildId);
    const own = ranking.findIndex(({ id }) => id === characterId);
    // For a character who isn't ranked, own is -1 and ranking[-1] is undefined; the empty object
    // then leaves all three values undefined instead of throwing.
    const { honorableKills, pvpRank, fetchedAt } = ranking[own] ?? {};
    return {
      connected,
      asOf: fetchedAt ?? null,
      yourPlace: own < 0 ? null : { place: own + 1, honorableKills, pvpRank },
    };
  },
});

export const board = query({
  args: { guildId: z.string(), characterId: z.string(), honorOnly: z.literal(true) },
  handler(ctx, { guildId, characterId }) {
    member(ctx, guildId, undefined, characterId);
    const connected = ctx.table(gameGuilds).get(guildId)?.battleNetLinked ?? false;
    const ranking = connected ? honorRanking(ctx, guildId) : [];
    // The newest fetch among the profiles dates the board. Math.max of nothing would be -Infinity,
    // hence the check for length.
    return {
      connected,
      asOf: ranking.length > 0 ? Math.max(...ranking.map(({ fetchedAt }) => fetchedAt)) : null,
      fullRoster: connected,
      totalCharacters: connected ? ranking.length : null,
      rows: ranking.map(({ id, honorableKills, pvpRank }, index) => {
        // The account decides which rows are marked as yours, so several can be, not just the
        // character asked with.
        const { name, classId, role, accountId } = ctx.table(characters).get(id)!;
        return {
          characterId: id,
          name,
          className: classId,
          place: index + 1,
          honorableKills,
          pvpRank,
          you: accountId === ctx.user.id,
          appearance: { specialization: SPECIALIZATIONS[role].value, avatarUrl: null },
        };
      }),
    };
  },
});
