import { runningApps } from '@/main/games/running-games';
import type { AppDestination } from '@/shared/app-destination';
import type { OverlayWidget } from '@/shared/overlay/overlay';
import { FIGHTS_DESTINATION } from '@/shared/overlay/overlay-dialog';
import type { OverlayParts } from './overlay-parts';
import { shownPreview } from './screen-plan';

/** Destinations that a page offers by itself; all others come from an alert. */
const OWN_DESTINATIONS: AppDestination['kind'][] = ['overlay-settings', 'account', 'addons'];

/** Answers the pages, once for the life of the process. */
export function registerIpc(parts: OverlayParts): void {
  const { handle, receive } = parts.options.channels;
  const { options, facts, windows, status, updateSettings, hotkeys, input } = parts;
  const { panel, dialog, toggleFarming, tools, systemAlerts } = parts;

  /** The widget that a message names, if its own page sent it. */
  function ownWidget(id: OverlayWidget, pageId: number) {
    const widget = windows.widget(id);
    return widget?.senderId() === pageId ? widget : null;
  }

  handle('overlay:get-status', status);
  handle('overlay:pointer-inside', ({ sender }) => input.pointerInside(sender.id));
  handle('overlay:get-viewport', ({ sender }) => {
    const name = windows.nameOf(sender.id);
    return (name && windows.get(name)?.viewport()) ?? null;
  });
  handle('overlay:update-settings', (_event, settings) => updateSettings(settings));
  handle('overlay:running-apps', () => runningApps());

  receive('overlay:hotkey-recording', ({ sender }, recording) =>
    hotkeys.setRecording(recording, sender),
  );
  receive('overlay:pointer-report', ({ sender }, report) => input.logPointer(sender.id, report));
  receive('overlay:pointer-seen', ({ sender }) => input.pointerSeen(sender.id));
  receive('overlay:input-lost', ({ sender }) => input.pressesLost(sender.id));
  receive('overlay:pointer-capture', (_event, pointerCaptured) =>
    facts.change({ pointerCaptured }),
  );

  handle('guide:preview-get', () => shownPreview(facts.now()));
  receive('overlay:presence', (_event, { content }) => facts.change({ stageContent: content }));
  receive('overlay:inbox-followed', (_event, inboxBefore) => facts.change({ inboxBefore }));
  receive('overlay:widget-rect', ({ sender }, { widget: id, rect, meterDocked }) => {
    const widget = ownWidget(id, sender.id);
    if (!widget) return;
    widget.report(rect);
    if (id === 'toolbar' && meterDocked !== facts.now().meterDocked) facts.change({ meterDocked });
  });
  receive('overlay:widget-drag', ({ sender }, { widget, grab }) =>
    ownWidget(widget, sender.id)?.drag(grab),
  );

  receive('overlay:panel-open', (_event, open) => panel.setOpen(open));
  handle('overlay:system-alert', ({ sender }, alert) => {
    const { inboxBefore } = facts.now();
    const isNews = inboxBefore !== null && !inboxBefore.includes(alert.notificationId);
    // The stage's page tells of the same news.
    if (isNews && windows.nameOf(sender.id) !== 'stage') return false;
    return systemAlerts.show(alert);
  });
  receive('overlay:open-in-app', (_event, destination) => {
    if (!OWN_DESTINATIONS.includes(destination.kind))
      options.recordFeatureUse({ feature: 'overlay_alert', action: 'opened_in_app' });
    options.openInApp(destination);
  });
  receive('overlay:fights-show', (_event, destination = FIGHTS_DESTINATION) =>
    dialog.open(destination),
  );
  receive('overlay:fights-hide', () => facts.change({ dialogOpen: false }));

  receive('overlay:timer-windows', (_event, timerWindows) =>
    facts.change({
      timerWindows,
      timersArranging: timerWindows.length > 0 && facts.now().timersArranging,
    }),
  );
  receive('overlay:timers-arrange', (_event, timersArranging) => facts.change({ timersArranging }));
  receive('overlay:alerts-arrange', (_event, alertsArranging) => facts.change({ alertsArranging }));
  receive('overlay:healing-window', (_event, healingWindow) => facts.change({ healingWindow }));
  receive('overlay:farming-toggle', () => toggleFarming());
  receive('overlay:farming-hide', () => facts.change({ farmingOpen: false }));
  receive('overlay:farming-tab', (_event, farmingTab) => facts.change({ farmingTab }));

  handle('overlay:tools-host-get', tools.host);
  handle('overlay:tools-opacity', (_event, toolsOpacity) => {
    updateSettings({ toolsOpacity });
    return tools.host();
  });
  receive('overlay:tools-text-scale', (_event, scale) => tools.setTextScale(scale));
  receive('overlay:tools-context', (_event, toolsGame) => facts.change({ toolsGame }));
  handle('overlay:tools-open', ({ sender }, path) => {
    const fromClosedPanel = ownWidget('toolbar', sender.id) && !facts.now().panelOpen;
    return !fromClosedPanel && tools.open(path);
  });
  receive('overlay:tools-close', () => facts.change({ toolOpen: false }));
  handle('overlay:tools-status', ({ sender }) => {
    // The toolbar asks for this last of all, when its panel can open.
    if (ownWidget('toolbar', sender.id)) facts.change({ panelReady: true });
    return tools.status();
  });
  receive('overlay:tools-show', (_event, path, rect) => tools.show(path, rect));
  receive('overlay:tools-place', (_event, rect) => tools.place(rect));
  receive('overlay:tools-hide', () => tools.hide());
}
