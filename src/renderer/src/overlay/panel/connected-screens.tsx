import type { ReactNode } from 'react';
import { ActivitiesPage } from '../../dashboard/activities-page';
import { ActivityDetail } from '../../dashboard/activity-detail';
import type { ResponseType } from '../../dashboard/dashboard-utils';
import { type PlayerDashboard, usePlayerDashboard } from '../../hooks/use-player-dashboard';
import { LootDetail } from '../../loot/loot-detail';
import { LootFeed } from '../../loot/loot-feed';
import { MarketPage } from '../../market/market-page';
import { NotificationsPage } from '../../notifications/notifications-page';
import { FollowedCharacterProvider } from '../../shell/followed-character';
import { PageSkeleton } from '../../ui/skeleton';
import { useOverlayClock } from '../overlay-state';
import { followedCharacter, useOverlayDashboard } from '../use-overlay-dashboard';
import { DetailHeader } from './detail-header';
import {
  FIRST_TAB,
  openDetail,
  type PanelDetail,
  type PanelScreen,
  type PanelTab,
} from './panel-screens';
import { ToolsPane } from './tools-pane';

const LOADING_SECTIONS = [2, 3];

interface ScreenProps {
  runningGame: string | null;
  gameSlug: string | null;
  /** Null until it is known. */
  dashboard: PlayerDashboard | null;
  now: number;
  respond: (activityId: string, response: ResponseType) => Promise<void>;
}

const openActivity = (id: string) => openDetail({ kind: 'activity', id });
const openLoot = (lootKind: 'auction' | 'roll', id: string) =>
  openDetail({ kind: 'loot', lootKind, id });
const openCraftingRequests = (guildId: string) =>
  window.bvOverlay.openInApp({ kind: 'crafting-requests', guildId });

/** What each tab shows. */
const SCREENS: Partial<Record<PanelTab, (props: ScreenProps) => ReactNode>> = {
  activities: ({ dashboard, now, respond }) =>
    dashboard ? (
      <ActivitiesPage
        dashboard={dashboard}
        now={now}
        respond={respond}
        selectedActivityId={null}
        onOpenActivity={openActivity}
      />
    ) : (
      <PageSkeleton label="Loading" sections={LOADING_SECTIONS} />
    ),
  loot: () => <LootFeed scope="current" selectedId={null} onOpen={openLoot} />,
  market: () => <MarketPage />,
  tools: ({ runningGame, gameSlug }) => (
    <ToolsPane runningGame={runningGame} characterGameSlug={gameSlug} />
  ),
};

function detailScreen(
  detail: Exclude<PanelDetail, { kind: 'timers' }>,
  { dashboard, now, respond }: ScreenProps,
): { title: string; content: ReactNode } {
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
    case 'loot':
      return { title: 'Loot', content: <LootDetail kind={detail.lootKind} id={detail.id} /> };
    case 'activity': {
      const activity = dashboard?.activities.find(({ id }) => id === detail.id);
      return {
        title: activity?.name ?? 'Activity',
        content: activity ? (
          <ActivityDetail activity={activity} now={now} respond={respond} />
        ) : (
          <PageSkeleton label="Loading activity" sections={LOADING_SECTIONS} />
        ),
      };
    }
  }
}

interface ConnectedScreensProps {
  tab: PanelTab;
  detail: Exclude<PanelScreen['detail'], { kind: 'timers' }>;
  runningGame: string | null;
}

/** The panel's screens for an account. */
export function ConnectedScreens({ tab, detail, runningGame }: ConnectedScreensProps) {
  const { character } = useOverlayDashboard();
  const { dashboard, respondToActivity } = usePlayerDashboard(true);
  const now = useOverlayClock();

  async function respond(activityId: string, response: ResponseType) {
    await respondToActivity(activityId, response);
    window.bvOverlay.recordFeatureUse({ feature: 'overlay_panel', action: 'activity_responded' });
  }
  const props = { runningGame, gameSlug: character?.gameSlug ?? null, dashboard, now, respond };
  const shown = detail && detailScreen(detail, props);
  const tools = tab === 'tools' && !detail;
  return (
    <FollowedCharacterProvider value={followedCharacter(character)}>
      {shown && <DetailHeader title={shown.title} />}
      <div
        key={detail ? JSON.stringify(detail) : tab}
        data-overlay-screen={tools ? 'tools' : 'app'}
        className={tools ? undefined : 'min-h-0 flex-1 animate-panel-screen overflow-y-auto p-2'}
      >
        {shown ? shown.content : (SCREENS[tab] ?? SCREENS[FIRST_TAB])?.(props)}
      </div>
    </FollowedCharacterProvider>
  );
}
