/*
 * Turns an event from the in-game calendar into a scheduled raid in the guild's activities. The
 * caller must have the right to create activities with the given character. A row keyed by guild
 * and event id records what has been taken over, and it is looked up before anything is written.
 */
import { z } from 'zod';
import { member } from '../../access';
import { mutation, refuse } from '../../define';
import { activities } from '../../world/activities';
import { calendarImports } from '../../world/game-guilds';

const clock = z.strictObject({
  year: z.number().int(),
  month: z.number().int(),
  day: z.number().int(),
  hour: z.number().int(),
  minute: z.number().int(),
});

export const importEvent = mutation({
  args: {
    guildId: z.string(),
    characterId: z.string(),
    calendarEventId: z.string().regex(/^\d+$/),
    title: z.string().min(1).max(100),
    realmClock: clock,
    realmOffset: z.number().int(),
    observedAt: z.number(),
  },
  handler(ctx, { guildId, characterId, calendarEventId: eventId, title, ...time }) {
    member(ctx, guildId, 'create_activities', characterId);
    // Checked before the time, so sending an event again after it has begun still answers created:
    // false instead of a refusal.
    if (ctx.table(calendarImports).find({ guildId, eventId })) return { created: false };
    const { year, month, day, hour, minute } = time.realmClock;
    // The clock shows realm time and realmOffset counts seconds ahead of UTC, so 20:00 at 7200
    // becomes 18:00 UTC. Date.UTC counts months from 0, hence month - 1.
    const scheduledAt = Date.UTC(year, month - 1, day, hour, minute) - time.realmOffset * 1000;
    if (scheduledAt <= ctx.now) refuse('BAD_REQUEST', 'This event is over.');
    const { id: activityId } = ctx.table(activities).insert({
      guildId,
      name: title,
      type: 'raid',
      description: null,
      scheduledAt,
      durationMinutes: 120,
      status: 'scheduled',
      maxParticipants: null,
      responseDeadline: null,
      isMandatory: false,
      countsTowardAttendance: true,
    });
    ctx.table(calendarImports).insert({ guildId, eventId, activityId });
    return { created: true };
  },
});
