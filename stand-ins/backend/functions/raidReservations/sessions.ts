/*
 * Connects a raid's reserves with the world outside them: it finds the session of an activity,
 * exports the reserves for an addon and takes the loot results back in. The session is loaded
 * before membership is checked, because its guild is what the caller must belong to. Exports carry
 * the session's revision, and results come back with the revision they were based on.
 */
import { z } from 'zod';
import { member } from '../../access';
import { mutation, type QueryContext, query, refuse } from '../../define';
import { managedLootExport } from '../../managed-loot';
import { activities } from '../../world/activities';
import { characters, WOW_REALM } from '../../world/characters';
import { raidAwards, raidReservations } from '../../world/raid-reservations';

const officer = { characterId: z.string().optional() };

function reservation(ctx: QueryContext, sessionId: string) {
  const session = ctx.table(raidReservations).get(sessionId);
  return session ?? refuse('NOT_FOUND', 'This raid has no reserves.');
}

export const activitySession = query({
  args: { activityId: z.string(), ...officer },
  handler(ctx, { activityId, characterId }) {
    const activity = ctx.table(activities).get(activityId);
    if (!activity) refuse('NOT_FOUND', 'This activity no longer exists.');
    // The guild comes from the activity and not from the caller, so the activity has to be loaded
    // first.
    member(ctx, activity.guildId, undefined, characterId);
    const session = ctx.table(raidReservations).find({ activityId });
    // Having no reserves is a normal answer here, unlike in the calls that are given a session id.
    if (!session) return null;
    const { id, title, status, revision } = session;
    return { id, title, status, revision };
  },
});

export const exportSnapshot = query({
  args: { sessionId: z.string(), target: z.literal('brevane-addon'), ...officer },
  handler(ctx, { sessionId, characterId }) {
    const session = reservation(ctx, sessionId);
    member(ctx, session.guildId, 'manage_activities', characterId);
    return {
      raidId: session.raidToken,
      revision: session.revision,
      reserves: session.participants.map((participant) => {
        const { name } = ctx.table(characters).get(participant.characterId)!;
        return {
          name: `${name}-${WOW_REALM}`,
          characterName: name,
          itemIds: participant.itemIds,
        };
      }),
      hardReserves: session.hardReserves,
      ...(session.managed && { managedLoot: managedLootExport(ctx, session) }),
    };
  },
});

const award = z.strictObject({
  sourceId: z.string().min(1),
  itemId: z.number().int().positive(),
  recipientName: z.string().min(1),
  awardedAt: z.number(),
  classification: z.enum(['main_spec', 'off_spec', 'disenchant', 'other']),
  participantId: z.string().optional(),
  delivered: z.literal(false),
  reversed: z.literal(false),
});

export const acceptResults = mutation({
  args: {
    ...officer,
    sessionId: z.string(),
    revision: z.number().int().positive(),
    reason: z.string().min(1),
    awards: z.array(award).min(1),
  },
  handler(ctx, { characterId, sessionId, revision, awards }) {
    const session = reservation(ctx, sessionId);
    member(ctx, session.guildId, 'manage_loot', characterId);
    // Results from an older revision are taken, but not from one the session hasn't reached. At
    // revision 6, results for 5 or 6 pass and 7 is refused.
    if (revision > session.revision) refuse('CONFLICT', 'The reserves have changed since.');
    const results = ctx.table(raidAwards);
    // The session and source id together identify an award, so sending stored results again adds
    // nothing.
    const fresh = awards.filter(({ sourceId }) => !results.find({ sessionId, sourceId }));
    // The two flags, which the schema fixes to false, are dropped before storing, and a missing
    // participant becomes null.
    for (const { delivered: _, reversed: _reversed, participantId = null, ...result } of fresh) {
      results.insert({ ...result, participantId, sessionId, revision });
    }
    // Of five awards with three stored before, two are accepted and duplicate is false. It is true
    // only when nothing was new.
    return { accepted: fresh.length, duplicate: fresh.length === 0 };
  },
});
