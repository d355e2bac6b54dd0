import { Maximize2, Minimize2, PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import { Activity, type ReactNode, useState } from 'react';
import { unscaledRoom } from '@/shared/overlay/overlay-appearance';
import {
  type CombatFocus,
  type DialogRequest,
  dialogTabs,
  type OverlayDialogDestination,
  type OverlayDialogTab,
  type OverlaySettingsCategory,
  shownDialogTab,
  shownSettingsCategory,
} from '@/shared/overlay/overlay-dialog';
import { CombatWorkspace } from '../../aion2/history/combat-workspace';
import { useAion2MeterSummary } from '../../aion2/meter/frames/use-aion2-meter';
import { PetHunting } from '../../aion2/pets/pet-hunting';
import { PvpSessions } from '../../aion2/pvp/pvp-sessions';
import { DebugMenu } from '../../debug/debug-menu';
import { ChromeButton } from '../../hud/chrome-button';
import { displayKey, type Size } from '../../hud/hud-geometry';
import {
  hideOverlayDialog,
  useOverlayDialogRequest,
  useOverlayStatus,
  useWidgetDisplay,
} from '../../hud/overlay-state';
import { OverlayWindow } from '../../hud/overlay-window';
import { useOverlayScale } from '../../hud/use-overlay-appearance';
import {
  FIGHTS_DEFAULT_SIZE,
  FIGHTS_EXPANDED_SIZE,
  fightsPlacement,
  resizeFights,
  useFightsSize,
} from '../../hud/window-placement';
import type { GameAddonInfo } from '../../player/addon/game-addons';
import { useOverlaySettingsNavigation } from '../dialog-settings/overlay-settings-navigation';
import { OverlaySettingsTab } from '../dialog-settings/overlay-settings-tab';
import { DIALOG_NAVIGATION_ITEMS, dialogNavigation, dialogNavigationId } from './dialog-navigation';
import { DialogSidebar } from './dialog-sidebar';
import { GettingStarted } from './getting-started';
import { OverlayGuides } from './overlay-guides';
import { UpdateLine } from './update-line';

/** Where the player is in the dialog, and what its fights show. */
interface Place {
  /** The last request that was followed. */
  sequence: number;
  tab: OverlayDialogTab;
  category?: OverlaySettingsCategory;
  combat: { source: 'local' | 'account'; focus?: CombatFocus; sequence: number };
}

const showsFights = (tab: OverlayDialogTab) => tab === 'fights' || tab === 'account';
const fightSource = (tab: OverlayDialogTab): Place['combat']['source'] =>
  tab === 'account' ? 'account' : 'local';

function requestedPlace({ sequence, tab, category, combat }: DialogRequest): Place {
  return {
    sequence,
    tab,
    category,
    combat: { source: fightSource(tab), focus: combat, sequence },
  };
}

function followed(place: Place, request: DialogRequest): Place {
  const next = requestedPlace(request);
  return {
    ...next,
    category: next.category ?? place.category,
    combat: showsFights(request.tab) ? next.combat : place.combat,
  };
}

/** The fights keep what they show when only their source changes. */
function moved(place: Place, { tab, category }: OverlayDialogDestination): Place {
  const combat = showsFights(tab) ? { ...place.combat, source: fightSource(tab) } : place.combat;
  return { ...place, tab, category: category ?? place.category, combat };
}

function useDialogPlace() {
  const request = useOverlayDialogRequest();
  const [place, setPlace] = useState(() => requestedPlace(request));
  // Two requests for the same place are two: the player may have gone elsewhere in between.
  const current = place.sequence === request.sequence ? place : followed(place, request);
  if (current !== place) setPlace(current);
  return {
    place: current,
    select: (destination: OverlayDialogDestination) => setPlace((last) => moved(last, destination)),
  };
}

interface OverlayDialogProps {
  /** The account at the backend, once it has accepted this page. */
  connectedUserId: string | null;
  signedIn: boolean;
  /** The overlay has a toolbar, which only an account has. */
  toolbar: boolean;
}

/** The large window over the game. */
export function OverlayDialog({ connectedUserId, signedIn, toolbar }: OverlayDialogProps) {
  const { place, select } = useDialogPlace();
  const [collapsed, setCollapsed] = useState(false);
  const display = useWidgetDisplay();
  const { inCombat } = useAion2MeterSummary(window.bvOverlay);
  const { settings } = useOverlayStatus();
  const canBackUp = connectedUserId !== null;
  const { categories, attention, addon, games } = useOverlaySettingsNavigation(toolbar, canBackUp);

  const category = shownSettingsCategory(place.category, categories);

  const screens: Record<OverlayDialogTab, () => ReactNode> = {
    // These two are one screen, which stays when another one is shown.
    fights: () => null,
    account: () => null,
    settings: () => (
      <DialogSettings category={category} toolbar={toolbar} addon={addon} onNavigate={select} />
    ),
    start: () => (
      <GettingStarted categories={categories} setupAttention={attention} onOpen={select} />
    ),
    guides: () => <OverlayGuides accountId={connectedUserId} />,
    pets: () => (
      <div data-dense-type="" className="flex min-h-0 flex-1 flex-col p-2 pt-1">
        <PetHunting />
      </div>
    ),
    pvp: () => <PvpSessions connectedUserId={connectedUserId} />,
    debug: () => (
      <div data-dense-type="" className="min-h-0 flex-1">
        <DebugMenu bridge={window.bvOverlay} />
      </div>
    ),
  };
  // A link from the web leads to the guides, whatever the followed character plays.
  const guides = games.guides || place.tab === 'guides';
  const tabs = dialogTabs({
    signedIn,
    backups: canBackUp,
    pvp: true,
    games: { ...games, guides },
  });
  const tab = shownDialogTab(place.tab, tabs);
  const selected: OverlayDialogDestination = tab === 'settings' ? { tab, category } : { tab };
  const { icon: Icon, label } = DIALOG_NAVIGATION_ITEMS[dialogNavigationId(selected)];
  const { combat } = place;
  const backedUp = combat.source === 'account' && tabs.includes('account');

  return (
    <OverlayWindow
      widget="fights"
      label="Brevane window"
      title="Brevane"
      dialogTab={tab}
      className="@container/dialog"
      placementMemory={fightsPlacement}
      onClose={hideOverlayDialog}
      leading={<NavigationToggle collapsed={collapsed} onChange={setCollapsed} />}
      subtitle={
        <>
          <span aria-hidden className="text-faint">
            /
          </span>
          <span className="flex min-w-0 items-center gap-1.5 text-muted text-xs">
            <Icon aria-hidden className="size-3.5 shrink-0" />
            <span className="truncate">{label}</span>
          </span>
        </>
      }
      actions={<SizeToggle key={displayKey(display)} display={display} />}
    >
      <UpdateLine inCombat={inCombat} />
      <div className="flex min-h-0 flex-1">
        <DialogSidebar
          groups={dialogNavigation({ tabs, categories, setupAttention: attention })}
          selected={selected}
          collapsed={collapsed}
          setupAttention={attention}
          onSelect={select}
        />
        <main className="flex min-w-0 flex-1 flex-col">
          {tabs.includes('fights') && (
            // It keeps its state behind another screen, but follows no fight there.
            <Activity mode={showsFights(tab) ? 'visible' : 'hidden'}>
              <div data-dense-type="" className="flex min-h-0 flex-1 flex-col p-2 pt-1">
                <CombatWorkspace
                  bridge={window.bvOverlay}
                  source={backedUp ? 'account' : 'local'}
                  canBackUp={canBackUp}
                  settings={settings}
                  focus={combat.focus}
                  sequence={combat.sequence}
                />
              </div>
            </Activity>
          )}
          {screens[tab]()}
        </main>
      </div>
    </OverlayWindow>
  );
}

interface NavigationToggleProps {
  collapsed: boolean;
  onChange: (collapsed: boolean) => void;
}

/** Without room for names, there is nothing to fold. */
function NavigationToggle({ collapsed, onChange }: NavigationToggleProps) {
  const label = collapsed ? 'Expand navigation' : 'Collapse navigation';
  const Icon = collapsed ? PanelLeftOpen : PanelLeftClose;
  return (
    <span className="hidden @min-[898px]/dialog:flex">
      <ChromeButton label={label} side="bottom" onClick={() => onChange(!collapsed)}>
        <Icon />
      </ChromeButton>
    </span>
  );
}

const sameSize = (one: Size, other: Size) =>
  one.width === other.width && one.height === other.height;

/** Gives the fights more room, and takes it back. */
function SizeToggle({ display }: { display: Size }) {
  const scale = useOverlayScale('windows');
  const size = useFightsSize(display, scale);
  const room = unscaledRoom(display, scale);
  const fitting = ({ width, height }: Size) => ({
    width: Math.min(width, room.width),
    height: Math.min(height, room.height),
  });
  const expandedSize = fitting(FIGHTS_EXPANDED_SIZE);
  const [compactSize, setCompactSize] = useState(() => {
    // It may have been closed while it was expanded.
    const expanded = sameSize(size, expandedSize);
    return expanded && !sameSize(fitting(FIGHTS_DEFAULT_SIZE), size) ? FIGHTS_DEFAULT_SIZE : null;
  });
  const label = compactSize ? 'Restore window size' : 'Expand workspace';
  const Icon = compactSize ? Minimize2 : Maximize2;

  function toggle() {
    if (compactSize) {
      resizeFights(display, compactSize);
      setCompactSize(null);
      return;
    }
    setCompactSize(size);
    resizeFights(display, expandedSize);
  }
  return (
    <ChromeButton label={label} side="bottom" onClick={toggle}>
      <Icon />
    </ChromeButton>
  );
}

interface DialogSettingsProps {
  category: OverlaySettingsCategory;
  toolbar: boolean;
  addon: GameAddonInfo | null;
  onNavigate: (destination: OverlayDialogDestination) => void;
}

export function DialogSettings(props: DialogSettingsProps) {
  const { inCombat } = useAion2MeterSummary(window.bvOverlay);
  return <OverlaySettingsTab {...props} inCombat={inCombat} />;
}
