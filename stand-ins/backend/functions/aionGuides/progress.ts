import { query } from '../../define';
import { armoryLinks, armoryProfiles } from '../../world/armory';
import { characters } from '../../world/characters';

export const linkedCharacters = query({
  handler: (ctx) =>
    ctx
      .table(armoryLinks)
      .where({ accountId: ctx.user.id })
      .flatMap(({ characterId, profileId }) => {
        const character = ctx.table(characters).get(characterId);
        const profile = ctx.table(armoryProfiles).get(profileId);
        if (!character || !profile) return [];
        const { serverId, region } = profile;
        return [{ characterId, name: character.name, serverId, region }];
      }),
});
