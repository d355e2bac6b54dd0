/*
 * Records a field boss kill, one row for each server and boss, unless it looks like the kill
 * already known. The report says how long ago it was, so the time is set by the backend's clock.
 */
import { z } from 'zod';
import { aion2FieldBosses, aion2FieldBossSameKillMs } from '@/shared/aion2-combat/field-bosses';
import { mutation, refuse } from '../../define';
import { bossSightings } from '../../world/field-bosses';

export const reportKill = mutation({
  args: {
    serverId: z.number().int().positive(),
    bossCode: z.number().int(),
    killedAgoMs: z.number().int().nonnegative(),
  },
  handler(ctx, { serverId, bossCode, killedAgoMs }) {
    const boss = aion2FieldBosses.get(bossCode);
    if (!ctx.user || !boss) return refuse('BAD_REQUEST', 'No field boss has this code.');
    const table = ctx.table(bossSightings);
    const killedAt = ctx.now - killedAgoMs;
    const old = table.find({ serverId, bossCode });
    // After a map reading killedAt is null and the span is 0, so only a kill older than that
    // reading is turned down.
    const sameKillMs = old?.killedAt ? aion2FieldBossSameKillMs(boss) : 0;
    if (old && killedAt - old.seenAt < sameKillMs) return { accepted: false };
    const seen = { killedAt, respawnAt: null, seenAt: killedAt };
    if (old) table.update(old.id, seen);
    else table.insert({ serverId, bossCode, ...seen });
    return { accepted: true };
  },
});
