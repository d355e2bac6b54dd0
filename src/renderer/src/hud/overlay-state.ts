import { useMemo } from 'react';
import {
  DEFAULT_OVERLAY_SETTINGS,
  type DisplayRect,
  gameFeatures,
  type OverlayStatus,
  type OverlayViewport,
  type OverlayWidget,
} from '@/shared/overlay/overlay';
import { NO_DIALOG_REQUEST, type OverlayDialogDestination } from '@/shared/overlay/overlay-dialog';
import { displayUnder, sameBounds, viewportDisplays } from '@/shared/overlay/overlay-displays';
import { hotkeysAvailable } from '@/shared/overlay/overlay-hotkey';
import { externalValue } from '../ui/hooks/external-value';
import { followState } from '../ui/hooks/follow-state';
import { together } from '../ui/hooks/together';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { useStore, useStorePart } from '../ui/hooks/use-store';
import {
  forgetHitRects,
  forgetPointerCapture,
  pointerPassedOn,
  recheckPointer,
  resetPointer,
} from './pointer-capture';
import { followToolbarHidden, setToolbarHidden } from './use-toolbar-hidden';

/** Holds until the main process has told how things are. */
const UNKNOWN_STATUS: OverlayStatus = {
  visible: false,
  settings: DEFAULT_OVERLAY_SETTINGS,
  runningGame: null,
  runningGameId: null,
  gamePresence: { available: false, runningGameId: null, warcraftForever: 'unknown' },
  dialogRequest: NO_DIALOG_REQUEST,
  fightsOpen: false,
  farmingOpen: false,
  farmingTab: 'session',
  alertsArranging: false,
  timersArranging: false,
  meterDetachedFromPanel: false,
  ...hotkeysAvailable(() => null),
  hotkeyAvailable: true,
  appHotkeyAvailable: true,
  petHuntingHotkeyAvailable: true,
  panelToggleCommand: null,
};

export const overlayStatus = externalValue(UNKNOWN_STATUS);
const overlayViewport = externalValue<OverlayViewport | null>(null);

function receiveStatus(status: OverlayStatus) {
  overlayStatus.set(status);
  if (status.visible) return;
  pointerPassedOn();
  panelPhase.set('closed');
}

/** Mirrors in this page what the main process decides, until it is stopped. */
export function followOverlayStatus(): () => void {
  const bridge = window.bvOverlay;
  return together([
    followState(bridge.getStatus, bridge.onStatus, receiveStatus, (cause) =>
      console.warn('[overlay] status unavailable', cause),
    ),
    followState(bridge.getViewport, bridge.onViewport, overlayViewport.set),
    bridge.onShown(resetPointer),
    bridge.onInputReset(resetPointer),
    bridge.onClosePanel(closePanel),
  ]);
}

export function useOverlayStatus() {
  return useStore(overlayStatus);
}

/** What the overlay offers for the game that runs. */
export function useGameFeatures() {
  const runningGameId = useStorePart(overlayStatus, (status) => status.runningGameId);
  return useMemo(() => gameFeatures(runningGameId), [runningGameId]);
}

export function useOverlayDialogOpen() {
  return useStorePart(overlayStatus, ({ fightsOpen }) => fightsOpen);
}

export function useOverlayDialogRequest() {
  return useStorePart(overlayStatus, ({ dialogRequest }) => dialogRequest ?? NO_DIALOG_REQUEST);
}

/** The dialog is a window of its own: it opens once the main process has heard of it. */
export function showOverlayDialog(destination: OverlayDialogDestination) {
  window.bvOverlay.showFights(destination);
}

export function hideOverlayDialog() {
  window.bvOverlay.hideFights();
}

/** Null until the main process has told this window where it lies. */
export function useOverlayViewport() {
  return useStore(overlayViewport);
}

/** The same for code outside of components. */
export const knownViewport: Pick<typeof overlayViewport, 'current' | 'subscribe'> = overlayViewport;

/** The viewport, or the page's screen as long as it is unknown. */
export function currentViewport(): OverlayViewport {
  const { width, height } = window.screen;
  return overlayViewport.current() ?? { x: 0, y: 0, width, height };
}

/** The same for components. */
export function useCurrentViewport(): OverlayViewport {
  return useOverlayViewport() ?? currentViewport();
}

