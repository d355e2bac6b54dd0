/*
 * Keeps a guild's board of groups looking for players: opening, joining, leaving, closing and
 * announcing them. The first four check membership and then do their work inside once, which
 * stores the answer under the account and request id, so a client may safely send a request again.
 * A group holds its seats as a list in its own row, and the changes to it go through openGroup,
 * which ties the group to the guild that was checked. Announcing needs no request id, because a
 * flag on the group tells whether it has happened.
 */
import { z } from 'zod';
import { member, permissionsOf } from '../../access';
import { type MutationContext, mutation, refuse } from '../../define';
import { characters } from '../../world/characters';
import { type Membership, memberships } from '../../world/guilds';
import {
  LFG_ACTIVITIES,
  LFG_CHANNELS,
  LFG_ROLES,
  type LfgRequest,
  lfgGroups,
  lfgRequests,
} from '../../world/lfg';
import { MINUTE } from '../../world/time';

/** Carries an account's request out once; a repetition gets the first answer. */
function once(
  ctx: MutationContext,
  requestId: string,
  work: () => LfgRequest['answer'] | undefined,
) {
  // The account is part of the key, so two accounts can use the same request id without getting
  // each other's answers.
  const id = `${ctx.user.id} ${requestId}`;
  const known = ctx.table(lfgRequests).get(id);
  if (known) return known.answer;
  // Work without a result is stored as an empty object. If the work refuses, the insert below
  // isn't reached, so the same request id can be tried again later.
  const answer = work() ?? {};
  ctx.table(lfgRequests).insert({ id, answer });
  return answer;
}

/**
 * A missing group and a group of another guild get the same refusal. Callers have checked
 * membership only for guildId, so they must not work on a group that skipped this comparison.
 */
function openGroup(ctx: MutationContext, guildId: string, groupId: string) {
  const group = ctx.table(lfgGroups).get(groupId);
  if (group?.guildId !== guildId) refuse('NOT_FOUND', 'This group was closed.');
  return group;
}

/**
 * Gives the ids of the account's characters in this guild, so a player can leave or close a group
 * while using a different character than the one seated there.
 */
function ownIds(ctx: MutationContext, { guildId, accountId }: Membership) {
  const own = ctx.table(memberships).where({ guildId, accountId });
  return own.map(({ characterId }) => characterId);
}

const guildAndGroup = { guildId: z.string(), groupId: z.string() };
/**
 * The character is optional here; joinGroup spreads this first and then overrides the field with a
 * required one, as it has to know who takes the seat.
 */
const call = { ...guildAndGroup, characterId: z.string().optional(), requestId: z.string().min(1) };

export const createGroup = mutation({
  args: {
    guildId: z.string(),
    characterId: z.string(),
    requestId: z.string().min(1),
    activityId: z.string(),
    maxSize: z.number().int().min(2).max(40).optional(),
    title: z.string().max(100).optional(),
    note: z.string().max(500).optional(),
    roleComposition: z.record(z.string(), z.number().int().min(0)).optional(),
    startTime: z.number().optional(),
  },
  handler(ctx, { guildId, characterId, requestId, activityId, ...fields }) {
    member(ctx, guildId, undefined, characterId);
    return once(ctx, requestId, () => {
      const activity = LFG_ACTIVITIES.find(({ id }) => id === activityId);
      if (!activity) refuse('BAD_REQUEST', 'Pick an activity.');
      const { maxSize = activity.size, startTime = ctx.now, roleComposition = {} } = fields;
      // Five minutes of grace: at 20:00 a start at 19:55 still passes, one at 19:54 doesn't. A
      // missing start time means now.
      if (startTime < ctx.now - 5 * MINUTE) {
        refuse('BAD_REQUEST', "A group can't start in the past.");
      }
      const groups = ctx.table(lfgGroups).where({ guildId });
      // The limit is per character, not per account, and covers this guild's groups.
      if (groups.some((group) => group.hostCharacterId === characterId)) {
        refuse('CONFLICT', 'You already host an open group.');
      }
      // The host takes the first seat with the role stored for the character, so a group with a
      // maxSize of 2 has one seat left.
      const { role: roleType } = ctx.table(characters).get(characterId)!;
      const discordLinked = LFG_CHANNELS[guildId] !== undefined;
      ctx.table(lfgGroups).insert({
        guildId,
        hostCharacterId: characterId,
        title: fields.title ?? '',
        activityId,
        note: fields.note ?? null,
        status: 'forming',
        maxSize,
        startTime,
        createdAt: ctx.now,
        members: [{ characterId, roleType }],
        roleComposition,
        discordLinked,
      });
      return { needsDiscordChannel: !discordLinked };
    });
  },
});

