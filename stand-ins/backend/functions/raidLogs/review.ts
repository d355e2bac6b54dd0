/*
 * Lists the guild's activities around the time of a raid log, earliest first, as candidates it may
 * belong to.
 */
import { z } from 'zod';
import { member } from '../../access';
import { query } from '../../define';
import { activities } from '../../world/activities';
import { HOUR } from '../../world/time';

const AROUND = 12 * HOUR;

export const raidLogActivities = query({
  args: {
    guildId: z.string(),
    characterId: z.string().optional(),
    startedAt: z.number(),
    endedAt: z.number(),
  },
  handler(ctx, { guildId, characterId, startedAt, endedAt }) {
    member(ctx, guildId, undefined, characterId);
    // Only the scheduled start counts, bounds included: a log from 20:00 to 23:00 finds starts
    // from 08:00 that day to 11:00 the next.
    return ctx
      .table(activities)
      .where({ guildId })
      .filter(({ scheduledAt: at }) => at >= startedAt - AROUND && at <= endedAt + AROUND)
      .sort((one, other) => one.scheduledAt - other.scheduledAt)
      .map(({ id, name, scheduledAt, status }) => ({ id, name, scheduledAt, status }));
  },
});
