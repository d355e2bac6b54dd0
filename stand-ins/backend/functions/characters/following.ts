/*
 * Lists the account's characters with guild and game, and stores which one the account follows.
 * The choice is a single field on the account, so following another character replaces it.
 */
import { z } from 'zod';
import { guildOf, ownCharacter } from '../../access';
import { mutation, query } from '../../define';
import { accounts } from '../../world/accounts';
import { characters } from '../../world/characters';
import { GAMES } from '../../world/games';

export const followable = query({
  handler: (ctx) =>
    ctx
      .table(characters)
      .where({ accountId: ctx.user.id })
      .map(({ id, name, gameSlug }) => {
        const guild = guildOf(ctx, id);
        return {
          characterId: id,
          characterName: name,
          guild: guild ? { name: guild.name } : null,
          game: { name: GAMES[gameSlug].name, slug: gameSlug },
        };
      }),
});

export const follow = mutation({
  args: { characterId: z.string() },
  handler(ctx, { characterId }) {
    // The id written comes from the ownership lookup, not straight from the request.
    const { id } = ownCharacter(ctx, characterId);
    ctx.table(accounts).update(ctx.user.id, { followedCharacterId: id });
  },
});
