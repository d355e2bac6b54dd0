import { Coins, Settings, X } from 'lucide-react';
import { memo, useCallback } from 'react';
import { type Hotkey, shortcutLabels } from '@/shared/overlay/overlay-hotkey';
import { hudSurface, OVERLAY_PANEL_SURFACE } from '@/shared/overlay/overlay-theme';
import { FightsButton } from '../../aion2/pvp/history-buttons';
import { CharacterLinkChip } from '../../character/armory/character-link-notice';
import { flushOutline, storedPosition } from '../../hud/hud-geometry';
import {
  closePanel,
  hideWidget,
  showOverlayDialog,
  useGameFeatures,
  useOverlayDialogOpen,
  useOverlayStatus,
  usePanelPhase,
} from '../../hud/overlay-state';
import {
  type HudAppearance,
  TOOLBAR_APPEARANCE_KEY,
  useHudAppearance,
} from '../../hud/use-hud-appearance';
import { useHudPlacement } from '../../hud/use-hud-placement';
import { CHROME_BUTTON, useOverlayScale } from '../../hud/use-overlay-appearance';
import { followToolbarHidden, useToolbarHidden } from '../../hud/use-toolbar-hidden';
import { HoverChrome } from '../../hud/widget-options';
import { EventTimerChips } from '../../timers/event-timer-chips';
import { cn } from '../../ui/cn';
import { SystemTips, Tip } from '../../ui/flat/tooltip';
import { useArmedPress } from '../../ui/hooks/use-armed-press';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { LiveText } from '../../ui/live-text';
import { UpdateChip } from '../dialog/update-chip';
import { useUpdateNotice } from '../dialog/update-notice';
import { MeterSection } from '../meter/meter-section';
import { useDamageMeter } from '../meter/use-damage-meter';
import { useMeterToggle } from '../meter/use-meter-toggle';
import { ExpandedSection } from './expanded-section';
import { toggleTimersScreen, useShownTimerCategory } from './panel-screens';
import {
  ActivitiesButton,
  BuffTimersButton,
  GuidePathButton,
  NotificationsButton,
  ToolbarButton,
  ToolbarMeterButton,
  ToolbarPanelButton,
} from './toolbar-buttons';
import { ToolbarRow, ToolbarSurface } from './toolbar-row';

const EXPANDED_WIDTH = 380;

const METER_FAILURES = {
  show: 'Could not show the meter. Open Vantor to reconnect.',
  hide: 'Could not hide the meter. Try again.',
};

const toolbarPosition = storedPosition('bv-overlay:toolbar-position');

/** Below this much room, a tooltip would open beyond the display. */
const TIP_ROOM_PX = 48;

/**
 * How much wider the toolbar is for what slides out on hover, which must not push aside what the
 * pointer is on its way to. A panel or a meter may be wider than the row in any case.
 */
function hoverWidening(scale: number) {
  const fold = document.querySelector('[data-toolbar-fold]');
  const toolbar = fold?.closest('section');
  const chrome = fold?.querySelector('[data-hud-chrome]');
  if (!fold || !toolbar || !chrome) return 0;
  const parts = Array.from(toolbar.children, (part) => (part as HTMLElement).style.width);
  const widest = Math.max(...parts.map((width) => Number.parseFloat(width) || 0)) * scale;
  const { right, width: unfolded } = fold.getBoundingClientRect();
  const row = right - toolbar.getBoundingClientRect().left;
  return Math.min(Math.max(row - widest, 0), chrome.getBoundingClientRect().width, unfolded);
}

function useKeys() {
  const status = useOverlayStatus();
  return (name: Hotkey) => shortcutLabels(name, status, window.bvOverlay.platform).join(' + ');
}

const openCharacter = () => window.bvOverlay.openInApp({ kind: 'character' });

interface ToolbarWidgetProps {
  /** Null while the backend has not accepted this page yet. */
  connectedUserId: string | null;
  meterDock: HudAppearance['meterDock'];
}

