/*
 * Lets players plan time off, look at it and return early. Creating checks the request against the
 * guild's own leave rules and against leave already planned there, and those rules decide whether
 * it starts as pending or approved. What a leave counts as at a given moment isn't read from the
 * stored state alone but worked out by leaveStatus from the row and the current time. Reads about
 * a character and an early return require that the character belongs to the caller.
 */
import { z } from 'zod';
import { member, ownCharacter } from '../access';
import { mutation, query, refuse } from '../define';
import { guilds } from '../world/guilds';
import { leaveStatus, leaves } from '../world/leaves';
import { MINUTE } from '../world/time';

export const getMyLoAStats = query({
  args: { characterId: z.string() },
  handler(ctx, { characterId }) {
    ownCharacter(ctx, characterId);
    // Leave that hasn't started is sorted out by date, so it isn't counted as active whatever
    // leaveStatus says about it. Pending requests are counted separately, with any start.
    const running = ctx
      .table(leaves)
      .where((row) => row.characterId === characterId && row.startDate <= ctx.now);
    const asked = ctx.table(leaves).where({ characterId, state: 'pending' });
    return {
      pending: asked.length,
      active: running.filter((row) => leaveStatus(row, ctx.now) === 'active').length,
    };
  },
});

export const getMyLoAs = query({
  args: {
    characterId: z.string(),
    perPage: z.number().int().positive(),
    sortBy: z.literal('startDate'),
    sortOrder: z.enum(['asc', 'desc']),
  },
  handler(ctx, { characterId, perPage, sortOrder }) {
    ownCharacter(ctx, characterId);
    const turn = sortOrder === 'asc' ? 1 : -1;
    // Sorting comes before the cut, so perPage picks from one end: desc with 5 gives the five
    // latest starts, asc the five earliest.
    const rows = ctx
      .table(leaves)
      .where({ characterId })
      .sort((one, other) => turn * (one.startDate - other.startDate));
    return {
      loas: rows.slice(0, perPage).map((row) => ({
        id: row.id,
        guildId: row.guildId,
        status: leaveStatus(row, ctx.now),
        startDate: row.startDate,
        endDate: row.endDate,
        earlyReturnDate: row.earlyReturnDate,
        reason: row.reason ?? undefined,
        cancellationReason: row.cancellationReason,
      })),
    };
  },
});

export const getSettings = query({
  args: { guildId: z.string() },
  handler(ctx, { guildId }) {
    member(ctx, guildId);
    return ctx.table(guilds).get(guildId)!.leaveRules;
  },
});

export const create = mutation({
  args: {
    guildId: z.string(),
    targetCharacterId: z.string(),
    startDate: z.number(),
    endDate: z.number(),
    reason: z.string().max(1000).optional(),
  },
  handler(ctx, { guildId, targetCharacterId: characterId, startDate, endDate, reason }) {
    member(ctx, guildId, undefined, characterId);
    const { requireApproval, allowPastLoas, allowedReasons } = ctx
      .table(guilds)
      .get(guildId)!.leaveRules;
    if (endDate <= startDate) refuse('BAD_REQUEST', 'Your time off must end after it starts.');
    // A minute of tolerance lets somebody start right now although the request takes time to
    // arrive: a start at 12:00:00 is accepted until 12:01:00.
    if (!allowPastLoas && startDate < ctx.now - MINUTE) {
      refuse('BAD_REQUEST', "Your time off can't start in the past.");
    }
    // An empty list lifts the restriction altogether. Otherwise the reason has to match an entry
    // exactly, upper and lower case included.
    if (allowedReasons.length > 0 && !allowedReasons.includes(reason ?? '')) {
      refuse('BAD_REQUEST', "Choose one of the guild's reasons.");
    }
    // Only leave that is pending or active stands in the way of a new one; with any other status
    // the days are free again.
    const planned = ctx
      .table(leaves)
      .where({ guildId, characterId })
      .filter((row) => ['pending', 'active'].includes(leaveStatus(row, ctx.now)));
    // Touching ends don't overlap: after leave from the 10th to the 15th, a new one may start on
    // the 15th, but not on the 14th.
    if (planned.some((row) => row.startDate < endDate && row.endDate > startDate)) {
      refuse('CONFLICT', 'You already have time off in these days.');
    }
    ctx.table(leaves).insert({
      guildId,
      characterId,
      startDate,
      endDate,
      earlyReturnDate: null,
      reason: reason ?? null,
      state: requireApproval ? 'pending' : 'approved',
      cancellationReason: null,
    });
  },
});

export const endEarly = mutation({
  args: { guildId: z.string(), loaId: z.string() },
  handler(ctx, { guildId, loaId }) {
    const leave = ctx.table(leaves).get(loaId);
    // The guild is compared before the owner, and a leave of another guild looks the same as a
    // missing one.
    if (leave?.guildId !== guildId) refuse('NOT_FOUND', 'This time off no longer exists.');
    ownCharacter(ctx, leave.characterId);
    // Needs both tests, as in the count of active leave: the status must be active and the start
    // must have passed.
    if (leaveStatus(leave, ctx.now) !== 'active' || leave.startDate > ctx.now) {
      refuse('PRECONDITION_FAILED', "This time off isn't running.");
    }
    // The planned endDate stays as it was; the return is kept beside it.
    ctx.table(leaves).update(loaId, { earlyReturnDate: ctx.now });
  },
});
