import { TriangleAlert, UserPlus } from 'lucide-react';
import type { ReactNode } from 'react';
import { ActivitiesPage } from '../../activities/activities-page';
import { ActivityDetail } from '../../activities/activity-detail';
import { ActivityGone } from '../../activities/activity-gone';
import { DashboardPage } from '../../activities/dashboard-page';
import { partyActivity } from '../../activities/party-activity';
import { QuestsPage } from '../../activities/quests/quests-page';
import type { LootKind } from '../../backend/functions/loot';
import { useOverlayClock } from '../../hud/overlay-clock';
import { LootDetail } from '../../loot/loot-detail';
import { LootFeed } from '../../loot/loot-feed';
import { MarketPage } from '../../market/market-page';
import { NotificationsPage } from '../../notifications/notifications-page';
import { FollowedCharacterProvider, followedCharacter } from '../../player/followed-character';
import {
  type PlayerDashboard,
  type PlayerDashboardState,
  usePlayerDashboard,
} from '../../player/use-player-dashboard';
import { PageSkeleton } from '../../ui/flat/skeleton';
import { Notice } from '../../ui/notice';
import { DetailHeader } from './detail-header';
import {
  openDetail,
  type PanelDetail,
  type PanelScreen,
  type PanelTab,
  selectTab,
} from './panel-screens';
import { PartyTab } from './party-tab';
import { TodayScreen } from './today-screen';
import { ToolsPane } from './tools-pane';

const LOADING_SECTIONS = [2, 3];

interface ScreenProps {
  runningGame: string | null;
  partyOnScreen: boolean;
  player: PlayerDashboardState;
  now: number;
}

const openActivity = (id: string) => openDetail({ kind: 'activity', id });
const openLoot = (lootKind: LootKind, id: string, guildId?: string) =>
  openDetail({ kind: 'loot', lootKind, id, guildId });
const openCraftingRequests = (guildId: string) =>
  window.bvOverlay.openInApp({ kind: 'crafting-requests', guildId });

/** A screen that has nothing to show without the dashboard. */
function ofDashboard(draw: (props: ScreenProps & { dashboard: PlayerDashboard }) => ReactNode) {
  return (props: ScreenProps) => {
    const { dashboard } = props.player;
    return dashboard ? draw({ ...props, dashboard }) : <NoDashboard {...props.player} />;
  };
}

function NoDashboard({ noCharacter, error }: PlayerDashboardState) {
  if (noCharacter) {
    return (
      <Notice icon={<UserPlus className="size-5" />} title="No character yet">
        Add your character in Brevane, and its guild shows up here.
      </Notice>
    );
  }
  if (error) {
    return <Notice tone="warning" icon={<TriangleAlert className="size-5" />} title={error} />;
  }
  return <PageSkeleton label="Loading" sections={LOADING_SECTIONS} />;
}

/** What each tab shows. */
const SCREENS: Record<PanelTab, (props: ScreenProps) => ReactNode> = {
  home: ofDashboard((props) => (
    <DashboardPage
      {...props}
      onOpenActivity={openActivity}
      onShowAllActivities={() => selectTab('activities')}
    />
  )),
  today: () => <TodayScreen />,
  activities: ofDashboard((props) => (
    <ActivitiesPage {...props} selectedActivityId={null} onOpenActivity={openActivity} />
  )),
  loot: () => <LootFeed scope="current" selectedId={null} onOpen={openLoot} />,
  party: ofDashboard(({ dashboard, now, partyOnScreen }) => (
    <PartyTab activity={partyActivity(dashboard.activities, now)} partyOnScreen={partyOnScreen} />
  )),
  market: () => <MarketPage />,
  quests: () => <QuestsPage />,
  tools: ({ runningGame, player }) => (
    <ToolsPane runningGame={runningGame} characterGameSlug={player.character?.gameSlug ?? null} />
  ),
};

function detailScreen(
  detail: Exclude<PanelDetail, { kind: 'timers' }>,
  props: ScreenProps,
): { title: string; content: ReactNode } {
  const { player, now } = props;
  switch (detail.kind) {
    case 'notifications':
      return {
        title: 'Notifications',
        content: (
          <NotificationsPage
            onOpenActivity={openActivity}
            onOpenLoot={openLoot}
            onOpenCraftingRequests={openCraftingRequests}
          />
        ),
      };
    case 'loot': {
      // Another character's guild has loot of its own.
      const { lootKind, id, guildId = player.character?.guildId } = detail;
      const own = guildId === player.character?.guildId;
      return {
        title: 'Loot',
        content: own ? <LootDetail kind={lootKind} id={id} /> : SCREENS.loot(props),
      };
    }
    case 'activity': {
      const activity = player.ahead.find(({ id }) => id === detail.id);
      if (activity) {
        return {
          title: activity.name,
          content: <ActivityDetail activity={activity} now={now} />,
        };
      }
      return {
        title: 'Activity',
        content: player.dashboard ? <ActivityGone /> : <NoDashboard {...player} />,
      };
    }
  }
}

interface ConnectedScreensProps {
  tab: PanelTab;
  detail: Exclude<PanelScreen['detail'], { kind: 'timers' }>;
  runningGame: string | null;
  partyOnScreen: boolean;
}

/** The panel's screens for an account. */
export function ConnectedScreens({ tab, detail, ...game }: ConnectedScreensProps) {
  const player = usePlayerDashboard(true);
  const props = { ...game, player, now: useOverlayClock() };
  const shown = detail && detailScreen(detail, props);
  const tools = tab === 'tools' && !detail;
  return (
    <FollowedCharacterProvider value={followedCharacter(player.character)}>
      {shown && <DetailHeader title={shown.title} />}
      <div
        key={detail ? JSON.stringify(detail) : tab}
        data-overlay-screen={tools ? 'tools' : 'app'}
        className={tools ? undefined : 'min-h-0 flex-1 animate-panel-screen overflow-y-auto p-2'}
      >
        {shown ? shown.content : SCREENS[tab](props)}
      </div>
    </FollowedCharacterProvider>
  );
}
