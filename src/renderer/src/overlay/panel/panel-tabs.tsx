import {
  ArrowLeftRight,
  CalendarRange,
  ClipboardCheck,
  House,
  ListChecks,
  type LucideIcon,
  Users,
  Wrench,
} from 'lucide-react';
import { useGameFeatures } from '../../hud/overlay-state';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { TreasureChest } from '../../ui/treasure-chest';
import {
  badgeText,
  type PanelTab,
  selectTab,
  usePanelScreen,
  useUnansweredActivities,
} from './panel-screens';

interface TabInfo {
  id: PanelTab;
  label: string;
  icon: LucideIcon;
}

/** In the order of the bar. */
const TABS: readonly TabInfo[] = [
  { id: 'home', label: 'Home', icon: House },
  { id: 'today', label: 'Today', icon: ListChecks },
  { id: 'activities', label: 'Activities', icon: CalendarRange },
  { id: 'loot', label: 'Loot', icon: TreasureChest },
  { id: 'party', label: 'Party', icon: Users },
  { id: 'market', label: 'Trade board', icon: ArrowLeftRight },
  { id: 'quests', label: 'Quests', icon: ClipboardCheck },
  { id: 'tools', label: 'Tools', icon: Wrench },
];

interface PanelTabsProps {
  tab: PanelTab;
  runningGame: string | null;
  connected: boolean;
}

export function PanelTabs({ tab, runningGame, connected }: PanelTabsProps) {
  const { allowances } = useGameFeatures();
  const { detail } = usePanelScreen();
  const isOffered = ({ id }: TabInfo) => {
    if (id === 'today') return allowances;
    return id !== 'market' || runningGame?.toLowerCase().includes('warcraft');
  };
  const tabs = TABS.filter(isOffered);
  const title = !detail && tabs.find(({ id }) => id === tab)?.label;
  return (
    <nav aria-label="Sections" className="flex h-8 shrink-0 items-center gap-0.5 px-1">
      {tabs.map((info) => {
        const Button = info.id === 'activities' && connected ? ActivitiesTabButton : TabButton;
        return <Button key={info.id} {...info} selected={!detail && info.id === tab} />;
      })}
      {title && <h2 className="ml-auto truncate px-1 font-semibold text-xs">{title}</h2>}
    </nav>
  );
}

interface TabButtonProps extends TabInfo {
  selected: boolean;
  /** How much waits there for an answer. */
  badge?: number;
}

export function TabButton({ id, label, icon: Icon, selected, badge = 0 }: TabButtonProps) {
  return (
    <Tip content={label} side="bottom">
      <button
        type="button"
        aria-label={badge > 0 ? `${label}, ${badge} to answer` : label}
        aria-current={selected ? 'page' : undefined}
        className={cn(
          'relative grid h-6 w-7 place-items-center rounded-sm transition-colors',
          selected
            ? 'bg-active text-foreground'
            : 'text-muted hover:bg-control-hover hover:text-foreground',
        )}
        onClick={() => selectTab(id)}
      >
        <Icon aria-hidden className="size-4" strokeWidth={selected ? 2.25 : 1.75} />
        {badge > 0 && (
          <span
            aria-hidden
            className="absolute -top-0.5 -right-0.5 min-w-3 rounded-full bg-primary px-0.5 text-center font-semibold text-[9px] text-primary-foreground leading-3"
          >
            {badgeText(badge)}
          </span>
        )}
      </button>
    </Tip>
  );
}

function ActivitiesTabButton(props: TabButtonProps) {
  return <TabButton {...props} badge={useUnansweredActivities()} />;
}
