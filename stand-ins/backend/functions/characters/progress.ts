/*
 * Builds a character's record page: attendance, point balances and a history of activities,
 * rewards and loot. Each query first checks ownership, then derives its figures from the event
 * lists of character-records; nothing is written. The three longer lists are paged by cut, whose
 * cursor is the id of the last row shown.
 */
import { z } from 'zod';
import { guildOf, ownCharacter } from '../../access';
import {
  activityEvents,
  attendanceOf,
  lootEvents,
  pointsOf,
  rewardEvents,
  tokenEvents,
} from '../../character-records';
import { type QueryContext, query, refuse } from '../../define';
import { GAMES } from '../../world/games';
import { DAY } from '../../world/time';

const RECENT_EVENTS = 5;
const RECENT = 30 * DAY;

interface Event {
  id: string;
  occurredAt: number;
}

const latestFirst = (one: Event, other: Event) => other.occurredAt - one.occurredAt;

const pageOfRecord = {
  characterId: z.string(),
  limit: z.number().int().positive(),
  before: z.string().optional(),
};

/** The rows after the one that the page before ended with. */
function cut<Row extends Event>(
  rows: Row[],
  { limit, before }: { limit: number; before?: string },
) {
  // With rows a to e and a limit of 2, before b starts at index 2 and gives c and d, with d as the
  // next cursor. Before d then gives e and a null cursor.
  const start = before === undefined ? 0 : rows.findIndex(({ id }) => id === before) + 1;
  // findIndex returns -1 for an unknown id, which the added 1 turns into 0. Without this refusal,
  // a cursor whose row is gone would silently start again from the first page.
  if (before !== undefined && start === 0) refuse('BAD_REQUEST', 'This page is out of date.');
  const page = rows.slice(start, start + limit);
  return { page, nextCursor: start + limit < rows.length ? page.at(-1)!.id : null };
}

/**
 * Removes the attended flag, which callers of these queries don't get to see in the events.
 */
function shown(events: ReturnType<typeof activityEvents>) {
  return events.map(({ attended: _, ...event }) => event);
}

/**
 * Without a guild there are no metrics at all. The token entry appears only if the guild has
 * tokens, and its balance is the number of token events.
 */
function metricsOf(ctx: QueryContext, characterId: string) {
  const guild = guildOf(ctx, characterId);
  if (!guild) return [];
  const { metric, tokens } = guild;
  return [
    {
      id: metric.id,
      name: metric.displayName,
      balance: pointsOf(ctx, characterId),
      decimalPlaces: metric.decimalPlaces,
      displayFormat: 'number',
    },
    ...(tokens
      ? [
          {
            id: tokens.id,
            name: tokens.displayName,
            shortLabel: tokens.shortLabel,
            balance: tokenEvents(ctx, characterId).length,
            decimalPlaces: 0,
            displayFormat: 'number',
          },
        ]
      : []),
  ];
}

function attendance(ctx: QueryContext, characterId: string, since: number) {
  const figures = attendanceOf(ctx, characterId, since);
  const { attended, total } = figures;
  // 7 of 9 gives 78. With no activities the percentage is null, which keeps "nothing to attend"
  // apart from 0 percent.
  return {
    ...figures,
    percentage: total > 0 ? Math.round((attended / total) * 100) : null,
    attendanceTargetPercentage: guildOf(ctx, characterId)?.attendanceTargetPercentage ?? 0,
  };
}

export const getOverview = query({
  args: { characterId: z.string(), now: z.number() },
  handler(ctx, { characterId, now }) {
    const character = ownCharacter(ctx, characterId);
    const rewards = rewardEvents(ctx, characterId);
    const { noShow: _, noReply: __, ...figures } = attendance(ctx, characterId, now - RECENT);
    const history = [
      ...shown(activityEvents(ctx, characterId)),
      ...rewards,
      ...lootEvents(ctx, characterId),
    ].sort(latestFirst);
    // The 30-day change sums reward amounts only, without tokens or loot, while the recent history
    // mixes activities, rewards and loot and keeps the newest five.
    return {
      identity: {
        characterName: character.name,
        guildName: guildOf(ctx, characterId)?.name ?? 'No guild',
        gameName: GAMES[character.gameSlug].name,
      },
      attendance: figures,
      metrics: metricsOf(ctx, characterId),
      primaryMetricChange30Days: rewards
        .filter(({ occurredAt }) => occurredAt > now - RECENT)
        .reduce((sum, { amount }) => sum + amount, 0),
      recentHistory: history.slice(0, RECENT_EVENTS),
    };
  },
});

export const getAttendance = query({
  args: { ...pageOfRecord, now: z.number(), range: z.enum(['30', '90', 'all']) },
  handler(ctx, { characterId, now, range, ...rest }) {
    ownCharacter(ctx, characterId);
    // For all, the start is 0, the beginning of the epoch. The same start is used for the summary
    // and the events, so both cover one period.
    const since = range === 'all' ? 0 : now - Number(range) * DAY;
    const { page, nextCursor } = cut(activityEvents(ctx, characterId, since), rest);
    return { summary: attendance(ctx, characterId, since), events: shown(page), nextCursor };
  },
});

export const getRewards = query({
  args: { ...pageOfRecord, metricId: z.string().optional() },
  handler(ctx, { characterId, metricId, ...rest }) {
    ownCharacter(ctx, characterId);
    const metrics = metricsOf(ctx, characterId);
    // The metricId narrows the changes but not the metrics returned. Events carry a metric's name,
    // not its id, so the id is first resolved to a metric and then matched by name.
    const wanted = metrics.filter(({ id }) => metricId === undefined || id === metricId);
    const changes = [...rewardEvents(ctx, characterId), ...tokenEvents(ctx, characterId)]
      .filter(({ metricName }) => wanted.some(({ name }) => name === metricName))
      .sort(latestFirst);
    const { page, nextCursor } = cut(changes, rest);
    return { metrics, changes: page, nextCursor };
  },
});

export const getHistory = query({
  args: { ...pageOfRecord, filter: z.enum(['all', 'activities', 'rewards', 'loot']) },
  handler(ctx, { characterId, filter, ...rest }) {
    ownCharacter(ctx, characterId);
    // A kind that isn't wanted is never loaded. A cursor belongs to the filter it came from: under
    // another one its row may be absent, and cut refuses it.
    const wants = (kind: typeof filter) => filter === 'all' || filter === kind;
    const events = [
      ...(wants('activities') ? shown(activityEvents(ctx, characterId)) : []),
      ...(wants('rewards') ? rewardEvents(ctx, characterId) : []),
      ...(wants('loot') ? lootEvents(ctx, characterId) : []),
    ].sort(latestFirst);
    const { page, nextCursor } = cut(events, rest);
    return { events: page, nextCursor };
  },
});
