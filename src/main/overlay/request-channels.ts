import { runningApps } from '@/main/overlay/games/running-games';
import { hasLivePage } from '@/main/system/page-push';
import type { AppDestination } from '@/shared/app-destination';
import type { OverlayWidget } from '@/shared/overlay/overlay';
import { FIGHTS_DESTINATION } from '@/shared/overlay/overlay-dialog';
import { type OverlayOperations, type OverlayState, orderedWidgets } from './overlay-state';

/** Destinations that a page offers by itself; all others come from an alert. */
const OWN_DESTINATIONS: AppDestination['kind'][] = ['overlay-settings', 'account', 'addons'];

/** Answers the pages, once for the life of the process. */
export function registerIpc(state: OverlayState, operations: OverlayOperations): void {
  const { options, widgets } = state;
  const { handle, receive } = options.channels;

  /** The widget that a message names, if its own page sent it. */
  function ownWidget(id: OverlayWidget, pageId: number) {
    const widget = widgets.get(id);
    return widget?.senderId() === pageId ? widget : null;
  }

  handle('overlay:get-status', () => operations.status());
  handle('overlay:pointer-inside', ({ sender }) => operations.pointerInside(sender.id));
  handle('overlay:get-viewport', ({ sender }) => {
    const { stage } = state;
    if (hasLivePage(stage) && stage.webContents.id === sender.id) return operations.stageViewport();
    const widget = orderedWidgets(state).find((known) => known.senderId() === sender.id);
    return widget?.viewport() ?? null;
  });
  handle('overlay:update-settings', (_event, settings) => operations.updateSettings(settings));
  handle('overlay:running-apps', () => runningApps());

  receive('overlay:hotkey-recording', ({ sender }, recording) =>
    operations.setHotkeyRecording(recording, sender),
  );
  receive('overlay:pointer-report', ({ sender }, report) =>
    operations.logPointer(sender.id, report),
  );
  receive('overlay:pointer-seen', ({ sender }) => operations.pointerSeen(sender.id));
  receive('overlay:input-lost', ({ sender }) => operations.pressesLost(sender.id));
  receive('overlay:pointer-capture', (_event, capture) => {
    state.pointerCaptured = capture;
    if (hasLivePage(state.stage) && state.stage.isVisible()) operations.applyMouseMode();
  });

  handle('guide:preview-get', () => (state.game ? null : state.guidePreview));
  receive('overlay:presence', (_event, { content }) => {
    state.hasContent = content;
    operations.apply();
  });
  receive('overlay:widget-rect', ({ sender }, { widget: id, rect, meterDocked = false }) => {
    const widget = ownWidget(id, sender.id);
    if (!widget) return;
    widget.report(rect);
    if (id !== 'toolbar' || meterDocked === state.meterDocked) return;
    state.meterDocked = meterDocked;
    operations.apply();
  });
  receive('overlay:widget-drag', ({ sender }, { widget, grab }) =>
    ownWidget(widget, sender.id)?.drag(grab),
  );

  receive('overlay:panel-open', (_event, open) => operations.setPanelOpen(open));
  handle('overlay:system-alert', (_event, alert) => operations.showSystemAlert(alert));
  receive('overlay:open-in-app', (_event, destination) => {
    if (!OWN_DESTINATIONS.includes(destination.kind))
      options.recordFeatureUse({ feature: 'overlay_alert', action: 'opened_in_app' });
    options.openInApp(destination);
  });
  receive('overlay:fights-show', (_event, destination = FIGHTS_DESTINATION) =>
    operations.openDialog(destination),
  );
  receive('overlay:fights-hide', () => operations.closeDialog());

  receive('overlay:timer-windows', (_event, groups) => operations.setTimerWindows(groups));
  receive('overlay:timers-arrange', (_event, on) => {
    state.timersArranging = on;
    operations.publishStatus();
  });
  receive('overlay:alerts-arrange', (_event, on) => {
    if (on && state.settings.mode === 'off') return;
    state.alertsArranging = on;
    operations.publishStatus();
  });
  receive('overlay:healing-window', (_event, open) => operations.setHealingWindow(open));
  receive('overlay:farming-toggle', () => operations.toggleFarming());
  receive('overlay:farming-hide', () => operations.closeFarming());
  receive('overlay:farming-tab', (_event, tab) => operations.showFarmingTab(tab));

  handle('overlay:tools-host-get', () => operations.toolsHost());
  handle('overlay:tools-opacity', (_event, toolsOpacity) => {
    operations.updateSettings({ toolsOpacity });
    return operations.toolsHost();
  });
  receive('overlay:tools-text-scale', (_event, scale) => operations.setToolsTextScale(scale));
  receive('overlay:tools-context', (_event, gameSlug) => operations.setToolsContext(gameSlug));
  handle('overlay:tools-open', ({ sender }, path) => {
    const fromClosedPanel = ownWidget('toolbar', sender.id) && !state.panelOpen;
    return !fromClosedPanel && operations.openTool(path);
  });
  receive('overlay:tools-close', () => operations.closeTool());
  handle('overlay:tools-status', () => operations.toolsStatus());
  receive('overlay:tools-show', (_event, path, rect) => operations.showTool(path, rect));
  receive('overlay:tools-place', (_event, rect) => operations.placeTool(rect));
  receive('overlay:tools-hide', () => operations.hideTool());
}
