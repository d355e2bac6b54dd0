/*
 * Shares the PvP sessions of an account with the guilds of its characters, lists them and takes
 * them back. sharingChoices finds the characters that have a guild, and share takes one of their
 * ids. An account has one row for each session id, bound to the guild it was first shared with.
 */
import { z } from 'zod';
import { guildOf, ownCharacter } from '../../access';
import { mutation, pageArgs, query, refuse } from '../../define';
import { characters } from '../../world/characters';
import { pvpShares } from '../../world/pvp';

const session = z.strictObject({
  id: z.string().regex(/^[0-9a-f-]{36}$/),
  character: z.strictObject({ name: z.string(), serverId: z.number().int() }),
  mapId: z.number().int(),
  startedAt: z.number(),
  endedAt: z.number(),
  lastObservedAt: z.number(),
  partial: z.boolean(),
  endReason: z.enum(['left-map', 'capture-ended', 'character-changed', 'stopped', 'app-closed']),
  sent: z.number().nonnegative(),
  incoming: z.number().nonnegative(),
  healing: z.number().nonnegative(),
  deaths: z.number().int().nonnegative(),
});

export const mine = query({
  args: { paginationOpts: pageArgs },
  handler(ctx, { paginationOpts }) {
    const shares = ctx
      .table(pvpShares)
      .where({ accountId: ctx.user.id })
      .sort((one, other) => other.sharedAt - one.sharedAt);
    return ctx.page(shares, paginationOpts, ({ id, guildId, sharedAt, session }) => ({
      _id: id,
      guildId,
      sharedAt,
      session,
    }));
  },
});

export const sharingChoices = query({
  args: { name: z.string(), serverId: z.number().int() },
  handler(ctx, { name, serverId }) {
    const own = ctx.table(characters).where({ accountId: ctx.user.id, name, serverId });
    // Characters without a guild drop out, so an empty list means there is nowhere to share.
    return own.flatMap(({ id }) => {
      const guild = guildOf(ctx, id);
      return guild ? [{ characterId: id, guildId: guild.id, guildName: guild.name }] : [];
    });
  },
});

export const share = mutation({
  args: { characterId: z.string().max(64), session },
  handler(ctx, { characterId, session }) {
    const character = ownCharacter(ctx, characterId);
    // The guild comes from the character's membership and not from the caller.
    const guild = guildOf(ctx, character.id);
    if (!guild) refuse('NOT_A_MEMBER', 'This character has no guild to share with.');
    const table = ctx.table(pvpShares);
    const old = table
      .where({ accountId: ctx.user.id })
      .find((row) => row.session.id === session.id);
    // Sharing with another guild takes a revoke first, which removes the row that conflicts.
    if (old && old.guildId !== guild.id) {
      refuse('CONFLICT', 'This session is already shared with another guild.');
    }
    // Sharing again replaces only the session data. sharedAt stays, so the entry keeps its
    // position in the list.
    const { id, guildId } = old
      ? table.update(old.id, { session })
      : table.insert({
          accountId: ctx.user.id,
          guildId: guild.id,
          characterId,
          sharedAt: ctx.now,
          session,
        });
    return { id, guildId };
  },
});

export const revoke = mutation({
  args: { sessionId: z.string().max(64) },
  handler(ctx, { sessionId }) {
    // Despite its name, sessionId is the id of the shared row, as returned by share and as `_id`
    // by the list, not the id inside the session.
    const found = ctx.table(pvpShares).get(sessionId);
    if (found?.accountId !== ctx.user.id) refuse('NOT_FOUND', 'This session is no longer shared.');
    ctx.table(pvpShares).remove(sessionId);
  },
});
