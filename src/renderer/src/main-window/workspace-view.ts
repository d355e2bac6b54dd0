import { createContext, type RefObject, useContext } from 'react';
import type { GameFeatures, OverlayStatus } from '@/shared/overlay/overlay';
import type { AccountSession } from '@/shared/sign-in';
import type { ActivityFilter } from '../activities/activity-groups';
import type { useAddonSummary } from '../addons/shared-addon';
import type { LootKind } from '../backend/functions/loot';
import type { RobRunCapture } from '../guild/reports/use-rob-run-capture';
import type { DashboardActivity } from '../player/dashboard-utils';
import type { FollowedCharacter } from '../player/followed-character';
import type { PlayerDashboardState } from '../player/use-player-dashboard';
import type { useAppTour } from './onboarding/use-app-tour';
import type { Place, SectionChoice, Sections, WorkspacePage, WorkspaceScreen } from './places';
import type { WorkspaceRouter } from './workspace-router';

export interface WorkspaceSession {
  auth: AccountSession;
  /** Of the app; null until known. */
  version: string | null;
  onSignedOut: () => void;
  router: WorkspaceRouter;
}

export const WorkspaceSessionContext = createContext<WorkspaceSession | null>(null);

export type Selection =
  { kind: 'activity'; id: string } | { kind: 'loot'; lootKind: LootKind; id: string };

/** What lies over the workspace. Without a game, a new character starts with the choice of one. */
export type WorkspaceDialog =
  { kind: 'new-character'; game: string | null } | { kind: 'release-notes' };

/** Everything that a screen can know of the workspace, and do with it. */
export interface WorkspaceView extends WorkspaceSession {
  now: number;
  place: Place;
  sections: Sections;
  page: WorkspacePage | null;
  /** What is on show: the page, or else the section of the place. */
  screen: WorkspaceScreen;

  /** The followed character's dashboard, or why there is none. */
  player: PlayerDashboardState;
  /** The followed character, when it has a guild. */
  followed: FollowedCharacter | null;
  /** What the app offers for the character's game and the one that runs. */
  features: GameFeatures;
  /** Null until known. */
  overlay: OverlayStatus | null;
  addon: ReturnType<typeof useAddonSummary>;
  /** Clan results that a hotkey captures from VUD ODO. */
  capture: RobRunCapture;

  selection: Selection | null;
  /** The activity whose details are shown beside the list. */
  activity: DashboardActivity | null;
  activityFilter: ActivityFilter;
  unanswered: number;
  dialog: WorkspaceDialog | null;
  tour: ReturnType<typeof useAppTour>;
  /** The element that holds all of the workspace. */
  frame: RefObject<HTMLDivElement | null>;

  filterActivities: (filter: ActivityFilter) => void;
  /** Opens a place where it was left, but for the sections that are named. */
  openPlace: (place: Place, change?: SectionChoice) => void;
  openPage: (page: WorkspacePage) => void;
  closePage: () => void;
  openActivity: (activityId: string) => void;
  /** Loot of another guild than the followed character's opens the list alone. */
  openLoot: (lootKind: LootKind, id: string, guildId?: string) => void;
  openCraftingRequests: (guildId: string) => void;
  addCharacter: (game?: string) => void;
  openReleaseNotes: () => void;
  closeDialog: () => void;
}

export const WorkspaceContext = createContext<WorkspaceView | null>(null);

export function useWorkspace(): WorkspaceView {
  const view = useContext(WorkspaceContext);
  if (!view) throw new Error('This screen belongs into the workspace.');
  return view;
}