/** The small bar over the game, from which everything else of the overlay is reached. */
export function ToolbarWidget({ connectedUserId, meterDock }: ToolbarWidgetProps) {
  const status = useOverlayStatus();
  const { settings, runningGame } = status;
  const { damageMeter: meterOffered } = useGameFeatures();
  const phase = usePanelPhase();
  const hidden = useToolbarHidden();
  const { appearance, changeAppearance } = useHudAppearance(TOOLBAR_APPEARANCE_KEY);
  const damageMeter = useDamageMeter(meterDock === 'docked');
  const { shown: meterShown, inCombat, autoHide } = damageMeter;
  const { reveal } = autoHide;
  const { notice } = useUpdateNotice(inCombat);
  const meterToggle = useMeterToggle(meterShown);

  const meterHere = meterDock === 'docked' && meterShown;
  const meterAvailable = meterOffered && (damageMeter.meter.available || meterShown);
  const visible = settings.mode !== 'off' && ((status.visible && !hidden) || meterHere);
  const expanded = phase !== 'closed';
  const collapsed = appearance.collapsed && phase !== 'open' && phase !== 'opening';

  const scale = useOverlayScale('toolbar');
  const placement = useHudPlacement({
    widget: 'toolbar',
    position: toolbarPosition,
    visible,
    defaultPoint: (display, size) => ({
      x: (display.width - size.width + hoverWidening(scale)) / 2,
      y: 0,
    }),
    meterDocked: meterHere,
  });

  // Switching off a meter that has hidden itself brings it back, but this one goes for good.
  useMountEffect(() => followToolbarHidden((nowHidden) => nowHidden && reveal()));
  const hide = useCallback(async () => {
    hideWidget();
    if (!meterHere) return;
    reveal();
    window.bvOverlay.hideAion2Meter().catch(() => {});
  }, [meterHere, reveal]);
  if (!visible) return null;

  function toggleCollapsed() {
    if (!collapsed) closePanel();
    changeAppearance({ collapsed: !collapsed });
  }

  const bar = (
    <ToolbarSurface
      ref={placement.ref}
      {...placement.dragHandlers}
      className="fixed top-0 left-0"
      style={{
        zoom: placement.scale,
        maxWidth: placement.maxSize.width,
        maxHeight: placement.maxSize.height,
        background: expanded ? OVERLAY_PANEL_SURFACE : hudSurface(appearance.opacity),
        ...flushOutline(placement.edges),
      }}
    >
      <ToolbarRow
        collapsed={collapsed}
        update={notice}
        onToggle={toggleCollapsed}
        onMoveKey={placement.nudge}
      >
        <ToolbarControls
          connectedUserId={connectedUserId}
          meterAvailable={meterAvailable}
          meterShown={meterShown}
          meterPending={meterToggle.pending}
          inCombat={inCombat}
          onToggleMeter={meterToggle.toggle}
          onHide={hide}
        />
      </ToolbarRow>
      <LiveText data-dense-type="" className="px-2 py-1 text-warning text-xs">
        {meterToggle.failed && METER_FAILURES[meterToggle.failed]}
      </LiveText>
      {meterHere && !collapsed && !autoHide.hidden && (
        <MeterSection damageMeter={damageMeter} dock="docked" onResize={placement.stay} />
      )}
      {phase !== 'closed' && (
        <div
          className="flex min-h-0 min-w-full cursor-default flex-col"
          style={{ width: EXPANDED_WIDTH }}
        >
          <ExpandedSection
            phase={phase}
            connectedUserId={connectedUserId}
            runningGame={runningGame}
            partyOnScreen={settings.showParty}
          />
        </div>
      )}
    </ToolbarSurface>
  );
  return <SystemTips value={!expanded && placement.roomBelow < TIP_ROOM_PX}>{bar}</SystemTips>;
}

interface ToolbarControlsProps {
  connectedUserId: string | null;
  meterAvailable: boolean;
  meterShown: boolean;
  /** The meter is about to be shown or hidden. */
  meterPending: boolean;
  inCombat: boolean;
  onToggleMeter: () => void;
  onHide: () => Promise<void>;
}

