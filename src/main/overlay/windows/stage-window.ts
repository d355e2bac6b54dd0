import { BrowserWindow, screen } from 'electron';
import {
  type OverlayOperations,
  type OverlayState,
  orderedWidgets,
  type WidgetEvents,
  type WindowOperations,
} from '@/main/overlay/overlay-state';
import { hasLivePage } from '@/main/system/page-push';
import { isTimerGroup, type OverlayWidget } from '@/shared/overlay/overlay';
import { loadOverlayPage } from './overlay-page';
import { overlayWindowOptions, raiseAboveGames, WidgetWindow } from './widget-window';

/** Makes and ends the overlay's windows: the stage, as large as a display, and the widgets. */
export function createWindows(
  state: OverlayState,
  operations: OverlayOperations,
): WindowOperations {
  const { options, widgets } = state;

  function resetStage() {
    state.hasContent = false;
    state.pointerCaptured = false;
    operations.forgetStageViewport();
    operations.apply();
    // A stage that stays must not keep the mouse from the game for a page that is gone.
    if (hasLivePage(state.stage) && state.stage.isVisible()) operations.applyMouseMode();
  }

  function createStage() {
    const look = overlayWindowOptions(options.preloadPath);
    const stage = new BrowserWindow({
      ...look,
      // Alerts sound without anybody having touched the page.
      webPreferences: { ...look.webPreferences, autoplayPolicy: 'no-user-gesture-required' },
      ...screen.getPrimaryDisplay().bounds,
      title: '',
    });
    state.stage = stage;
    state.mouseMode = 'ignore';
    raiseAboveGames(stage);
    stage.setIgnoreMouseEvents(true);
    stage.on('closed', () => {
      if (state.stage === stage) operations.stop();
    });
    loadOverlayPage(stage, options, null, {
      left: resetStage,
      loaded() {
        resetStage();
        operations.publishStatus(true);
      },
      gone() {
        resetStage();
        operations.setMouseMode('ignore');
        stage.hide();
      },
    });
  }

  function createWidget(id: OverlayWidget, { load, gone, switchable }: WidgetEvents = {}) {
    const widget = new WidgetWindow(id, {
      preloadPath: options.preloadPath,
      pages: options.pages,
      switchable,
      onLoad() {
        load?.();
        operations.apply();
        operations.publishStatus(true);
        operations.restoreMeter(id);
      },
      onGone: () => gone?.(),
      onShown: () => operations.widgetShown(id),
    });
    widgets.set(id, widget);
    widget.setDisplay(
      screen.getPrimaryDisplay().bounds,
      screen.getAllDisplays().map(({ bounds }) => bounds),
    );
    return widget;
  }

  function destroyWidget(id: OverlayWidget) {
    const widget = widgets.get(id);
    widgets.delete(id);
    widget?.destroy();
  }

  function closeArranging(mode: 'timersArranging' | 'alertsArranging') {
    if (!state[mode]) return;
    state[mode] = false;
    operations.publishStatus();
  }

  function leaveToolbar() {
    state.meterDocked = false;
    operations.closePanel();
  }

  return {
    createWidget,
    destroyWidget,

    openWindows() {
      if (!state.started) return;
      if (!state.stage) {
        // Every page costs some 30 MB, so there is none before there is something to draw over.
        if (!operations.shouldShow() && !state.fightsOpen && !state.guidePreview?.visible) return;
        createStage();
        createWidget('toolbar', { load: leaveToolbar, gone: leaveToolbar });
        createWidget('meter');
        operations.refreshInGamePanel();
      }
      if (state.fightsOpen && !widgets.has('fights'))
        createWidget('fights', { gone: operations.closeDialog, switchable: true });
      if (state.farmingOpen && !widgets.has('farming'))
        createWidget('farming', { gone: operations.closeFarming });
    },

    destroyWindows() {
      operations.setMouseMode('ignore');
      for (const { id } of orderedWidgets(state)) destroyWidget(id);
      const { stage } = state;
      // Its end would stop the overlay, which is what happens already.
      state.stage = null;
      if (stage && !stage.isDestroyed()) stage.destroy();
      closeArranging('timersArranging');
    },

    setHealingWindow(open) {
      if (open === widgets.has('hps') || !hasLivePage(state.stage)) return;
      if (open) createWidget('hps');
      else destroyWidget('hps');
      operations.apply();
    },

    setTimerWindows(groups) {
      if (!hasLivePage(state.stage)) return;
      for (const id of [...widgets.keys()].filter(isTimerGroup))
        if (!groups.includes(id)) destroyWidget(id);
      for (const group of groups) if (!widgets.has(group)) createWidget(group);
      if (groups.length === 0) closeArranging('timersArranging');
      operations.apply();
    },

    closeTimersArrange: () => closeArranging('timersArranging'),
    closeAlertsArrange: () => closeArranging('alertsArranging'),
  };
}
