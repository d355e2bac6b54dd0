/*
 * Keeps a guild's clan results and the recaps announcing them to a channel. Reading needs the
 * right to view activities, and changing anything needs the right to manage them. Publishing
 * stores the results that are new and can queue one recap for them as pending. A failed or
 * uncertain recap can be queued again, and an uncertain one can also be settled by hand as sent or
 * failed.
 */
import { z } from 'zod';
import { member, permissionsOf } from '../../access';
import { mutation, type QueryContext, query, refuse } from '../../define';
import { clanRecaps, clanResults, robRunClans } from '../../world/rob-run';

const guild = { guildId: z.string() };
const recapOfGuild = { ...guild, recapId: z.string() };
const region = z.enum(['eu', 'east-us']);

const addressOf = (place: string) => `https://discord.example/channels/lowstreet/${place}`;

/**
 * Every query and mutation here passes through this check. Publishing rights are returned and not
 * demanded, so readers can learn whether they have them; publishedClan turns their absence into a
 * refusal.
 */
function clanOf(ctx: QueryContext, guildId: string) {
  const viewer = member(ctx, guildId, 'view_activities');
  const clan = ctx.table(robRunClans).get(guildId);
  if (!clan) refuse('NOT_FOUND', "This guild doesn't play VUD ODO.");
  return { clan, canPublish: permissionsOf(ctx, viewer).includes('manage_activities') };
}

/** The clan, for those who look after its results. */
function publishedClan(ctx: QueryContext, guildId: string) {
  const { clan, canPublish } = clanOf(ctx, guildId);
  if (!canPublish) refuse('FORBIDDEN', 'Publishing results needs permission to manage activities.');
  return clan;
}

function recapOf(ctx: QueryContext, guildId: string, recapId: string) {
  const recap = ctx.table(clanRecaps).get(recapId);
  // A recap of another guild is refused like a missing one, so its existence isn't given away.
  if (recap?.guildId !== guildId) refuse('NOT_FOUND', 'There is no such recap.');
  return recap;
}

export const access = query({
  args: guild,
  handler(ctx, { guildId }) {
    const { clan, canPublish } = clanOf(ctx, guildId);
    return { canPublish, hasDiscordChannel: clan.channel !== null };
  },
});

export const defaults = query({
  args: guild,
  handler: (ctx, { guildId }) => ({ region: clanOf(ctx, guildId).clan.region || null }),
});

export const list = query({
  args: guild,
  handler(ctx, { guildId }) {
    clanOf(ctx, guildId);
    return ctx
      .table(clanResults)
      .where({ guildId })
      .sort((one, other) => other.occurredAt - one.occurredAt)
      .map(({ guildId: _, ...result }) => result);
  },
});

export const recaps = query({
  args: guild,
  handler(ctx, { guildId }) {
    const { clan, canPublish } = clanOf(ctx, guildId);
    // The flags combine the recap's own state with the clan's present channel. A failed recap
    // can't be retried while no channel is set, and destinationChanged is true once the stored
    // channel differs from the current one.
    return ctx
      .table(clanRecaps)
      .where({ guildId })
      .sort((one, other) => other.createdAt - one.createdAt)
      .map(({ guildId: _, channel, thread, ...recap }) => ({
        ...recap,
        canPublish,
        canRetry: canPublish && recap.status === 'failed' && clan.channel !== null,
        canResolve: canPublish && recap.status === 'uncertain',
        destinationChanged: channel !== clan.channel,
        checkOriginalThread: thread !== null,
        previousThreadUrl: thread ? addressOf(thread) : '',
        previousChannelUrl: addressOf(channel),
      }));
  },
});

export const publishResults = mutation({
  args: {
    ...guild,
    region: region.optional(),
    sendRecap: z.boolean(),
    rows: z
      .array(
        z.strictObject({
          kind: z.enum(['conflict_won', 'conflict_lost', 'claim_lost', 'property_claim']),
          property: z.string().min(1).max(70),
          occurredAt: z.number().int(),
          gameUtcOffsetMinutes: z.number().int(),
        }),
      )
      .min(1)
      .max(10),
  },
  handler(ctx, { guildId, sendRecap, rows, ...chosen }) {
    const { channel, state, wipe, ...clan } = publishedClan(ctx, guildId);
    // The clan's own region wins, and the caller's choice counts only when the clan has none.
    // State and wipe come from the clan alone.
    const scope = { region: clan.region || chosen.region || '', state, wipe } as const;
    if (!scope.region) refuse('BAD_REQUEST', 'Choose the game region.');
    // One result in the future refuses the whole batch, and this happens before anything is
    // stored.
    const late = rows.find(({ occurredAt }) => occurredAt > ctx.now);
    if (late) refuse('BAD_REQUEST', `The result of ${late.property} lies in the future.`);

    const table = ctx.table(clanResults);
    // The time zone offset is dropped first, so it is neither stored nor compared when looking for
    // duplicates.
    const added = rows
      .map(({ gameUtcOffsetMinutes: _, ...result }) => result)
      .filter((result) => {
        // A result is a duplicate when guild, kind, property and time all match. Region, state and
        // wipe are left out of the comparison.
        if (table.find({ guildId, ...result })) return false;
        table.insert({ guildId, ...scope, ...result });
        return true;
      });
    // Needs the caller's wish, a channel and at least one new result, so publishing only known
    // results queues nothing. The recap keeps its own copy of the channel, against which later
    // changes are noticed.
    const recap =
      sendRecap && channel && added.length > 0
        ? ctx.table(clanRecaps).insert({
            guildId,
            ...scope,
            status: 'pending',
            createdAt: ctx.now,
            entries: added,
            entryCount: added.length,
            channel,
            thread: null,
          })
        : null;
    // With five rows of which two were stored before, published is 3 and duplicates is 2.
    return {
      published: added.length,
      duplicates: rows.length - added.length,
      queued: recap !== null,
      recapId: recap?.id ?? null,
    };
  },
});

export const retryRecap = mutation({
  args: { ...recapOfGuild, confirmNewChannel: z.literal(true).optional() },
  handler(ctx, { guildId, recapId, confirmNewChannel }) {
    const { channel } = publishedClan(ctx, guildId);
    const recap = recapOf(ctx, guildId, recapId);
    // A recap that is waiting or sent is left alone without an error, so asking twice doesn't
    // queue it twice.
    if (recap.status === 'pending' || recap.status === 'sent') return { queued: false };
    if (!channel) refuse('PRECONDITION_FAILED', 'Set a VUD ODO conflicts channel first.');
    // Posting to a channel other than the recorded one needs the caller's explicit confirmation.
    if (recap.channel !== channel && !confirmNewChannel) {
      refuse('CONFLICT', 'The destination changed. Look at the recap again.');
    }
    // The present channel replaces the old one, and the thread is cleared because it belonged to
    // the earlier attempt.
    ctx.table(clanRecaps).update(recapId, { status: 'pending', channel, thread: null });
    return { queued: true };
  },
});

export const resolveRecap = mutation({
  args: { ...recapOfGuild, resolution: z.enum(['posted', 'missing']) },
  handler(ctx, { guildId, recapId, resolution }) {
    publishedClan(ctx, guildId);
    const { status } = recapOf(ctx, guildId, recapId);
    if (status !== 'uncertain') refuse('CONFLICT', 'This recap was settled already.');
    // A missing recap becomes failed and not pending: it isn't sent again by itself, but
    // retryRecap will take it.
    const settled = resolution === 'posted' ? 'sent' : 'failed';
    ctx.table(clanRecaps).update(recapId, { status: settled });
  },
});
