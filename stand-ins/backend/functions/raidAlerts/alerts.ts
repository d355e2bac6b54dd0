/*
 * Shows a guild's raid alert settings, counts whom an alert could reach and handles sending one.
 * The settings, the cooldown and the last alert share one row per guild, which status reads and
 * send updates. Sent alerts are stored under their requestId, which is how a repeated call is
 * recognised.
 */
import { z } from 'zod';
import { member } from '../../access';
import { mutation, type QueryContext, query, refuse } from '../../define';
import { raidAlerts, sentRaidAlerts } from '../../world/alerts';
import { memberships } from '../../world/guilds';
import { MINUTE } from '../../world/time';

const COOLDOWN = 15 * MINUTE;

export const status = query({
  args: { guildId: z.string() },
  handler(ctx, { guildId }) {
    member(ctx, guildId);
    // The row's key is the guild's id. A guild without a row reads as alerts off.
    const alerts = ctx.table(raidAlerts).get(guildId);
    return {
      on: alerts?.on ?? false,
      nextAllowedAt: alerts?.nextAllowedAt ?? null,
      lastAlert: alerts?.lastAlert ?? null,
      version: alerts?.version ?? null,
      channelName: alerts?.channelName ?? null,
      roleNames: alerts?.roleNames ?? [],
      directMessages: alerts?.directMessages ?? false,
    };
  },
});

/** Everybody but the sender who plays in the guild and uses Brevane. */
function reachable(ctx: QueryContext, guildId: string) {
  const players = ctx
    .table(memberships)
    .where({ guildId })
    .map(({ accountId }) => accountId);
  // The set counts accounts, not characters: three memberships, two of them of the same account,
  // make 2. Memberships without an account drop out.
  return new Set(players.filter((id) => id && id !== ctx.user.id)).size;
}

export const audience = query({
  args: { guildId: z.string() },
  handler(ctx, { guildId }) {
    member(ctx, guildId, 'send_raid_alerts');
    return { count: reachable(ctx, guildId), complete: true };
  },
});

export const send = mutation({
  args: {
    guildId: z.string(),
    requestId: z.uuid(),
    version: z.string(),
    location: z.string().min(1).max(80).optional(),
    note: z.string().min(1).max(200).optional(),
  },
  handler(ctx, { guildId, requestId, version, location = null, note = null }) {
    member(ctx, guildId, 'send_raid_alerts');
    // Must precede the cooldown check, or a retry would be refused because of the cooldown its own
    // first call started.
    if (ctx.table(sentRaidAlerts).get(requestId)) return;
    const alerts = ctx.table(raidAlerts).get(guildId);
    if (!alerts?.on) refuse('PRECONDITION_FAILED', 'Raid alerts are off in this guild.');
    // The caller sends the version it saw, so settings changed in the meantime stop the alert.
    if (alerts.version !== version) refuse('CONFLICT', 'The raid alert settings have changed.');
    // A guild that has never sent an alert has no time set and passes. At exactly nextAllowedAt
    // sending works again.
    if ((alerts.nextAllowedAt ?? 0) > ctx.now) {
      refuse('TOO_MANY_REQUESTS', 'Somebody sent a raid alert just before you.');
    }
    const { id: sentBy, name: senderName } = ctx.user;
    const channel = alerts.channelName ? { status: 'sent' } : null;
    // A channel is enough by itself. Without one, direct messages must be on and at least one
    // other account must be there.
    const reached = !!channel || (alerts.directMessages && reachable(ctx, guildId) > 0);
    const outcome = reached ? 'sent' : 'nobody_reached';
    ctx.table(sentRaidAlerts).insert({ id: requestId, guildId, sentBy, location, note });
    // The cooldown starts even when the outcome is nobody_reached.
    ctx.table(raidAlerts).update(guildId, {
      nextAllowedAt: ctx.now + COOLDOWN,
      lastAlert: { sentAt: ctx.now, sentBy, senderName, outcome, version, channel },
    });
  },
});
