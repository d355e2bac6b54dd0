import { z } from 'zod';
import { member } from '../../access';
import { query } from '../../define';
import { activities, signUps } from '../../world/activities';

const HISTORY_LIMIT = 100;

export const listHistory = query({
  args: { guildId: z.string(), characterId: z.string(), now: z.number() },
  handler(ctx, { guildId, characterId, now }) {
    member(ctx, guildId, undefined, characterId);
    const past = ctx
      .table(activities)
      .where((row) => row.guildId === guildId && row.scheduledAt < now)
      .sort((one, other) => other.scheduledAt - one.scheduledAt);
    return {
      activities: past.slice(0, HISTORY_LIMIT).map(({ id, name, scheduledAt, type }) => {
        const own = ctx.table(signUps).find({ activityId: id, characterId });
        return {
          id,
          name,
          scheduledAt,
          activityType: type,
          response: own && { status: own.status },
        };
      }),
      hasMore: past.length > HISTORY_LIMIT,
    };
  },
});