export const joinGroup = mutation({
  args: { ...call, characterId: z.string(), roleType: z.string() },
  handler(ctx, { guildId, groupId, characterId, roleType, requestId }) {
    member(ctx, guildId, undefined, characterId);
    return once(ctx, requestId, () => {
      const group = openGroup(ctx, guildId, groupId);
      const all = ctx.table(lfgGroups).where({ guildId });
      // Looks through the guild's groups including this one, so a second join under a new request
      // id is a conflict, while a repetition under the old id never gets here.
      if (all.some(({ members }) => members.some((seat) => seat.characterId === characterId))) {
        refuse('CONFLICT', 'You are in a group already.');
      }
      if (group.status === 'started') refuse('CONFLICT', "This group isn't taking players.");
      if (group.members.length >= group.maxSize) refuse('CONFLICT', 'Every seat is taken.');
      if (roleType !== 'flex' && !LFG_ROLES.some(({ key }) => key === roleType)) {
        refuse('BAD_REQUEST', 'Pick a role.');
      }
      ctx
        .table(lfgGroups)
        .update(groupId, { members: [...group.members, { characterId, roleType }] });
      return undefined;
    });
  },
});

export const leaveGroup = mutation({
  args: call,
  handler(ctx, { guildId, groupId, characterId, requestId }) {
    // Runs outside once, so membership is checked even when a stored answer is about to be
    // returned.
    const own = ownIds(ctx, member(ctx, guildId, undefined, characterId));
    return once(ctx, requestId, () => {
      const group = openGroup(ctx, guildId, groupId);
      // A group has to keep its host, so the host can't leave with any character of the account,
      // only close the group.
      if (own.includes(group.hostCharacterId)) {
        refuse('CONFLICT', 'You host this group. Close it instead.');
      }
      // Frees the seats of all the account's characters at once. An unchanged length means that
      // none of them was seated.
      const members = group.members.filter((seat) => !own.includes(seat.characterId));
      if (members.length === group.members.length) {
        refuse('CONFLICT', 'You left this group already.');
      }
      ctx.table(lfgGroups).update(groupId, { members });
      return undefined;
    });
  },
});

export const closeGroup = mutation({
  args: call,
  handler(ctx, { guildId, groupId, characterId, requestId }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    return once(ctx, requestId, () => {
      // Closing removes the row, so a repetition would end in NOT_FOUND here if once didn't return
      // the first answer before this runs.
      const { hostCharacterId } = openGroup(ctx, guildId, groupId);
      // Whoever may manage activities can close a group of any host in the guild; others need to
      // own the hosting character.
      const officer = permissionsOf(ctx, viewer).includes('manage_activities');
      if (!officer && !ownIds(ctx, viewer).includes(hostCharacterId)) {
        refuse('FORBIDDEN', 'Only its host can close this group.');
      }
      ctx.table(lfgGroups).remove(groupId);
      return undefined;
    });
  },
});

export const postOpenGroupToDiscord = mutation({
  args: guildAndGroup,
  handler(ctx, { guildId, groupId }) {
    member(ctx, guildId);
    const group = openGroup(ctx, guildId, groupId);
    if (!LFG_CHANNELS[guildId]) return { status: 'needsDiscordChannel' };
    // The flag is set by the first successful call, or at creation if the guild had a channel
    // then, so a further call reports alreadyPosted and changes nothing.
    if (group.discordLinked) return { status: 'alreadyPosted' };
    ctx.table(lfgGroups).update(groupId, { discordLinked: true });
    return { status: 'queued' };
  },
});
