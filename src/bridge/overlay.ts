import { contextBridge, type Rectangle } from 'electron';
import { COMPOSITOR_PLACEMENT_SWITCH } from '@/shared/overlay/compositor';
import type { WidgetDrag } from '@/shared/overlay/overlay-requests';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import { request, send, sendSwitch, subscribe } from './channel-methods';
import { followSessionPerformance } from './session-performance';
import { sharedMembers } from './shared-members';

/** Set where the compositor places a window; the overlay says so when it opens the window. */
function compositorPlacement(): 'hyprland' | 'region' | null {
  const placements = ['hyprland', 'region'] as const;
  return (
    placements.find((by) => process.argv.includes(`${COMPOSITOR_PLACEMENT_SWITCH}=${by}`)) ?? null
  );
}

/** All that the pages of the overlay's windows can ask of the system. */
export const bvOverlay = {
  ...sharedMembers,
  compositorPlacement: compositorPlacement(),

  getKnownSession: request('auth:known-session'),
  confirmAppUpdate: request('app-update:confirm-install'),
  guidePreview: request('guide:preview-get'),
  onGuidePreview: subscribe('guide:preview'),

  getAion2Pvp: request('aion2:pvp'),
  onAion2Pvp: subscribe('aion2:pvp'),
  commandAion2Pvp: request('aion2:pvp-command'),
  shareAion2Pvp: request('aion2:pvp-share'),
  revokeAion2Pvp: request('aion2:pvp-revoke'),
  nearbyMonsters: request('aion2:nearby-monsters'),
  ownTimers: request('aion2:own-timers'),
  onOwnTimers: subscribe('aion2:own-timers'),
  fieldBossMap: request('aion2:field-boss-map'),
  onFieldBossMap: subscribe('aion2:field-boss-map'),
  onHiddenCube: subscribe('aion2:hidden-cube'),
  farmingSession: request('aion2:farming'),
  commandFarming: request('aion2:farming-command'),
  farmingHistory: request('aion2:farming-history'),
  forgetFarmingSession: request('aion2:farming-forget'),
  ownDaevanion: request('aion2:own-daevanion'),

  reportMeterReading: send('aion2:hud-reading'),
  showAion2Meter: () => request('aion2:meter-show')(true),
  hideAion2Meter: () => request('aion2:meter-show')(false),
  resetAion2Meter: request('aion2:meter-reset'),
  restartAion2Meter: request('aion2:meter-restart'),

  openTool: request('overlay:tools-open'),
  closeTool: send('overlay:tools-close'),
  getToolsHost: request('overlay:tools-host-get'),
  setToolsOpacity: request('overlay:tools-opacity'),
  setToolsTextScale: send('overlay:tools-text-scale'),
  setToolsContext: send('overlay:tools-context'),
  dismissTools: send('overlay:tools-close'),
  onToolsHost: subscribe('overlay:tools-host'),
  showTools(path: string, rect?: Rectangle): void {
    if (rect) send('overlay:tools-show')(path, rect);
    else request('overlay:tools-open')(path).catch(() => {});
  },
  placeTools: send('overlay:tools-place'),
  hideTools: send('overlay:tools-hide'),
  toolsStatus: request('overlay:tools-status'),
  onToolsState: subscribe('overlay:tools-state'),

  hideFights: send('overlay:fights-hide'),
  toggleFarming: send('overlay:farming-toggle'),
  hideFarming: send('overlay:farming-hide'),
  showFarmingTab: send('overlay:farming-tab'),
  onFarmingReveal: subscribe('overlay:farming-reveal'),
  setTimerWindows: (groups: Iterable<TimerGroup>) => send('overlay:timer-windows')([...groups]),
  arrangeAlerts: sendSwitch('overlay:alerts-arrange'),
  arrangeTimers: sendSwitch('overlay:timers-arrange'),
  setHealingWindow: sendSwitch('overlay:healing-window'),
  dragWindow: (widget: WidgetDrag['widget'], grab: WidgetDrag['grab']) =>
    send('overlay:widget-drag')({ widget, grab }),
  onSessionChanged: subscribe('overlay:session-changed'),
  getStatus: request('overlay:get-status'),
  updateSettings: request('overlay:update-settings'),
  onStatus: subscribe('overlay:status'),
  onTogglePanel: subscribe('overlay:toggle-panel'),
  onTradeCode: subscribe('overlay:trade-code'),
  onClosePanel: subscribe('overlay:close-panel'),
  onShown: subscribe('overlay:shown'),
  onInputReset: subscribe('overlay:input-reset'),
  capturePointer: send('overlay:pointer-capture'),
  onCursor: subscribe('overlay:cursor'),
  setPanelOpen: send('overlay:panel-open'),
  setPresence: send('overlay:presence'),
  inboxFollowed: send('overlay:inbox-followed'),
  placeWidget: send('overlay:widget-rect'),
  reportPointer: send('overlay:pointer-report'),
  pointerSeen: send('overlay:pointer-seen'),
  reportInputLoss: send('overlay:input-lost'),
  pointerInside: request('overlay:pointer-inside'),
  getViewport: request('overlay:get-viewport'),
  onViewport: subscribe('overlay:viewport'),
  showSystemAlert: request('overlay:system-alert'),
  openInApp: send('overlay:open-in-app'),
  onAlertOpened: subscribe('overlay:alert-opened'),
};

contextBridge.exposeInMainWorld('bvOverlay', bvOverlay);
followSessionPerformance();
