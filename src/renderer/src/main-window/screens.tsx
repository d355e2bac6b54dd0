// A screen joins the app with one line here, under the name that its visits are counted by
// (`shared/feature-use.ts`). `places.ts` gives it a tab, and `offers.ts` says who gets to see that.
import { withAddon } from '../addons/shared-addon';
import { setupOf } from '../aion2/setup/meter-setup-store';
import { RobRunCaptureAccess } from '../guild/reports/rob-run-capture-access';
import { wowForeverAddon } from '../player/addon/game-addons';
import { FillPage } from '../ui/list-detail';
import { PlaceholderContext } from '../ui/loaded-when-shown';
import type { Place, WorkspacePage, WorkspaceScreen } from './places';
import { dashboardScreen, type Screen, screen } from './screen';
import { ExtraFrame } from './screen-frame';
import { GAME_ART } from './side-column';
import type { Selection, WorkspaceDialog, WorkspaceView } from './workspace-view';

// Without its dashboard, nobody knows yet which character to show.
const characterOverview = dashboardScreen(
  async () => (await import('../character/character-overview')).CharacterOverview,
  ({ openPlace, openPage, openLoot }) => ({
    onOpenPage(page) {
      if (page === 'details') openPlace('character', { character: 'details' });
      else openPage({ kind: 'character', page });
    },
    onOpenLoot: openLoot,
  }),
);

/** A record stays open when another character is chosen, who has none without a guild. */
const ofGuildmate =
  (shown: Screen): Screen =>
  (workspace) =>
    (workspace.followed ? shown : characterOverview)(workspace);

const characterSheet = screen(
  async () => (await import('../character/wow-character-sheet-page')).WowCharacterSheetPage,
  ({ followed }) => ({ followed: followed! }),
);

const armoryOffer = screen(async () => (await import('./home/home-with-notices')).ArmoryOffer);

const armorySection = dashboardScreen(
  async () => (await import('../character/armory/character-armory')).CharacterArmory,
  ({ openPage, overlay }, { character }) => ({
    characterId: character.id,
    characterName: character.name,
    onLink: () => openPage({ kind: 'armory' }),
    onDaevanion:
      overlay?.settings.mode === 'off' ? null : () => window.bvVantor.showFights({ tab: 'guides' }),
  }),
);

const characterArmory: Screen = (workspace) => (
  <div className="flex max-w-190 flex-col gap-6">
    {workspace.player.dashboard && <ExtraFrame screen={armoryOffer} />}
    {armorySection(workspace)}
  </div>
);

const tradeBoard = screen(async () => (await import('../market/market-page')).MarketPage);

