import { backendNow, HOUR_MS } from '@/shared/clock';
import { records } from '../backend/functions/characters';
import {
  type DashboardCharacter,
  dashboard,
  type GuildActivity,
} from '../backend/functions/dashboard';
import { type Answer, useAnswer } from '../backend/use-answer';
import {
  activityEndsAt,
  type DashboardActivity,
  mapDashboardActivity,
  SHOWN_ACTIVITY_LIMIT,
} from './dashboard-utils';

/** What the followed character has to see and do. */
export interface PlayerDashboard {
  character: DashboardCharacter;
  activities: DashboardActivity[];
  /** Loot rolls that wait for the character's choice; `closesAt` is 0 when unknown. */
  pendingRolls: { id: string; itemName: string; closesAt: number }[];
  pendingWishlistApprovals: number;
  leave: { pending: number; active: number };
  attendance: {
    attendancePercentage: number;
    attendedCount: number;
    totalActivities: number;
    attendanceTargetPercentage: number;
  } | null;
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
  /** Known before the rest of the dashboard, and while that fails. */
  character: DashboardCharacter | null;
  /** All that the guild has ahead, of which the dashboard shows the next ones. */
  ahead: DashboardActivity[];
}

export const SESSION_ENDED = 'Session expired. Sign in again.';

export const NOW_STEP_MS = 300_000;

export const calendarTimezone = Intl.DateTimeFormat().resolvedOptions().timeZone;

function floorTo(step: number, time: number) {
  return Math.floor(time / step) * step;
}

/** The time in steps, so that queries with a time in their arguments stay the same for a while. */
export function dashboardQueryNow(): number {
  return floorTo(NOW_STEP_MS, backendNow());
}

export function attendanceQueryNow(): number {
  return floorTo(HOUR_MS, backendNow());
}

export function guildActivitiesWindow(now: number) {
  return { now: floorTo(HOUR_MS, now), windowMs: HOUR_MS };
}

/** What the guild has ahead: all of it, and the next ones for the short lists. */
export function currentActivities(known: readonly GuildActivity[] = [], now: number) {
  const ahead = known
    .map(mapDashboardActivity)
    .filter((activity) => activityEndsAt(activity) >= now);
  return { ahead, activities: ahead.slice(0, SHOWN_ACTIVITY_LIMIT) };
}

const failed = (answer: Answer<unknown>) => !answer.known && answer.failed;
const awaited = (answer: Answer<unknown>) => !answer.known && !answer.failed;

export function usePlayerDashboard(signedIn: boolean): PlayerDashboardState {
  const now = dashboardQueryNow();
  const shell = useAnswer(dashboard.shell, signedIn ? {} : null);
  const character = shell.value?.character ?? null;
  const characterId = character?.id;
  const guildId = character?.guildId;

  const planned = useAnswer(dashboard.activities, signedIn ? guildActivitiesWindow(now) : null, {
    keepFormer: true,
  });
  const { ahead, activities } = currentActivities(planned.value, now);
  const attendance = useAnswer(
    dashboard.attendance,
    signedIn ? { calendarTimezone, now: attendanceQueryNow() } : null,
    { keepFormer: true },
  );
  const metric = useAnswer(dashboard.metric, signedIn ? {} : null);
  const rolls = useAnswer(dashboard.pendingRolls, guildId ? { guildId, page: 1, limit: 3 } : null);
  const wishlist = useAnswer(
    records.wishlist,
    characterId ? { characterId, page: 1, limit: 1, includePending: true } : null,
  );
  const leave = useAnswer(dashboard.leave, characterId ? { characterId } : null);

  const known = { character, ahead };
  const state = { dashboard: null, loading: false, noCharacter: false, error: null, ...known };
  // Before the failures: without a session the other questions are refused too.
  if (shell.value === null) return { ...state, error: SESSION_ENDED };
  if (failed(shell) || failed(planned)) {
    return { ...state, error: "Couldn't load your dashboard. Check your connection." };
  }
  if (!shell.known) return { ...state, loading: true };
  if (!character) return { ...state, noCharacter: true };
  const parts = [planned, attendance, metric, wishlist, leave];
  if (parts.some(awaited) || (guildId && awaited(rolls))) return { ...state, loading: true };

  const balance = metric.value?.metricBalance;
  return {
    ...state,
    dashboard: {
      character,
      activities,
      pendingRolls: rolls.value?.data ?? [],
      pendingWishlistApprovals: wishlist.value?.pendingApprovals.length ?? 0,
      leave: leave.value ?? { pending: 0, active: 0 },
      attendance: attendance.value?.attendance ?? null,
      metricBalance: balance ? { ...balance.metric, currentValue: balance.currentValue } : null,
    },
  };
}