export type PanelPhase = 'closed' | 'opening' | 'open' | 'closing';

/** The panel tells when its transition is over; after these times it counts as over. */
const PANEL_SETTLE_MS = { opening: 400, closing: 300 };

export const panelPhase = externalValue<PanelPhase>('closed');
let panelSettling: ReturnType<typeof setTimeout> | undefined;

export function usePanelPhase() {
  return useStore(panelPhase);
}

function startPhase(phase: 'opening' | 'closing', finish: () => void) {
  panelPhase.set(phase);
  clearTimeout(panelSettling);
  panelSettling = setTimeout(finish, PANEL_SETTLE_MS[phase]);
}

const isOpening = () => panelPhase.current() === 'opening' || panelPhase.current() === 'open';

export function openPanel() {
  setToolbarHidden(false);
  if (isOpening()) return;
  startPhase('opening', finishPanelOpen);
  window.bvOverlay.setPanelOpen(true);
}

export function closePanel() {
  if (isOpening()) startPhase('closing', finishPanelClose);
}

export function togglePanel() {
  if (isOpening()) closePanel();
  else openPanel();
}

export function finishPanelOpen() {
  if (panelPhase.current() === 'opening') panelPhase.set('open');
}

export function finishPanelClose() {
  if (panelPhase.current() !== 'closing') return;
  clearTimeout(panelSettling);
  // Nothing of the toolbar should have the keyboard next: the player goes back to the game.
  (document.activeElement as HTMLElement | null)?.blur();
  panelPhase.set('closed');
  window.bvOverlay.setPanelOpen(false);
  forgetPointerCapture();
}

export function hideWidget() {
  closePanel();
  setToolbarHidden(true);
}

// Another window can hide the toolbar too.
followToolbarHidden((hidden) => {
  if (hidden) closePanel();
});

const followedCharacterId = externalValue<string | null>(null);

export function currentFollowedCharacterId() {
  return followedCharacterId.current();
}

/** Tells the code outside of components whom the player follows. Rebuild it for another character. */
export function PublishFollowedCharacter({ characterId }: { characterId: string }) {
  useMountEffect(() => {
    followedCharacterId.set(characterId);
    return () => followedCharacterId.set(null);
  });
  return null;
}

let presences = 0;

function countPresence(change: 1 | -1) {
  presences += change;
  forgetHitRects();
  window.bvOverlay.setPresence({ content: presences > 0 });
}

/** Stands beside whatever the stage shows: the stage's window is only there while something is. */
export function OverlayPresence() {
  useMountEffect(() => {
    countPresence(1);
    return () => {
      countPresence(-1);
      // What is going still lies under the pointer.
      setTimeout(recheckPointer);
    };
  });
  return null;
}

/** Where this window's widget lies, measured from the top left corner of its home display. */
export const widgetRect = externalValue<DisplayRect | null>(null);
const widgetDisplay = externalValue<DisplayRect | null>(null);
let toldRect: DisplayRect | null = null;
let toldMeterDocked = false;

function sameRect(one: DisplayRect | null, other: DisplayRect | null) {
  return one && other ? sameBounds(one, other) : one === other;
}

/** Notes on which display the widget has come to rest. */
export function settleWidget(rect: DisplayRect | null) {
  const display = rect && displayUnder(rect, viewportDisplays(currentViewport()));
  if (!sameRect(display, widgetDisplay.current())) widgetDisplay.set(display);
}

/** The display that this window's widget has to fit, which may be another than its home display. */
export function useWidgetDisplay(): Pick<DisplayRect, 'width' | 'height'> {
  const home = useCurrentViewport();
  return useStore(widgetDisplay) ?? home;
}

/**
 * Has the main process show the window there; with no rectangle it hides the window. With more room,
 * the window is larger than what it shows.
 */
export function placeWidget(
  widget: OverlayWidget,
  rect: DisplayRect | null,
  docked = false,
  room = rect,
) {
  if (!sameRect(rect, widgetRect.current())) widgetRect.set(rect);
  const meterDocked = rect !== null && docked;
  if (meterDocked === toldMeterDocked && sameRect(room, toldRect)) return;
  toldRect = room;
  toldMeterDocked = meterDocked;
  window.bvOverlay.placeWidget({ widget, rect: room, meterDocked });
}
