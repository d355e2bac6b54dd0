import { useConvex } from 'convex/react';
import { useMemo } from 'react';
import { useLiveQuery } from '../backend/use-live-query';
import { useOverlayClockStep } from '../hud/overlay-state';
import { dashboardShell, guildActivitiesAt } from '../player/backend-functions';
import {
  type DashboardActivity,
  mapDashboardActivity,
  type ResponseType,
} from '../player/dashboard-utils';
import type { FollowedCharacter } from '../player/followed-character';
import {
  currentActivities,
  dashboardQueryNow,
  guildActivitiesWindow,
  type PlayerDashboard,
  sendActivityResponse,
} from '../player/use-player-dashboard';

/** The little of the player's dashboard that is followed for as long as the overlay shows. */
export interface OverlayDashboard {
  character: PlayerDashboard['character'] | null;
  activities: DashboardActivity[];
  respond: (activityId: string, response: ResponseType) => Promise<void>;
}

/** Beside a game nothing is drawn in vain: the lists stay the same until something changes. */
export function useOverlayDashboard(): OverlayDashboard {
  const backend = useConvex();
  const now = useOverlayClockStep(dashboardQueryNow);
  const { data: shell } = useLiveQuery(dashboardShell, {});
  const { data: rows } = useLiveQuery(guildActivitiesAt, guildActivitiesWindow(now), {
    keepPrevious: true,
  });

  const character = useMemo(() => {
    const active = shell?.activeCharacter;
    if (!active) return null;
    return {
      id: active.characterId,
      name: active.name,
      guildName: shell.guild?.name ?? '',
      guildId: shell.guild?.id ?? active.guildId ?? null,
      gameSlug: active.gameSlug ?? null,
    };
  }, [shell]);
  const activities = useMemo(
    () => currentActivities((rows ?? []).map(mapDashboardActivity), now),
    [rows, now],
  );
  const respond = useMemo(() => {
    const responder = character && { guildId: character.guildId, characterId: character.id };
    return (activityId: string, response: ResponseType) =>
      sendActivityResponse(backend, responder, activityId, response);
  }, [backend, character]);

  return { character, activities, respond };
}

/** The character for the screens that show its guild; null without one. */
export function followedCharacter(
  character: OverlayDashboard['character'],
): FollowedCharacter | null {
  if (!character?.guildId) return null;
  const { id, name, guildId, guildName, gameSlug } = character;
  return { characterId: id, characterName: name, guildId, guildName, gameSlug };
}

export function useFollowedCharacterId(): string | null {
  const { data: shell } = useLiveQuery(dashboardShell, {});
  return shell?.activeCharacter?.characterId ?? null;
}

export function useFollowedGameSlug(connected: boolean): string | null {
  const { data: shell } = useLiveQuery(dashboardShell, connected ? {} : null);
  return shell?.activeCharacter?.gameSlug ?? null;
}
