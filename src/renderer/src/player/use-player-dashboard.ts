import { type ConvexReactClient, useConvex } from 'convex/react';
import { useLiveQuery } from '../backend/use-live-query';
import {
  type Attendance,
  attendanceAt,
  dashboardShell,
  getMyLeaveStats,
  getMyWishlist,
  getPendingRolls,
  guildActivitiesAt,
  metricData,
  updateActivityResponse,
} from './backend-functions';
import {
  activityEndsAt,
  type DashboardActivity,
  HOUR_MS,
  mapDashboardActivity,
  type ResponseType,
  SHOWN_ACTIVITY_LIMIT,
} from './dashboard-utils';

/** What the followed character has to see and do. */
export interface PlayerDashboard {
  character: {
    id: string;
    name: string;
    /** Empty without a guild. */
    guildName: string;
    guildId: string | null;
    gameSlug: string | null;
  };
  activities: DashboardActivity[];
  /** Loot rolls that wait for the character's choice; `closesAt` is 0 when unknown. */
  pendingRolls: { id: string; itemName: string; closesAt: number }[];
  pendingWishlistApprovals: number;
  leave: { pending: number; active: number };
  attendance: Attendance | null;
  metricBalance: {
    displayName: string;
    currentValue: number;
    decimalPlaces: number | null;
  } | null;
}

/** Either the dashboard is there, or one of `loading`, `noCharacter` and `error` says why not. */
export interface PlayerDashboardState {
  dashboard: PlayerDashboard | null;
  loading: boolean;
  noCharacter: boolean;
  error: string | null;
  respondToActivity: (activityId: string, response: ResponseType) => Promise<void>;
}

export const SESSION_ENDED = 'Session expired. Sign in again.';

export const NOW_STEP_MS = 300_000;

export const calendarTimezone = Intl.DateTimeFormat().resolvedOptions().timeZone;

function floorTo(step: number, time: number) {
  return Math.floor(time / step) * step;
}

/** The time in steps, so that queries with a time in their arguments stay the same for a while. */
export function dashboardQueryNow(): number {
  return floorTo(NOW_STEP_MS, Date.now());
}

export function attendanceQueryNow(): number {
  return floorTo(HOUR_MS, Date.now());
}

export function guildActivitiesWindow(now: number) {
  return { now: floorTo(HOUR_MS, now), windowMs: HOUR_MS };
}

/** The first activities that are not over. */
export function currentActivities(
  activities: readonly DashboardActivity[],
  now: number,
): DashboardActivity[] {
  return activities
    .filter((activity) => activityEndsAt(activity) >= now)
    .slice(0, SHOWN_ACTIVITY_LIMIT);
}

interface Responder {
  guildId: string | null;
  characterId: string | null;
}

export async function sendActivityResponse(
  backend: ConvexReactClient,
  responder: Responder | null,
  activityId: string,
  responseType: ResponseType,
) {
  if (!responder?.guildId || !responder.characterId) {
    throw new Error("Your character isn't ready yet. Try again.");
  }
  await backend.mutation(updateActivityResponse, {
    guildId: responder.guildId,
    activityId,
    targetCharacterId: responder.characterId,
    input: JSON.stringify({ responseType }),
    requestId: `${activityId}-${responseType}-${Math.random().toString(36).slice(2)}`,
  });
}

export function usePlayerDashboard(signedIn: boolean): PlayerDashboardState {
  const backend = useConvex();
  const now = dashboardQueryNow();

  const shell = useLiveQuery(dashboardShell, signedIn ? {} : null);
  const character = shell.data?.activeCharacter ?? null;
  const characterId = character?.characterId ?? null;
  const guildId = shell.data?.guild?.id ?? character?.guildId ?? null;
  const ofCharacter = signedIn && characterId ? { characterId } : null;

  const activities = useLiveQuery(guildActivitiesAt, signedIn ? guildActivitiesWindow(now) : null, {
    keepPrevious: true,
  });
  const attendance = useLiveQuery(
    attendanceAt,
    signedIn ? { calendarTimezone, now: attendanceQueryNow() } : null,
    { keepPrevious: true },
  );
  const metric = useLiveQuery(metricData, signedIn ? {} : null);
  const rolls = useLiveQuery(
    getPendingRolls,
    signedIn && guildId ? { guildId, page: 1, limit: 3 } : null,
  );
  const wishlist = useLiveQuery(
    getMyWishlist,
    ofCharacter && { ...ofCharacter, page: 1, limit: 1, includePending: true },
  );
  const leave = useLiveQuery(getMyLeaveStats, ofCharacter);

  const respondToActivity = (activityId: string, response: ResponseType) =>
    sendActivityResponse(backend, signedIn ? { guildId, characterId } : null, activityId, response);

  const state: PlayerDashboardState = {
    dashboard: null,
    loading: false,
    noCharacter: false,
    error: null,
    respondToActivity,
  };
  // Before the failures: without a session the other questions are refused too.
  if (shell.data === null) return { ...state, error: SESSION_ENDED };
  if (shell.isError || activities.isError) {
    return { ...state, error: "Couldn't load your dashboard. Check your connection." };
  }
  const first = [activities, attendance, metric, rolls, wishlist, leave];
  if (shell.data === undefined || (character && first.some(({ isLoading }) => isLoading))) {
    return { ...state, loading: true };
  }
  if (!character) return { ...state, noCharacter: true };

  const balance = metric.data?.metricBalance;
  return {
    ...state,
    dashboard: {
      character: {
        id: character.characterId,
        name: character.name,
        guildName: shell.data.guild?.name ?? '',
        guildId,
        gameSlug: character.gameSlug ?? null,
      },
      activities: currentActivities((activities.data ?? []).map(mapDashboardActivity), now),
      pendingRolls: (rolls.data?.data ?? []).map(({ id, itemName, closesAt }) => ({
        id,
        itemName,
        closesAt: closesAt ?? 0,
      })),
      pendingWishlistApprovals: wishlist.data?.pendingApprovals?.length ?? 0,
      leave: { pending: leave.data?.pending ?? 0, active: leave.data?.active ?? 0 },
      attendance: attendance.data?.attendance ?? null,
      metricBalance: balance
        ? {
            displayName: balance.metric.displayName,
            currentValue: balance.currentValue,
            decimalPlaces: balance.metric.decimalPlaces ?? null,
          }
        : null,
    },
  };
}
