import { app, type BrowserWindow } from 'electron';
import {
  type ForegroundKind,
  type InputOperations,
  type OverlayOperations,
  type OverlayState,
  orderedWidgets,
  overlayWindows,
} from '@/main/overlay/overlay-state';
import { hasLivePage, sendToPage } from '@/main/system/page-push';
import {
  canObserveForegroundWindow,
  foregroundWindow,
  nativeHandle,
  placeBehind,
} from './foreground-window';
import { createInputWatch } from './input-watch';
import { gameHasKeyboard, hudStepsAside, staysOnTop } from './overlay-topmost';

const FOREGROUND_WATCH_MS = 250;
const WINDOW_ORDER_SETTLE_MS = 500;

/**
 * Keeps the overlay over the game and out of the way of everything else. Only Windows tells which
 * window has the keyboard; on other systems the overlay simply stays on top.
 */
export function createForegroundWatch(
  state: OverlayState,
  operations: OverlayOperations,
): InputOperations {
  const { options, widgets } = state;
  const { followPointer, retryRecoveries, ...pointer } = createInputWatch(state, operations);
  let orderTimer: NodeJS.Timeout | undefined;

  function foregroundKind(foreground = state.foreground): ForegroundKind {
    if (!foreground) return 'unknown';
    const { handle, processId } = foreground;
    if (state.game?.pids.includes(processId)) return 'game';
    if (processId !== process.pid) return 'other';
    const isOurs = (window: BrowserWindow) => nativeHandle(window) === handle;
    return overlayWindows(state).some(isOurs) ? 'overlay' : 'app';
  }

  function readForeground() {
    if (state.settings.mode !== 'off') state.foreground = foregroundWindow() ?? state.foreground;
  }

  function wantsTop(window: BrowserWindow, kind: ForegroundKind) {
    return staysOnTop(widgets.get('fights')?.window === window ? 'dialog' : 'hud', kind);
  }

  const isTopmost = (window: BrowserWindow) => state.topmost.get(window) ?? true;

  function demote(window: BrowserWindow) {
    if (isTopmost(window)) {
      window.setAlwaysOnTop(false);
      state.topmost.set(window, false);
    }
    if (state.foreground && window.isVisible()) placeBehind(window, state.foreground.handle);
  }

  function applyTopmost(moved = false) {
    const kind = foregroundKind();
    const toolbar = widgets.get('toolbar');
    const inGame = toolbar?.inGame ? toolbar.window : null;
    for (const window of overlayWindows(state)) {
      if (window === inGame) continue;
      const wanted = wantsTop(window, kind);
      if (wanted === isTopmost(window)) {
        // The window that it has to stay behind is another one now.
        if (moved && !wanted && window.isVisible()) demote(window);
      } else if (wanted) {
        window.setAlwaysOnTop(true, 'screen-saver');
        state.topmost.set(window, true);
      } else {
        demote(window);
      }
    }
  }

  function resetOverlayInput() {
    state.pointerCaptured = false;
    if (hasLivePage(state.stage) && state.stage.isVisible()) operations.applyMouseMode();
    for (const window of overlayWindows(state))
      if (window.isVisible()) sendToPage(window, 'overlay:input-reset');
  }

  function gameCameBack() {
    resetOverlayInput();
    retryRecoveries();
    operations.apply({ focusOnShow: false, reorder: 'game-foreground' });
    for (const widget of orderedWidgets(state)) widget.resumeInput();
    options.log('overlay-game-foreground', { active: true, game: state.game?.id ?? null });
  }

  /** Acts when another window came to the front; true when that is the game. */
  function watchForeground(): boolean {
    if (state.settings.mode === 'off') {
      state.foreground = null;
      state.handledForeground = null;
      return false;
    }
    const now = foregroundWindow();
    if (!now) return false;
    state.foreground = now;
    operations.followKeyboard();
    const { handledForeground: before } = state;
    if (before?.handle === now.handle && before.processId === now.processId) return false;

    state.handledForeground = now;
    const left = foregroundKind(before);
    const kind = foregroundKind(now);
    const { onlyAboveGame } = state.settings;
    applyTopmost(true);
    if (kind === 'game') {
      gameCameBack();
      return true;
    }
    if (hudStepsAside(left, onlyAboveGame) !== hudStepsAside(kind, onlyAboveGame))
      operations.apply({ focusOnShow: false });
    if (kind === 'other' && left !== 'other' && left !== 'unknown') {
      resetOverlayInput();
      options.log('overlay-game-foreground', { active: false, left, game: state.game?.id ?? null });
    }
    return false;
  }

  function restoreWindowOrderLater(reason: string) {
    clearTimeout(orderTimer);
    orderTimer = setTimeout(() => {
      if (!watchForeground()) operations.restoreWindowOrder(reason);
    }, WINDOW_ORDER_SETTLE_MS).unref();
  }

  return {
    ...pointer,
    readForeground,
    foregroundKind,
    gameHasKeyboard: () => gameHasKeyboard(foregroundKind()),
    wantsTop,
    applyTopmost,
    demote,
    resetOverlayInput,
    restoreWindowOrderLater,

    followInput() {
      const stopPointer = followPointer();
      const timer = canObserveForegroundWindow()
        ? setInterval(watchForeground, FOREGROUND_WATCH_MS).unref()
        : undefined;
      const appWindowBlurred = () => restoreWindowOrderLater('app-window-blur');
      app.on('browser-window-blur', appWindowBlurred);
      return () => {
        stopPointer();
        clearInterval(timer);
        clearTimeout(orderTimer);
        app.off('browser-window-blur', appWindowBlurred);
        state.foreground = null;
        state.handledForeground = null;
      };
    },

    widgetShown(id) {
      operations.restoreMeter(id);
      operations.logShown(id);
      const widget = widgets.get(id);
      if (!widget || widget.inGame) return;
      readForeground();
      if (!wantsTop(widget.window, foregroundKind())) demote(widget.window);
    },
  };
}