/** What fills the main column. */
export const SCREENS: Record<WorkspaceScreen, Screen> = {
  home: dashboardScreen(
    async () => {
      // One of its notices waits for this, and would push the page down if it came later.
      setupOf(window.bvVantor).refresh();
      return (await import('./home/home-with-notices')).HomeWithNotices;
    },
    (workspace, dashboard) => ({
      dashboard,
      ahead: workspace.player.ahead,
      features: workspace.features,
      gamePresence: workspace.overlay?.gamePresence ?? null,
      guildPrompted: workspace.addon.promptsAdmission,
      onOpenActivity: workspace.openActivity,
      onOpenLoot: workspace.openLoot,
      onOpenPlace(place) {
        if (place !== 'activities') return workspace.openPlace(place);
        // All of them, whichever were last looked for there.
        workspace.filterActivities('upcoming');
        workspace.openPlace(place, { activities: 'upcoming' });
      },
      onOpenCharacterSheet: () => workspace.openPlace('character', { character: 'details' }),
    }),
  ),
  today: screen(
    async () => (await import('../today/today-page')).TodayPage,
    ({ openPlace }) => ({ expanded: true, onOpenSetup: () => openPlace('overlay') }),
  ),
  activities: dashboardScreen(
    async () => (await import('../activities/activities-page')).ActivitiesPage,
    ({ now, activity, activityFilter, openActivity }, dashboard) => ({
      dashboard,
      now,
      selectedActivityId: activity?.id ?? null,
      onOpenActivity: openActivity,
      filter: activityFilter,
    }),
  ),
  quests: screen(async () => (await import('../activities/quests/quests-page')).QuestsPage),
  'activity-history': screen(
    async () => (await import('../activities/activity-history-page')).ActivityHistoryPage,
  ),
  'leave-of-absence': screen(
    async () => (await import('../activities/leave/leave-of-absence-page')).LeaveOfAbsencePage,
    ({ openPage }) => ({ onRequest: () => openPage({ kind: 'leave-request' }) }),
  ),
  'leave-request': screen(
    async () => (await import('../activities/leave/leave-request-page')).LeaveRequestPage,
    ({ closePage }) => ({ onDone: closePage }),
  ),
  loot: screen(
    async () => (await import('../loot/loot-feed')).LootFeed,
    (workspace) => ({ scope: 'current', ...lootSelection(workspace) }),
  ),
  'loot-history': screen(
    async () => (await import('../loot/loot-feed')).LootFeed,
    (workspace) => ({ scope: 'history', ...lootSelection(workspace) }),
  ),
  'guild:roster': screen(async () => (await import('../guild/roster/roster-page')).RosterPage),
  'guild:rankings': screen(async () => (await import('../guild/rankings-page')).RankingsPage),
  'guild:crafting': screen(
    async () => (await import('../guild/crafting/crafting-page')).CraftingPage,
  ),
  'guild:groups': screen(async () => (await import('../guild/groups/groups-page')).GroupsPage),
  'guild:map': screen(async () => (await import('../guild/map/map-page')).MapPage),
  'guild:applications': screen(
    async () => (await import('../guild/applications/applications-page')).ApplicationsPage,
  ),
  'guild:reports': screen(
    async () => (await import('../guild/reports/rob-run-reports-page')).RobRunReportsPage,
    ({ capture }) => ({ capture }),
  ),
  combat: screen(
    async () => (await import('../aion2/history/combat-page')).CombatPage,
    ({ openPlace }) => ({ onOpenSetup: () => openPlace('overlay') }),
  ),
  market: (workspace) => <FillPage className="pt-1">{tradeBoard(workspace)}</FillPage>,
  character: characterOverview,
  'character:details': (workspace) =>
    (workspace.followed?.gameSlug === wowForeverAddon.id ? characterSheet : characterArmory)(
      workspace,
    ),
  'character:attendance': ofGuildmate(
    screen(async () => (await import('../character/record-pages')).AttendancePage),
  ),
  'character:rewards': ofGuildmate(
    screen(
      async () => (await import('../character/record-pages')).RewardsPage,
      ({ page }) => ({
        initialMetricId: (page as Extract<WorkspacePage, { kind: 'character' }>).metricId,
      }),
    ),
  ),
  'character:history': ofGuildmate(
    screen(
      async () => (await import('../character/record-pages')).HistoryPage,
      ({ openLoot }) => ({ onOpenLoot: openLoot }),
    ),
  ),
  'character:wishlist': ofGuildmate(
    screen(async () => (await import('../character/record-pages')).WishlistPage),
  ),
  armory: screen(
    async () => (await import('../character/armory/armory-link')).ArmoryLink,
    ({ page, player, closePage }) => ({
      suggestion:
        (page as Extract<WorkspacePage, { kind: 'armory' }>).character ??
        (player.dashboard && { name: player.dashboard.character.name, serverId: null }),
      onCancel: closePage,
      onLinked: closePage,
    }),
  ),
  notifications: screen(
    async () => (await import('../notifications/notifications-page')).NotificationsPage,
    ({ openActivity, openLoot, openCraftingRequests }) => ({
      onOpenActivity: openActivity,
      onOpenLoot: openLoot,
      onOpenCraftingRequests: openCraftingRequests,
    }),
  ),
  overlay: screen(
    async () => (await import('../overlay-settings/overlay-settings-page')).OverlaySettingsPage,
    ({ features }) => ({ features }),
  ),
  account: screen(
    async () => (await import('../account/account-page')).AccountPage,
    ({ auth, version, onSignedOut, tour, openPlace, openReleaseNotes }) => ({
      auth,
      version,
      onSignedOut,
      onStartTour: tour.startTour,
      onChangeAppHotkey: () => openPlace('overlay'),
      onOpenReleaseNotes: openReleaseNotes,
    }),
  ),
  addons: screen(
    async () =>
      withAddon(
        (await import('../addons/game-addon-screen')).GameAddonScreen,
        (addon) =>
          addon && {
            game: addon.game ?? wowForeverAddon,
            install: addon.install,
            admission: addon.admission,
            guildId: addon.character?.guildId ?? null,
            ...addon.sync,
          },
      ),
    ({ auth, player, openPlace, openPage }) => ({
      accountImageUrl: auth.imageUrl ?? null,
      followedCharacterId: player.dashboard?.character.id ?? null,
      onOpenHome: () => openPlace('home'),
      onOpenRaidReport: (reportId) => openPage({ kind: 'raid-report', reportId }),
    }),
  ),
  'raid-report': screen(
    async () => (await import('../addons/raid-loot/raid-report-review-page')).RaidReportReviewPage,
    ({ addon, page }) => ({
      reportId: (page as Extract<WorkspacePage, { kind: 'raid-report' }>).reportId,
      guildId: addon.character!.guildId,
      characterId: addon.character!.characterId,
    }),
  ),
};

