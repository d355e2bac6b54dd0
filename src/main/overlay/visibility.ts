import { hudStepsAside } from '@/main/overlay/input/overlay-topmost';
import { showOverlayWindow } from '@/main/overlay/windows/widget-window';
import { hasLivePage, sendToPage } from '@/main/system/page-push';
import type { GuideDrawing } from '@/shared/aion2-guides/snapshot';
import type { PushChannel, Pushes } from '@/shared/channels';
import {
  gameFeatures,
  isTimerGroup,
  type OverlayStatus,
  type OverlayWidget,
} from '@/shared/overlay/overlay';
import {
  type ApplyOptions,
  type OverlayOperations,
  type OverlayState,
  orderedWidgets,
  overlayWindows,
  type VisibilityOperations,
  windowName,
} from './overlay-state';

/** What the stage draws as well. */
const STAGE_CHANNELS: PushChannel[] = ['guide:character-observation', 'aion2:field-boss-map'];

/** Decides what is on screen, and tells the pages how things stand. */
export function createVisibility(
  state: OverlayState,
  operations: OverlayOperations,
): VisibilityOperations {
  const { options, widgets } = state;
  let publishedStatus = '';
  let sentPreview: GuideDrawing | null = null;

  const isOff = () => state.settings.mode === 'off';
  const visibleWindows = () => overlayWindows(state).filter((window) => window.isVisible());

  function meterWanted() {
    return state.meterEnabled && !isOff() && gameFeatures(state.game?.id ?? null).damageMeter;
  }

  function meterDetachedFromPanel() {
    return Boolean(widgets.get('toolbar')?.inGame) && !state.panelHold && !state.panelOpen;
  }

  const meterInToolbar = () => state.meterDocked && !meterDetachedFromPanel();

  function steppedAside() {
    return hudStepsAside(operations.foregroundKind(), state.settings.onlyAboveGame);
  }

  function shouldShow() {
    if (state.panelHold) return true;
    if (operations.startingUp() || steppedAside()) return false;
    if (meterWanted() || state.settings.mode === 'always') return true;
    return state.settings.mode === 'playing' && state.game !== null;
  }

  function toolbarAllowed() {
    if (isOff()) return false;
    if (!widgets.get('toolbar')?.inGame) return shouldShow();
    return Boolean(state.inGamePanel?.focused) && (state.panelHold || state.panelOpen);
  }

  /** Whether each widget may show; the widgets themselves know if they have anything to show. */
  function allowances() {
    const aside = steppedAside();
    const overGame = !aside && !operations.startingUp();
    const meter = meterWanted() && overGame;
    const allowed: Partial<Record<OverlayWidget, boolean>> = {
      toolbar: toolbarAllowed(),
      meter: meter && !meterInToolbar(),
      farming: state.farmingOpen && operations.farmingWanted() && overGame,
      fights: !isOff() && state.fightsOpen,
      tools: !isOff() && !aside && options.sessionUser() !== null && operations.toolWanted(),
    };
    return (id: OverlayWidget) => allowed[id] ?? ((id === 'hps' || isTimerGroup(id)) && meter);
  }

  /** A page that loads asks for the preview by itself. */
  function sendPreview() {
    const preview = state.game ? null : state.guidePreview;
    if (preview === sentPreview) return;
    sentPreview = preview;
    sendToPage(state.stage, 'guide:preview', preview);
  }

  function applyStage() {
    const { stage, guidePreview } = state;
    if (!hasLivePage(stage)) return;
    const previews = Boolean(guidePreview?.visible) && !state.game;
    const shows = previews || (state.hasContent && shouldShow());
    if (shows && stage.isVisible()) {
      operations.placeStage();
    } else if (shows) {
      state.pointerCaptured = false;
      operations.placeStage();
      operations.setMouseMode('forward');
      showOverlayWindow(stage);
      sendToPage(stage, 'overlay:shown');
    } else if (stage.isVisible()) {
      stage.hide();
      state.pointerCaptured = false;
      operations.setMouseMode('ignore');
    }
  }

  function apply({ focusOnShow = true, reorder = null }: ApplyOptions = {}) {
    operations.openWindows();
    if (!hasLivePage(state.stage)) {
      publishStatus();
      return;
    }
    const before = visibleWindows();
    sendPreview();
    const allowed = allowances();
    // The overlay comes back on the display where the player is now.
    if (before.length === 0) operations.fitDisplay();
    for (const widget of orderedWidgets(state)) widget.allow(allowed(widget.id), focusOnShow);
    operations.publishToolsHost();
    operations.catchUpFeeds();
    if (!allowed('toolbar') && (state.panelOpen || state.panelHold)) operations.closePanel();
    applyStage();
    operations.applyTopmost();
    const appeared = visibleWindows().some((window) => !before.includes(window));
    if (appeared) restoreWindowOrder('shown');
    else if (reorder) restoreWindowOrder(reorder);
    publishStatus();
  }

  /** Each raised window ends above those before it: the stage lowest, the tools highest. */
  function restoreWindowOrder(reason: string) {
    if (process.platform !== 'win32') return;
    const toolbar = widgets.get('toolbar');
    const inGame = toolbar?.inGame ? toolbar.window : null;
    const windows = visibleWindows().filter((window) => window !== inGame);
    if (windows.length === 0) return;
    operations.readForeground();
    const foreground = operations.foregroundKind();
    const raised = windows.filter((window) => operations.wantsTop(window, foreground));
    for (const window of windows) {
      if (!raised.includes(window)) {
        operations.demote(window);
        continue;
      }
      window.setAlwaysOnTop(true, 'screen-saver');
      window.moveTop();
      state.topmost.set(window, true);
    }
    options.log('overlay-window-order', {
      reason,
      windows: raised.map((window) => windowName(state, window.webContents.id)),
      behind: windows.length - raised.length,
      foreground,
      game: state.game?.id ?? null,
    });
  }

  function status(): OverlayStatus {
    const hotkeys = operations.hotkeyStatus();
    return {
      meterDetachedFromPanel: meterDetachedFromPanel(),
      alertsArranging: state.alertsArranging,
      dialogRequest: state.dialogRequest,
      fightsOpen: state.fightsOpen,
      farmingOpen: state.farmingOpen,
      timersArranging: state.timersArranging,
      farmingTab: state.farmingTab,
      ...hotkeys,
      gamePresence: operations.gamePresence(),
      runningGame: state.game?.label ?? null,
      runningGameId: state.game?.id ?? null,
      settings: state.settings,
      visible: shouldShow(),
    };
  }

  function publishStatus(force = false) {
    const now = status();
    const text = JSON.stringify(now);
    if (!force && text === publishedStatus) return;
    publishedStatus = text;
    for (const window of [...overlayWindows(state), options.mainWindow()])
      sendToPage(window, 'overlay:status', now);
  }

  function tellWidgets<Channel extends PushChannel>(channel: Channel, ...payload: Pushes[Channel]) {
    for (const id of ['meter', 'toolbar', 'fights'] as const)
      widgets.get(id)?.send(channel, ...payload);
    if (STAGE_CHANNELS.includes(channel)) sendToPage(state.stage, channel, ...payload);
  }

  return {
    apply,
    shouldShow,
    steppedAside,
    status,
    publishStatus,
    restoreWindowOrder,
    meterWanted,
    meterDetachedFromPanel,
    tellWidgets,

    showMeter(enabled) {
      state.meterEnabled = enabled;
      apply();
    },

    meterVisible() {
      const shownIn = meterInToolbar() ? 'toolbar' : 'meter';
      return meterWanted() && Boolean(widgets.get(shownIn)?.visible());
    },

    publishGuidePreview(drawing) {
      state.guidePreview = drawing;
      operations.fitDisplay();
      apply();
    },

    publishHiddenCube: (sighting) => sendToPage(state.stage, 'aion2:hidden-cube', sighting),
  };
}
