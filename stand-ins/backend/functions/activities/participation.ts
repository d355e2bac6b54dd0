/*
 * Answers two read-only questions about a character in a guild: which activities are past and how
 * the character stood in them, and what one activity looks like now. The details compare ctx.now
 * with the check-in window and the party reveal. Parties are read only after the reveal, and the
 * lineups are derived from the same rows, so neither gives an assignment away early.
 */
import { z } from 'zod';
import { member } from '../../access';
import { type QueryContext, query, refuse } from '../../define';
import {
  type Activity,
  activities,
  checkInWindow,
  PARTY_SIZE,
  type Party,
  parties,
  partyRevealAt,
  signUps,
  standing,
  takesPlace,
} from '../../world/activities';
import { characters } from '../../world/characters';
import { classLabel } from '../../world/classes';

const HISTORY_LIMIT = 100;

export const listHistory = query({
  args: { guildId: z.string(), characterId: z.string(), now: z.number() },
  handler(ctx, { guildId, characterId, now }) {
    member(ctx, guildId, undefined, characterId);
    const past = ctx
      .table(activities)
      .where((row) => {
        // Past is measured against the caller's `now`, not ctx.now. An activity that is still
        // 'scheduled' stays out even when its time has gone by.
        return row.guildId === guildId && row.scheduledAt < now && row.status !== 'scheduled';
      })
      .sort((one, other) => other.scheduledAt - one.scheduledAt);
    // The newest 100 are returned; with 101 found, the oldest is left out and hasMore is true.
    return {
      activities: past.slice(0, HISTORY_LIMIT).map((activity) => {
        const { id, name, scheduledAt, type } = activity;
        // Undefined when the character never answered; standing gets the activity as well and
        // works out a status from both.
        const own = ctx.table(signUps).find({ activityId: id, characterId });
        return {
          id,
          name,
          scheduledAt,
          activityType: type,
          response: { status: standing(activity, own) },
        };
      }),
      hasMore: past.length > HISTORY_LIMIT,
    };
  },
});

/**
 * The status counts the ids of the party, while the members leave out an id without a character
 * row. A full party can therefore be 'ready' and show fewer members.
 */
function shownParty(ctx: QueryContext, party: Party, characterId: string) {
  return {
    id: party.id,
    name: party.name,
    status: party.characterIds.length < PARTY_SIZE ? 'incomplete' : 'ready',
    isActiveCharacterParty: party.characterIds.includes(characterId),
    members: party.characterIds.flatMap((id) => {
      const character = ctx.table(characters).get(id);
      return character
        ? {
            characterId: id,
            characterName: character.name,
            avatarUrl: null,
            isActiveCharacter: id === characterId,
            isLeader: id === party.leaderId,
            role: character.role,
            roleLabel: character.role === 'dps' ? 'Damage' : null,
            roleColor: null,
            selectedClass: { name: classLabel(character.gameSlug, character.classId) },
            selectedBuild: null,
          }
        : [];
    }),
  };
}

/** A siege is fought at two places at once; its parties stand at the gates. */
function lineups(activity: Activity, own: Party | undefined) {
  if (activity.type !== 'siege') return [];
  // Before the reveal no party is passed in, so 'unassigned' can also mean that the parties aren't
  // shown yet.
  return [
    { lineupName: 'Gates', status: own ? 'assigned' : 'unassigned', partyName: own?.name ?? null },
    { lineupName: 'Artifacts', status: 'sitting_out', partyName: null },
  ];
}

export const activityDetails = query({
  args: { guildId: z.string(), characterId: z.string(), activityId: z.string() },
  handler(ctx, { guildId, characterId, activityId }) {
    member(ctx, guildId, undefined, characterId);
    const activity = ctx.table(activities).get(activityId);
    // An unknown activity and one of another guild are refused alike.
    if (activity?.guildId !== guildId) refuse('NOT_FOUND', 'This activity no longer exists.');
    const answers = ctx.table(signUps).where({ activityId });
    // Stays undefined without an answer, and so does `response` below.
    const own = answers.find((row) => row.characterId === characterId);
    // Check-in includes the opening moment but not the closing one, and is open only while the
    // activity is 'scheduled'.
    const { opensAt, closesAt } = checkInWindow(activity);
    const revealAt = partyRevealAt(activity);
    const revealed = ctx.now >= revealAt;
    // The reveal moment itself counts as revealed. Until then the empty list keeps both parties
    // and lineup names out of the result.
    const rows = revealed ? ctx.table(parties).where({ activityId }) : [];
    // Participants are the answers that take up a place; responses are all answers, declined ones
    // included.
    return {
      participantCount: answers.filter(takesPlace).length,
      responseCount: answers.length,
      responseUnavailableReason: null,
      isMandatory: activity.isMandatory,
      countsTowardAttendance: activity.countsTowardAttendance,
      checkIn: {
        windowStartsAt: opensAt,
        windowEndsAt: closesAt,
        isOpen: activity.status === 'scheduled' && ctx.now >= opensAt && ctx.now < closesAt,
      },
      response: own && { checkedInAt: own.checkedInAt },
      partyReveal: { revealed, revealAt },
      parties: rows.map((party) => shownParty(ctx, party, characterId)),
      lineups: lineups(
        activity,
        rows.find(({ characterIds }) => characterIds.includes(characterId)),
      ),
    };
  },
});