/** For an account without a character. */
export const gameChoices = screen(
  async () => (await import('../character/new-character-dialog')).NewCharacterGames,
  ({ addCharacter }) => ({ onChoose: addCharacter, art: GAME_ART }),
);

function lootSelection({ selection, openLoot }: WorkspaceView) {
  return { selectedId: selection?.kind === 'loot' ? selection.id : null, onOpen: openLoot };
}

const raidLoot = screen(
  async () =>
    withAddon(
      (await import('../addons/raid-loot/raid-loot-preflight')).RaidLootPreflight,
      (addon) => ({
        staging: addon?.sync.reservations,
      }),
    ),
  ({ activity, followed }) => ({
    guildId: followed!.guildId,
    characterId: followed!.characterId,
    activityId: activity!.id,
  }),
);

const raidAlert = screen(
  async () => (await import('../guild/raid-alert-button')).GuildRaidAlert,
  ({ followed, auth }) => ({ guildId: followed!.guildId, viewerId: auth.userId }),
);

/** What can be done in all of a place, beside its tabs. */
export const PLACE_ACTIONS: Partial<Record<Place, Screen>> = {
  guild: (workspace) => workspace.followed && raidAlert(workspace),
};

/** What stands beside a list, about the entry that is selected in it. */
export const DETAILS: Partial<Record<Selection['kind'], Screen>> = {
  activity: screen(
    async () => (await import('../activities/activity-detail')).ActivityDetail,
    (workspace) => ({
      activity: workspace.activity!,
      now: workspace.now,
      raidLoot: workspace.followed?.gameSlug === wowForeverAddon.id && (
        <PlaceholderContext value={null}>{raidLoot(workspace)}</PlaceholderContext>
      ),
    }),
  ),
  loot: screen(
    async () => (await import('../loot/loot-detail')).LootDetail,
    ({ selection }) => {
      const { lootKind: kind, id } = selection as Extract<Selection, { kind: 'loot' }>;
      return { kind, id };
    },
  ),
};

export const admissionPrompt = screen(
  async () => (await import('./home/home-with-notices')).AdmissionPrompt,
);

/** What opens over the workspace. */
export const DIALOGS: Record<WorkspaceDialog['kind'], Screen> = {
  'new-character': screen(
    async () => (await import('../character/new-character-dialog')).AddCharacterDialog,
    ({ dialog, closeDialog }) => ({
      game: (dialog as Extract<WorkspaceDialog, { kind: 'new-character' }>).game,
      onClose: closeDialog,
    }),
  ),
  'release-notes': screen(
    async () => (await import('../account/release-notes-dialog')).ReleaseNotesDialog,
    ({ version, closeDialog }) => ({ version, onClose: closeDialog }),
  ),
};

/** What is there in every place, shown or not. */
export const COMPANIONS: readonly Screen[] = [
  screen(
    async () => (await import('../addons/addon-companion')).AddonCompanion,
    ({ auth, player }) => ({
      accountId: auth.userId,
      followed: player.character,
      noCharacter: player.noCharacter,
    }),
  ),
  // Anew for each account and character. Home has a notice that depends on the same answer, and would
  // jump if that was asked for any later.
  ({ followed, capture: { scope, onArming, onCapture } }) =>
    scope !== null && (
      <RobRunCaptureAccess
        key={scope}
        guildId={followed!.guildId}
        onArming={onArming}
        onCapture={onCapture}
      />
    ),
  screen(async () => (await import('../guild/map/characters-on-maps')).LeavingMap),
  screen(
    async () => (await import('../notifications/inbox-alerts')).InboxAlerts,
    ({ player }) => ({ followedCharacterId: player.character?.id ?? null }),
  ),
  screen(
    async () => (await import('./onboarding/workspace-tour')).WorkspaceTour,
    ({ tour, frame, player }) => ({
      tour,
      workspace: frame,
      loaded: player.dashboard !== null,
      gameSlug: player.dashboard?.character.gameSlug ?? null,
    }),
  ),
];
