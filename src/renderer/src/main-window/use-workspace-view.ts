import { useQueryClient } from '@tanstack/react-query';
import { useContext, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { backendNow } from '@/shared/clock';
import { appGameFeatures, characterGameFeatures } from '@/shared/game-features';
import { type GamePresence, supportedGameRunning } from '@/shared/overlay/overlay';
import type { ActivityFilter } from '../activities/activity-groups';
import { useAddonSummary } from '../addons/shared-addon';
import { craftingView } from '../guild/crafting/crafting-view';
import { useRobRunCapture } from '../guild/reports/use-rob-run-capture';
import { GUILD_DATA_KEY } from '../guild/use-guild-data';
import { type DashboardActivity, featuredActivity, needsResponse } from '../player/dashboard-utils';
import { followedCharacter } from '../player/followed-character';
import { useGuildPermissions } from '../player/use-guild-permissions';
import { useOverlayStatus } from '../player/use-overlay-status';
import { SESSION_ENDED, usePlayerDashboard } from '../player/use-player-dashboard';
import { useNowMinute } from '../ui/hooks/use-now';
import { offeredPlaces, offeredSections, type Viewer } from './offers';
import { useAppTour } from './onboarding/use-app-tour';
import {
  isSectioned,
  type Place,
  pageScreen,
  placeScreen,
  type SectionChoice,
  type WorkspaceLocation,
  type WorkspacePage,
} from './places';
import {
  openWorkspacePage,
  openWorkspacePlace,
  rememberedSections,
  rememberSections,
  type WorkspaceRouter,
} from './workspace-router';
import {
  type Selection,
  type WorkspaceDialog,
  WorkspaceSessionContext,
  type WorkspaceView,
} from './workspace-view';

/** Nobody wants to be shown around while playing, or while that can't be told. */
function isIdle(presence: GamePresence | undefined) {
  return !!presence?.available && !supportedGameRunning(presence);
}

/** Has the main process find out that the session is over, which leads to the sign-in. */
function useSessionEnd(error: string | null) {
  const ended = error === SESSION_ENDED;
  useEffect(() => {
    if (ended) window.bvVantor.getAuthSession().catch(() => {});
  }, [ended]);
}

interface Chosen {
  selection: Selection;
  /** Whose loot it is; null until that is known. */
  guildId: string | null;
  /** Where the workspace stood; null once the guild has had the activity ahead. */
  at: WorkspaceLocation | null;
}

/**
 * The selected entry. Loot is left behind with its guild, an activity once it is over. One that is
 * over already, or of another character, stays until the user goes elsewhere.
 */
function useSelection(
  router: WorkspaceRouter,
  guildId: string | null,
  ahead: readonly DashboardActivity[],
) {
  const [chosen, choose] = useState<Chosen | null>(null);
  const select = (selection: Selection, ofGuild = guildId) =>
    choose({ selection, guildId: ofGuild, at: router.location() });
  if (!chosen) return [null, select] as const;

  const { selection, at } = chosen;
  if (selection.kind === 'loot') {
    // What an alert led to may be chosen before the guild is known.
    if (chosen.guildId === null && guildId !== null) choose({ ...chosen, guildId });
    return [chosen.guildId === guildId ? selection : null, select] as const;
  }
  const isAhead = ahead.some(({ id }) => id === selection.id);
  if (isAhead && at) choose({ ...chosen, at: null });
  return [isAhead || at === router.location() ? selection : null, select] as const;
}

/** What the details are about: the user's choice, or what comes next or waits for an answer. */
function shownActivity(
  activities: readonly DashboardActivity[],
  ahead: readonly DashboardActivity[],
  selection: Selection | null,
  now: number,
) {
  if (selection?.kind === 'activity') return ahead.find(({ id }) => id === selection.id) ?? null;
  return (
    featuredActivity(activities, now) ??
    activities.find((activity) => needsResponse(activity, now)) ??
    activities[0] ??
    null
  );
}

/** All that the workspace derives from the session, the dashboard and where its router stands. */
export function useWorkspaceView() {
  const session = useContext(WorkspaceSessionContext);
  if (!session) throw new Error('The workspace needs a signed-in session.');
  const { router } = session;
  const cache = useQueryClient();
  const location = useSyncExternalStore(router.subscribe, router.location);
  const player = usePlayerDashboard(true);
  const { character, ahead } = player;
  useSessionEnd(player.error);
  const overlay = useOverlayStatus();
  const [activityFilter, filterActivities] = useState<ActivityFilter>('upcoming');
  const [dialog, setDialog] = useState<WorkspaceDialog | null>(null);
  const tour = useAppTour(session.auth.userId, isIdle(overlay?.gamePresence));
  const frame = useRef<HTMLDivElement>(null);

  // Draws anew every minute: what is live, and what still takes answers, changes by itself.
  useNowMinute();
  const now = backendNow();

  const { can } = useGuildPermissions(character?.guildId);
  const gameSlug = character?.gameSlug ?? null;
  const addon = useAddonSummary();
  const viewer: Viewer = {
    hasCharacter: !player.noCharacter,
    gameSlug,
    // Most are: the rail shouldn't grow under the pointer once that is known.
    inGuild: character ? !!character.guildId : player.loading,
    features: appGameFeatures(gameSlug, overlay?.runningGameId ?? null),
    characterFeatures: characterGameFeatures(gameSlug),
    addonInstalled: addon.health === 'installed',
    can,
  };

  const places = offeredPlaces(viewer);
  const offered = [...places.game, ...places.foot];
  const place = offered.includes(location.place) ? location.place : 'home';
  const tabs = isSectioned(place) ? offeredSections(place, viewer) : [];
  const sections = rememberedSections(router);
  if (isSectioned(place) && !tabs.some(({ value }) => value === sections[place])) {
    Object.assign(sections, { [place]: tabs[0]?.value });
  }
  const { page: asked } = location;
  // A report is compared with the character that the addon works for.
  const missing = asked?.kind === 'raid-report' && addon.character === null;
  const page = place === location.place && !missing ? asked : null;

  const activities = player.dashboard?.activities ?? [];
  const [selection, select] = useSelection(router, character?.guildId ?? null, ahead);
  const followed = followedCharacter(character);
  const capture = useRobRunCapture({ userId: session.auth.userId, followed });

  function openPlace(next: Place, change: SectionChoice = {}) {
    const remembered = { ...rememberedSections(router), ...change };
    rememberSections(router, remembered);
    openWorkspacePlace(router, next, remembered);
  }

  const view: WorkspaceView = {
    ...session,
    now,
    place,
    sections,
    page,
    screen: page ? pageScreen(page) : placeScreen(place, sections),
    player,
    followed,
    features: viewer.features,
    overlay,
    addon,
    capture,
    selection,
    activity: shownActivity(activities, ahead, selection, now),
    activityFilter,
    unanswered: activities.filter((activity) => needsResponse(activity, now)).length,
    dialog,
    tour,
    frame,

    filterActivities,
    openPlace,
    openPage: (next: WorkspacePage) => openWorkspacePage(router, next, place),
    // What a page or a dialog began may end after the user has gone on to something else.
    closePage() {
      if (router.location() === location) openPlace(place);
    },
    openActivity(id) {
      openPlace('activities', { activities: 'upcoming' });
      select({ kind: 'activity', id });
    },
    openLoot(lootKind, id, guildId) {
      openPlace('loot');
      select({ kind: 'loot', lootKind, id }, guildId);
    },
    openCraftingRequests(guildId) {
      if (guildId !== followed?.guildId) return openPlace('notifications');
      // The request that led here may be newer than what was last read.
      void cache.invalidateQueries({ queryKey: GUILD_DATA_KEY });
      craftingView.set('requests');
      openPlace('guild', { guild: 'crafting' });
    },
    addCharacter(game) {
      window.bvVantor.recordScreen('new-character');
      setDialog({ kind: 'new-character', game: game ?? null });
    },
    openReleaseNotes: () => setDialog({ kind: 'release-notes' }),
    closeDialog: () => setDialog((current) => (current === dialog ? null : current)),
  };
  return { view, places, tabs };
}
