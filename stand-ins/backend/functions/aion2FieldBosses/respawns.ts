/*
 * Stores respawn times read from the map and answers what is known of a server's field bosses.
 * Each row has one sighting of one boss, in which a map reading sets respawnAt and clears
 * killedAt. The query relies on that: a null respawnAt means the last sighting was a kill.
 */
import { z } from 'zod';
import { aion2FieldBosses } from '@/shared/aion2-combat/field-bosses';
import { mutation, query, refuse } from '../../define';
import { bossSightings } from '../../world/field-bosses';

export const serverRespawns = query({
  args: { serverId: z.number().int().positive(), bossCodes: z.array(z.number().int()).max(200) },
  handler: (ctx, { serverId, bossCodes }) =>
    ctx
      .table(bossSightings)
      .where((sighting) => sighting.serverId === serverId && bossCodes.includes(sighting.bossCode))
      .map(({ bossCode, killedAt, respawnAt }) =>
        respawnAt === null ? { bossCode, killedAt } : { bossCode, respawnAt },
      ),
});

export const reportMapReading = mutation({
  args: {
    serverId: z.number().int().positive(),
    bosses: z
      .array(z.strictObject({ bossCode: z.number().int(), up: z.boolean(), respawnAt: z.number() }))
      .min(1)
      .max(200),
    seenAgoMs: z.number().int().nonnegative(),
  },
  handler(ctx, { serverId, bosses, seenAgoMs }) {
    // One unknown code refuses the whole report before anything is written.
    if (!ctx.user || bosses.some(({ bossCode }) => !aion2FieldBosses.has(bossCode))) {
      refuse('BAD_REQUEST', 'No field boss has this code.');
    }
    const table = ctx.table(bossSightings);
    const seenAt = ctx.now - seenAgoMs;
    let accepted = 0;
    for (const { bossCode, respawnAt } of bosses) {
      const old = table.find({ serverId, bossCode });
      // An older reading is skipped without an error and isn't counted, so `accepted` can be 0.
      // One of the same age overwrites.
      if (old && old.seenAt > seenAt) continue;
      const seen = { killedAt: null, respawnAt, seenAt };
      if (old) table.update(old.id, seen);
      else table.insert({ serverId, bossCode, ...seen });
      accepted += 1;
    }
    return { accepted };
  },
});
