import { guildOf } from './access';
import type { QueryContext } from './define';
import { activities, type SignUpStatus, signUps } from './world/activities';
import { itemPicture } from './world/item-pictures';
import { lootEntries, lootSessions, metricChanges } from './world/loot';
import { namedItem } from './world/names';

const CAME: readonly SignUpStatus[] = ['attended', 'late', 'left_early'];

/** What became of a character's past activities, the latest first. */
export function activityEvents(ctx: QueryContext, characterId: string, since = 0) {
  const guildId = guildOf(ctx, characterId)?.id;
  return ctx
    .table(activities)
    .where((row) => {
      const past = row.scheduledAt <= ctx.now && row.scheduledAt > since;
      const counts = row.countsTowardAttendance && row.status === 'completed';
      return row.guildId === guildId && past && counts;
    })
    .sort((one, other) => other.scheduledAt - one.scheduledAt)
    .map(({ id, name, scheduledAt }) => {
      const answer = ctx.table(signUps).find({ activityId: id, characterId });
      return {
        id,
        kind: 'activity' as const,
        occurredAt: scheduledAt,
        title: name,
        status: answer?.status.replace('_', ' ') ?? 'no response',
        attended: !!answer && CAME.includes(answer.status),
      };
    });
}

export function attendanceOf(ctx: QueryContext, characterId: string, since = 0) {
  const events = activityEvents(ctx, characterId, since);
  const count = (status: string) => events.filter((event) => event.status === status).length;
  return {
    attended: events.filter(({ attended }) => attended).length,
    total: events.length,
    noShow: count('no show'),
    noReply: count('no response'),
  };
}

/** How many of its guild's points a character has. */
export function pointsOf(ctx: QueryContext, characterId: string): number {
  const changes = ctx.table(metricChanges).where({ characterId });
  return changes.reduce((sum, { amount }) => sum + amount, 0);
}

export function rewardEvents(ctx: QueryContext, characterId: string) {
  const metricName = guildOf(ctx, characterId)?.metric.displayName ?? 'Points';
  return ctx
    .table(metricChanges)
    .where({ characterId })
    .sort((one, other) => other.at - one.at)
    .map(({ id, at, reason, amount }) => ({
      id,
      kind: 'reward' as const,
      occurredAt: at,
      title: reason,
      amount,
      metricName,
    }));
}

/** One for each activity that the character came to. */
export function tokenEvents(ctx: QueryContext, characterId: string) {
  const tokens = guildOf(ctx, characterId)?.tokens;
  if (!tokens) return [];
  return activityEvents(ctx, characterId)
    .filter(({ attended }) => attended)
    .map(({ id, occurredAt, title }) => ({
      id: `${id}-token`,
      kind: 'reward' as const,
      occurredAt,
      title,
      amount: 1,
      metricName: tokens.displayName,
    }));
}

export function lootEvents(ctx: QueryContext, characterId: string) {
  return ctx
    .table(lootEntries)
    .where({ characterId })
    .flatMap(({ id, sessionId, won }) => {
      const session = ctx.table(lootSessions).get(sessionId);
      if (!session?.outcome || session.outcome === 'cancelled') return [];
      const { itemName, kind: lootKind, closesAt } = session;
      return [
        {
          id,
          kind: 'loot' as const,
          occurredAt: closesAt,
          title: itemName,
          itemImage: itemPicture(namedItem(itemName)),
          lootKind,
          lootId: sessionId,
          outcome: won ? 'won' : 'lost',
        },
      ];
    })
    .sort((one, other) => other.occurredAt - one.occurredAt);
}
