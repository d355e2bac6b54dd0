import { useMemo } from 'react';
import { type DashboardCharacter, dashboard } from '../backend/functions/dashboard';
import { useAnswer } from '../backend/use-answer';
import { useOverlayClockStep } from '../hud/overlay-clock';
import type { DashboardActivity } from '../player/dashboard-utils';
import {
  currentActivities,
  dashboardQueryNow,
  guildActivitiesWindow,
} from '../player/use-player-dashboard';

/** The little of the player's dashboard that is followed for as long as the overlay shows. */
export interface OverlayDashboard {
  character: DashboardCharacter | null;
  /** The next ones. */
  activities: DashboardActivity[];
  /** All that the guild has ahead. */
  ahead: DashboardActivity[];
}

/** Beside a game nothing is drawn in vain: the lists stay the same until something changes. */
export function useOverlayDashboard(): OverlayDashboard {
  const now = useOverlayClockStep(dashboardQueryNow);
  const character = useAnswer(dashboard.shell, {}).value?.character ?? null;
  const { value } = useAnswer(dashboard.activities, guildActivitiesWindow(now), {
    keepFormer: true,
  });
  const activities = useMemo(() => currentActivities(value, now), [value, now]);
  return { character, ...activities };
}

export function useFollowedCharacterId(): string | null {
  return useAnswer(dashboard.shell, {}).value?.character?.id ?? null;
}

export function useFollowedGameSlug(connected: boolean): string | null {
  return useAnswer(dashboard.shell, connected ? {} : null).value?.character?.gameSlug ?? null;
}
