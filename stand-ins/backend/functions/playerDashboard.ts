/*
 * Builds the dashboard around the one character the user follows. Each query gets that character
 * and its guild through followed. The shell can show a character without a guild, while the
 * activities, attendance and balance need both and otherwise answer with an empty list or null.
 * Activities and attendance are measured against the now that the caller passes, not the context's
 * clock.
 */
import { z } from 'zod';
import { guildOf } from '../access';
import { attendanceOf, pointsOf } from '../character-records';
import { type QueryContext, query } from '../define';
import { activities, parties, signUps, standing, takesPlace } from '../world/activities';
import { characters } from '../world/characters';
import { DAY, MINUTE } from '../world/time';

const ATTENDANCE_DAYS = 30;

/**
 * Turns a type into a label: world_boss would become "World boss". Without the special case, pvp
 * would come out as "Pvp".
 */
function typeName(type: string) {
  if (type === 'pvp') return 'PvP';
  return type.charAt(0).toUpperCase() + type.slice(1).replaceAll('_', ' ');
}

function followed(ctx: QueryContext) {
  // Without a character the guild isn't looked up and takes the same empty value, so callers can
  // test both alike.
  const character = ctx.table(characters).get(ctx.user.followedCharacterId);
  return { character, guild: character && guildOf(ctx, character.id) };
}

export const dashboardShell = query({
  handler(ctx) {
    // Has to come before followed, which reads ctx.user.
    if (!ctx.visitor) return null;
    const { character, guild } = followed(ctx);
    return {
      guild: guild && { id: guild.id, name: guild.name },
      activeCharacter: character && {
        characterId: character.id,
        name: character.name,
        guildId: guild?.id ?? null,
        gameSlug: character.gameSlug,
      },
    };
  },
});

export const guildActivitiesAt = query({
  args: { now: z.number(), windowMs: z.number() },
  handler(ctx, { now }) {
    const { character, guild } = followed(ctx);
    if (!character || !guild) return [];
    return ctx
      .table(activities)
      .where((row) => {
        // Goes by the end, not the start: a 90-minute activity that began an hour ago is still
        // listed, and one that ends exactly now is not.
        return row.guildId === guild.id && row.scheduledAt + row.durationMinutes * MINUTE > now;
      })
      .sort((one, other) => one.scheduledAt - other.scheduledAt)
      .map((activity) => {
        // All answers are loaded once, for both the character's own standing and the participant
        // count.
        const answers = ctx.table(signUps).where({ activityId: activity.id });
        const own = answers.find(({ characterId }) => characterId === character.id);
        return {
          id: activity.id,
          name: activity.name,
          scheduledAt: activity.scheduledAt,
          durationMinutes: activity.durationMinutes,
          myStatus: standing(activity, own),
          allowedResponseTypes: ['signed_up', 'tentative', 'declined'],
          currentParticipants: answers.filter(takesPlace).length,
          maxParticipants: activity.maxParticipants,
          description: activity.description,
          status: activity.status,
          responseDeadline: activity.responseDeadline,
          activityTypeIconUrl: null,
          activityTypeName: typeName(activity.type),
          partyAssignments: ctx
            .table(parties)
            .where({ activityId: activity.id })
            .filter(({ characterIds }) => characterIds.includes(character.id))
            .map(({ name }) => ({ name })),
        };
      });
  },
});

export const attendanceAt = query({
  args: { calendarTimezone: z.string(), now: z.number() },
  handler(ctx, { now }) {
    const { character, guild } = followed(ctx);
    if (!character || !guild) return { attendance: null };
    // Counts back 30 days from the caller's now.
    const { attended, total } = attendanceOf(ctx, character.id, now - ATTENDANCE_DAYS * DAY);
    // With nothing to attend the percentage is 0, since dividing by zero would give NaN. Otherwise
    // it is rounded to a whole number: 2 of 3 becomes 67.
    return {
      attendance: {
        attendancePercentage: total > 0 ? Math.round((attended / total) * 100) : 0,
        attendedCount: attended,
        totalActivities: total,
        attendanceTargetPercentage: guild.attendanceTargetPercentage,
      },
    };
  },
});

export const metricData = query({
  handler(ctx) {
    const { character, guild } = followed(ctx);
    if (!character || !guild) return { metricBalance: null };
    const { displayName, decimalPlaces } = guild.metric;
    return {
      metricBalance: {
        metric: { displayName, decimalPlaces },
        currentValue: pointsOf(ctx, character.id),
      },
    };
  },
});
