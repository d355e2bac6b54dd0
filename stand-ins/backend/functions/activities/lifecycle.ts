/*
 * Records a character's answer to an activity and keeps the party seats in step with it. The
 * mutation checks membership, the activity and its deadline, derives a status from the places
 * already taken, stores the sign-up and then calls seat. Only the status 'signed_up' holds a seat;
 * every other outcome frees it.
 */
import { z } from 'zod';
import { member } from '../../access';
import { type MutationContext, mutation, refuse } from '../../define';
import { activities, PARTY_SIZE, parties, signUps, takesPlace } from '../../world/activities';

/**
 * 'waitlisted' can't be asked for; it is what 'signed_up' turns into when the activity is full.
 */
const answer = z.strictObject({ responseType: z.enum(['signed_up', 'tentative', 'declined']) });

/** Who comes gets the first free place of the parties; who doesn't gives it up. */
function seat(ctx: MutationContext, activityId: string, characterId: string, comes: boolean) {
  const table = ctx.table(parties);
  const rows = table.where({ activityId });
  const held = rows.find(({ characterIds }) => characterIds.includes(characterId));
  // Nothing changes if the character is already seated as wanted, or if the activity has no
  // parties yet: the first party isn't made here.
  if (comes === Boolean(held) || rows.length === 0) return;
  if (held) {
    const characterIds = held.characterIds.filter((id) => id !== characterId);
    // A party that loses its last member is removed, so the first remaining id below exists and
    // can lead.
    if (characterIds.length === 0) table.remove(held.id);
    else table.update(held.id, { characterIds, leaderId: characterIds[0]! });
    return;
  }
  const free = rows.find(({ characterIds }) => characterIds.length < PARTY_SIZE);
  if (free) table.update(free.id, { characterIds: [...free.characterIds, characterId] });
  else {
    const name = `Party ${rows.length + 1}`;
    table.insert({ activityId, name, leaderId: characterId, characterIds: [characterId] });
  }
}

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
    // Without a deadline of its own an activity takes answers until it starts; the exact moment is
    // already too late.
    if ((activity.responseDeadline ?? activity.scheduledAt) <= ctx.now) {
      refuse('PRECONDITION_FAILED', 'Answers to this activity are closed.');
    }

    const answers = ctx.table(signUps).where({ activityId });
    const own = answers.find((row) => row.characterId === characterId);
    // The character's own earlier answer is left out. With 8 of 8 places taken, one of them
    // theirs, this gives 7, and signing up again doesn't put them on the waiting list.
    const taken = answers.filter((row) => row !== own && takesPlace(row)).length;
    const full = activity.maxParticipants !== null && taken >= activity.maxParticipants;
    const status = input.responseType === 'signed_up' && full ? 'waitlisted' : input.responseType;
    const change = { status, respondedAt: ctx.now } as const;
    if (own) ctx.table(signUps).update(own.id, change);
    else ctx.table(signUps).insert({ activityId, characterId, checkedInAt: null, ...change });
    seat(ctx, activityId, characterId, status === 'signed_up');
  },
});
