import { makeFunctionReference } from 'convex/server';
import type { InboxNotification } from '@/shared/overlay/overlay-alerts';
import type { ParticipationStatus, ResponseType } from './dashboard-utils';

/**
 * Functions of the hosted backend for the guild's pages. All of them act for the signed-in account,
 * and live answers follow a write by themselves. Times are epoch milliseconds.
 */

type NoArgs = Record<string, never>;

interface DashboardShell {
  guild?: { id: string; name: string } | null;
  activeCharacter?: {
    characterId: string;
    name: string;
    guildId?: string | null;
    gameSlug?: string | null;
  } | null;
}

export interface GuildActivity {
  id: string;
  name: string;
  scheduledAt?: number | null;
  durationMinutes: number;
  myStatus: ParticipationStatus | null;
  allowedResponseTypes: ResponseType[];
  currentParticipants: number;
  maxParticipants?: number | null;
  description?: string | null;
  status: string;
  responseDeadline?: number | null;
  activityTypeIconUrl?: string | null;
  activityTypeName?: string | null;
  partyAssignments?: { name: string }[] | null;
}

export interface Attendance {
  attendancePercentage: number;
  attendedCount: number;
  totalActivities: number;
  attendanceTargetPercentage: number;
}

/** Null when the session is no longer valid. */
export const dashboardShell = makeFunctionReference<'query', NoArgs, DashboardShell | null>(
  'playerDashboard:dashboardShell',
);

export const guildActivitiesAt = makeFunctionReference<
  'query',
  { now: number; windowMs: number },
  GuildActivity[]
>('playerDashboard:guildActivitiesAt');

export const attendanceAt = makeFunctionReference<
  'query',
  { calendarTimezone: string; now: number },
  { attendance?: Attendance | null }
>('playerDashboard:attendanceAt');

export const metricData = makeFunctionReference<
  'query',
  NoArgs,
  {
    metricBalance?: {
      metric: { displayName: string; decimalPlaces?: number | null };
      currentValue: number;
    } | null;
  }
>('playerDashboard:metricData');

export const getPendingRolls = makeFunctionReference<
  'query',
  { guildId: string; page: number; limit: number },
  { data: { id: string; itemName: string; closesAt?: number | null }[] }
>('lootRolls:getPendingRolls');

export const getMyWishlist = makeFunctionReference<
  'query',
  { characterId: string; page: number; limit: number; includePending: boolean },
  { pendingApprovals?: unknown[] }
>('wishlists:getMyWishlist');

export const getMyLeaveStats = makeFunctionReference<
  'query',
  { characterId: string },
  { pending?: number; active?: number }
>('guildLeaveOfAbsence:getMyLoAStats');

export const updateActivityResponse = makeFunctionReference<
  'mutation',
  {
    guildId: string;
    activityId: string;
    targetCharacterId: string;
    /** JSON text of a record with the `responseType`. */
    input: string;
    /** New for every answer. */
    requestId: string;
  }
>('activities/lifecycle:updateActivityResponse');

export const inboxList = makeFunctionReference<
  'query',
  { paginationOpts: { numItems: number; cursor: string | null } },
  { page: InboxNotification[]; isDone: boolean; continueCursor: string }
>('notifications/inbox:list');

export const inboxUnread = makeFunctionReference<'query', NoArgs, { count: number }>(
  'notifications/inbox:unread',
);

export const markOneRead = makeFunctionReference<'mutation', { notificationId: string }>(
  'notifications/inbox:markOneRead',
);

export const markAllRead = makeFunctionReference<'mutation', NoArgs>(
  'notifications/inbox:markAllRead',
);
