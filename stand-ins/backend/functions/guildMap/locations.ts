import { z } from 'zod';
import { member } from '../../access';
import { mutation } from '../../define';
import { characters } from '../../world/characters';
import { memberships } from '../../world/guilds';
import { memberLocations } from '../../world/locations';

const share = z.number().min(0).max(1);

/** Takes over what one member's addon heard of the others, unless somebody knew it later. */
export const reportLocations = mutation({
  args: {
    guildId: z.string(),
    characterId: z.string(),
    locations: z
      .array(
        z.strictObject({
          name: z.string(),
          heardAt: z.number(),
          spot: z.strictObject({ uiMapId: z.number().int(), x: share, y: share }).nullable(),
        }),
      )
      .max(500),
  },
  handler(ctx, { guildId, characterId, locations }) {
    member(ctx, guildId, undefined, characterId);
    const table = ctx.table(memberLocations);
    const ids = new Map(
      ctx
        .table(memberships)
        .where({ guildId })
        .map((row) => [ctx.table(characters).get(row.characterId)!.name, row.characterId]),
    );
    for (const { name, heardAt: seconds, spot } of locations) {
      const id = ids.get(name);
      const heardAt = seconds * 1000;
      const known = table.get(id);
      if (!id || (known && known.heardAt >= heardAt)) continue;
      if (known) table.update(id, { spot, heardAt });
      else table.insert({ id, guildId, spot, heardAt });
    }
  },
});
