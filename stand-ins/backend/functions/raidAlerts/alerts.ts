import { z } from 'zod';
import { member } from '../../access';
import { query } from '../../define';
import { raidAlerts } from '../../world/alerts';

export const status = query({
  args: { guildId: z.string() },
  handler(ctx, { guildId }) {
    member(ctx, guildId);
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
