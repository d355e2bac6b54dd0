import { z } from 'zod';
import { member } from '../../access';
import { mutation, refuse } from '../../define';
import { activities, signUps, takesPlace } from '../../world/activities';

const answer = z.strictObject({ responseType: z.enum(['signed_up', 'tentative', 'declined']) });

export const updateActivityResponse = mutation({
  args: {
    guildId: z.string(),
    activityId: z.string(),
    targetCharacterId: z.string(),
    characterId: z.string().optional(),
    input: z.string().transform((text) => answer.parse(JSON.parse(text))),
    requestId: z.string(),
  },
  handler(ctx, { guildId, activityId, targetCharacterId: characterId, input }) {
    member(ctx, guildId, undefined, characterId);
    const activity = ctx.table(activities).get(activityId);
    if (activity?.guildId !== guildId) refuse('NOT_FOUND', 'This activity no longer exists.');
    if (activity.status !== 'scheduled') refuse('PRECONDITION_FAILED', 'This activity is closed.');
    if ((activity.responseDeadline ?? activity.scheduledAt) <= ctx.now) {
      refuse('PRECONDITION_FAILED', 'Answers to this activity are closed.');
    }

    const answers = ctx.table(signUps).where({ activityId });
    const own = answers.find((row) => row.characterId === characterId);
    const taken = answers.filter((row) => row !== own && takesPlace(row)).length;
    const full = activity.maxParticipants !== null && taken >= activity.maxParticipants;
    const status = input.responseType === 'signed_up' && full ? 'waitlisted' : input.responseType;
    const change = { status, respondedAt: ctx.now } as const;
    if (own) ctx.table(signUps).update(own.id, change);
    else ctx.table(signUps).insert({ activityId, characterId, checkedInAt: null, ...change });
  },
});
