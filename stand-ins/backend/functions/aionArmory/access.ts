/*
 * Lists the account's Aion 2 characters that have no Armory link yet.
 */
import { guildOf } from '../../access';
import { query } from '../../define';
import { armoryLinks } from '../../world/armory';
import { characters } from '../../world/characters';

export const unlinkedCharacters = query({
  // guildNames holds one name or none: flat() turns the `[]` of a missing guild into an empty
  // list.
  handler: (ctx) =>
    ctx
      .table(characters)
      .where({ accountId: ctx.user.id, gameSlug: 'aion-2' })
      .filter(({ id }) => !ctx.table(armoryLinks).find({ characterId: id }))
      .map(({ id, name }) => ({
        characterId: id,
        name,
        guildNames: [guildOf(ctx, id)?.name ?? []].flat(),
      })),
});
