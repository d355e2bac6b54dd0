import type { Aion2ScheduleCategoryId } from '@/lib/aion2-schedules/categories';
import type { LootKind } from '../../backend/functions/loot';
import { useOverlayClock } from '../../hud/overlay-clock';
import { closePanel, openPanel, panelPhase, usePanelPhase } from '../../hud/overlay-state';
import { incomingTradeCode } from '../../market/incoming-trade-code';
import { needsResponse } from '../../player/dashboard-utils';
import { externalValue } from '../../ui/hooks/external-value';
import { useStore } from '../../ui/hooks/use-store';
import { useOverlayDashboard } from '../use-overlay-dashboard';

export type PanelTab =
  'home' | 'today' | 'activities' | 'loot' | 'party' | 'market' | 'quests' | 'tools';

export type TimerCategory = Aion2ScheduleCategoryId | 'field-bosses';

/** Something that shows in place of a tab's own screen. */
export type PanelDetail =
  | { kind: 'activity'; id: string }
  | { kind: 'loot'; lootKind: LootKind; id: string; guildId?: string }
  | { kind: 'notifications' }
  | { kind: 'timers'; category: TimerCategory };

export interface PanelScreen {
  tab: PanelTab;
  detail: PanelDetail | null;
}

export const FIRST_TAB: PanelTab = 'home';

const panelScreen = externalValue<PanelScreen>({ tab: FIRST_TAB, detail: null });

// An opened panel begins with a tab's own screen.
panelPhase.subscribe(() => {
  if (panelPhase.current() === 'closed' && panelScreen.current().detail) closeDetail();
});

export function usePanelScreen() {
  return useStore(panelScreen);
}

export function selectTab(tab: PanelTab) {
  panelScreen.set({ tab, detail: null });
}

export function openDetail(detail: PanelDetail) {
  panelScreen.set({ ...panelScreen.current(), detail });
}

export function closeDetail() {
  selectTab(panelScreen.current().tab);
}

/** From a detail back to the tab's own screen, and from there out of the panel. */
export function stepBack() {
  if (panelScreen.current().detail) closeDetail();
  else closePanel();
}

export function openTradeBoard(code: string) {
  incomingTradeCode.set(code);
  selectTab('market');
  openPanel();
}

/** Shows the screen, or closes the panel when that shows it already. */
function toggleScreen(isShown: (screen: PanelScreen) => boolean, show: () => void) {
  const phase = panelPhase.current();
  if ((phase === 'open' || phase === 'opening') && isShown(panelScreen.current())) {
    closePanel();
    return;
  }
  show();
  openPanel();
}

export function togglePanelScreen(target: 'notifications' | 'activities') {
  if (target === 'activities')
    toggleScreen(
      ({ tab, detail }) => tab === 'activities' && detail === null,
      () => selectTab('activities'),
    );
  else
    toggleScreen(
      ({ detail }) => detail?.kind === 'notifications',
      () => openDetail({ kind: 'notifications' }),
    );
}

export function toggleTimersScreen(category: TimerCategory) {
  toggleScreen(
    ({ detail }) => detail?.kind === 'timers' && detail.category === category,
    () => openDetail({ kind: 'timers', category }),
  );
}

function useShownDetail() {
  const { detail } = usePanelScreen();
  return usePanelPhase() === 'closed' ? null : detail;
}

/** The field bosses have no chip on the toolbar that could be marked. */
export function useShownTimerCategory() {
  const detail = useShownDetail();
  return detail?.kind === 'timers' && detail.category !== 'field-bosses' ? detail.category : null;
}

export function useNotificationsShown() {
  return useShownDetail()?.kind === 'notifications';
}

/** How many activities wait for the followed character's answer. */
export function useUnansweredActivities() {
  const { activities } = useOverlayDashboard();
  const now = useOverlayClock();
  return activities.filter((activity) => needsResponse(activity, now)).length;
}

const MAX_BADGE = 9;

/** A count in the room of two letters. */
export function badgeText(count: number) {
  return count > MAX_BADGE ? `${MAX_BADGE}+` : count;
}
