/*
 * Lists a guild's activities between two dates and records attendance for many characters at once.
 * Both calls check membership first, and recording also asks for RECORD_ATTENDANCE. Recording
 * writes the status to the sign-ups and adds a reward entry to the metric changes only when a
 * character moves between having come and not, so the two tables have to change together.
 */
import { z } from 'zod';
import { member, RECORD_ATTENDANCE } from '../access';
import { mutation, query, refuse } from '../define';
import { activities, signUps } from '../world/activities';
import { memberships } from '../world/guilds';
import { ATTENDANCE_REWARD, metricChanges } from '../world/loot';

const ofGuild = { guildId: z.string(), characterId: z.string().optional() };

export const getActivitiesTable = query({
  args: {
    ...ofGuild,
    cursor: z.string().nullable(),
    limit: z.number().int().positive(),
    startDate: z.number(),
    endDate: z.number(),
    sort: z.strictObject({ field: z.literal('scheduledAt'), direction: z.enum(['asc', 'desc']) }),
  },
  handler(ctx, { guildId, characterId, cursor, limit, startDate, endDate, sort }) {
    member(ctx, guildId, undefined, characterId);
    const order = sort.direction === 'asc' ? 1 : -1;
    // Both ends of the date range are included. Sorting comes before ctx.page, which expects rows
    // in the order to show.
    const found = ctx
      .table(activities)
      .where({ guildId })
      .filter(({ scheduledAt }) => scheduledAt >= startDate && scheduledAt <= endDate)
      .sort((one, other) => order * (one.scheduledAt - other.scheduledAt));
    const { page, isDone, continueCursor } = ctx.page(
      found,
      { cursor, numItems: limit },
      ({ id, name, status, scheduledAt }) => ({ id, name, status, scheduledAt }),
    );
    return { activities: page, pagination: { isDone, continueCursor } };
  },
});

/**
 * Coming late or leaving early earns the same reward as attending in full.
 */
const CAME = ['attended', 'late', 'left_early'];

export const bulkUpdateParticipantStatus = mutation({
  args: {
    ...ofGuild,
    activityId: z.string(),
    characterIds: z.array(z.string()).min(1).max(100),
    status: z.enum(['attended', 'late', 'left_early', 'no_show']),
  },
  handler(ctx, { guildId, characterId: officerId, activityId, characterIds, status }) {
    member(ctx, guildId, RECORD_ATTENDANCE, officerId);
    const activity = ctx.table(activities).get(activityId);
    if (activity?.guildId !== guildId) refuse('NOT_FOUND', 'This activity no longer exists.');
    // A refusal for one character undoes what the loop has already written for those before it.
    for (const characterId of characterIds) {
      if (!ctx.table(memberships).find({ guildId, characterId })) {
        refuse('NOT_FOUND', 'One of these characters is no longer in the guild.');
      }
      const answer = ctx.table(signUps).find({ activityId, characterId });
      if (answer) ctx.table(signUps).update(answer.id, { status });
      else {
        // A character who never answered gets a sign-up here, so attendance can be recorded for
        // them as well.
        const added = { activityId, characterId, status, respondedAt: ctx.now, checkedInAt: null };
        ctx.table(signUps).insert(added);
      }
      // Coming is rewarded once, and who didn't come after all gives the reward back.
      const cameBefore = !!answer && CAME.includes(answer.status);
      // From 'attended' to 'late' nothing is booked, from 'late' to 'no_show' the reward is taken
      // back, and from no answer to 'no_show' nothing happens. An id sent twice is rewarded once,
      // as the second pass finds the status set by the first.
      if (CAME.includes(status) === cameBefore) continue;
      const amount = cameBefore ? -ATTENDANCE_REWARD : ATTENDANCE_REWARD;
      const reward = { guildId, characterId, amount, reason: 'Attendance', at: ctx.now };
      ctx.table(metricChanges).insert(reward);
    }
    return { count: characterIds.length };
  },
});