/** What folds away behind the logo. A docked meter would draw it again with every figure. */
const ToolbarControls = memo(function ToolbarControls({
  connectedUserId,
  meterAvailable,
  meterShown,
  meterPending,
  inCombat,
  onToggleMeter,
  onHide,
}: ToolbarControlsProps) {
  const { farmingOpen } = useOverlayStatus();
  const keys = useKeys();
  const { eventTimers, farming, guides } = useGameFeatures();
  const expanded = usePanelPhase() !== 'closed';
  const shownCategory = useShownTimerCategory();
  return (
    <>
      {eventTimers && <EventTimerChips expanded={shownCategory} onToggle={toggleTimersScreen} />}
      {connectedUserId && (
        <>
          <NotificationsButton />
          <ActivitiesButton />
        </>
      )}
      {meterAvailable && (
        <ToolbarMeterButton
          shown={meterShown}
          hotkey={keys('meterHotkey')}
          disabled={meterPending}
          onClick={onToggleMeter}
        />
      )}
      {farming && connectedUserId && <FarmingButton open={farmingOpen} />}
      {meterAvailable && (
        <>
          <FightsButton />
          <BuffTimersButton />
        </>
      )}
      {guides && connectedUserId && <GuidePathButton accountId={connectedUserId} />}
      <ToolbarPanelButton expanded={expanded} hotkey={keys('hotkey')} />
      {connectedUserId && (
        <CharacterLinkChip accountId={connectedUserId} inCombat={inCombat} onOpen={openCharacter} />
      )}
      <UpdateChip inCombat={inCombat} />
      {/* The open panel would widen with it, under a pointer that is about to press something. */}
      <HoverChrome reveal="widget" style={expanded ? { width: 'var(--reveal-width)' } : undefined}>
        <SettingsButton />
        <HideButton onHide={onHide} />
      </HoverChrome>
    </>
  );
});

function FarmingButton({ open }: { open: boolean }) {
  const { petHunting } = useGameFeatures();
  const keys = useKeys();
  const petKeys = petHunting && keys('petHuntingHotkey');
  const sessionKeys = keys('farmingHotkey');
  const action = open ? 'Hide' : 'Show';
  const tips = [
    `${action} Farming and pets`,
    petKeys && `Pets ${petKeys}`,
    sessionKeys && `Session ${sessionKeys}`,
  ];
  return (
    <ToolbarButton
      label={`${action} Farming`}
      tip={tips.filter(Boolean).join(' · ')}
      on={open}
      onClick={() => window.bvOverlay.toggleFarming()}
    >
      <Coins />
    </ToolbarButton>
  );
}

function SettingsButton() {
  return (
    <ToolbarButton
      label="Toolbar settings"
      aria-haspopup="dialog"
      aria-expanded={useOverlayDialogOpen()}
      onClick={() => showOverlayDialog({ tab: 'settings', category: 'toolbar' })}
    >
      <Settings />
    </ToolbarButton>
  );
}

/** Hides the toolbar on a second press, once it has said how the toolbar comes back. */
function HideButton({ onHide }: { onHide: () => Promise<void> }) {
  const { hotkeyAvailable } = useOverlayStatus();
  const keys = useKeys();
  const { phase, press } = useArmedPress(onHide);
  const hint = hotkeyAvailable
    ? `Hide · ${keys('hotkey')} brings it back`
    : 'Hide · Settings, Toolbar brings it back';
  const armed = phase === 'armed';
  return (
    <Tip content={hint}>
      <button
        type="button"
        aria-label="Hide toolbar"
        data-hide={phase}
        className={
          armed
            ? 'h-5 whitespace-nowrap rounded-full bg-warning/20 px-2 font-semibold text-2xs text-warning'
            : cn(CHROME_BUTTON, 'text-muted')
        }
        onClick={press}
      >
        {armed ? hint : <X className="size-3.5" />}
      </button>
    </Tip>
  );
}
