import { contextBridge, type Rectangle } from 'electron';
import type { WidgetDrag } from '@/shared/overlay/overlay-requests';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import { request, send, sendSwitch, subscribe } from './members';
import { onAion2Meter } from './meter';
import { followSessionPerformance } from './session-performance';

/** Set where the compositor places a window; the overlay says so when it opens the window. */
function compositorPlacement(): 'hyprland' | 'region' | null {
  for (const argument of process.argv) {
    if (argument === '--bv-compositor-placement=hyprland') return 'hyprland';
    if (argument === '--bv-compositor-placement=region') return 'region';
  }
  return null;
}

/** All that the pages of the overlay's windows can ask of the system. */
export const bvOverlay = {
  platform: process.platform,
  compositorPlacement: compositorPlacement(),

  getAuthSession: request('auth:get-session'),
  getConvexToken: request('auth:get-convex-token'),

  saveBugReport: request('app:save-bug-report'),
  openDiscord: request('app:open-discord'),
  openLink: request('app:open-link'),
  getVersion: request('app:get-version'),
  restartAsAdministrator: request('app:restart-as-administrator'),
  debugLogTail: request('app:debug-log-tail'),
  revealDebugLog: request('app:reveal-debug-log'),
  recordFeatureUse: send('usage:feature'),

  getAppUpdateState: request('app-update:get-state'),
  onAppUpdateState: subscribe('app-update:state'),
  confirmAppUpdate: request('app-update:confirm-install'),

  readMarketClipboard: request('market:read-clipboard'),
  copyMarketWhisper: request('market:copy-whisper'),

  guideDisplays: request('guide:displays'),
  characterObservation: request('guide:character-observation'),
  onCharacterObservation: subscribe('guide:character-observation'),
  pendingGuide: request('guide:pending'),
  clearPendingGuide: request('guide:clear-pending'),
  onGuideHandoff: subscribe('guide:handoff'),
  guideArmory: request('guide:armory'),
  showGuidePreview: request('guide:preview'),
  guidePreview: request('guide:preview-get'),
  onGuidePreview: subscribe('guide:preview'),

  getAion2Pvp: request('aion2:pvp'),
  onAion2Pvp: subscribe('aion2:pvp'),
  commandAion2Pvp: request('aion2:pvp-command'),
  shareAion2Pvp: request('aion2:pvp-share'),
  revokeAion2Pvp: request('aion2:pvp-revoke'),
  ownPets: request('aion2:own-pets'),
  nearbyMonsters: request('aion2:nearby-monsters'),
  ownTimers: request('aion2:own-timers'),
  onOwnTimers: subscribe('aion2:own-timers'),
  fieldBossMap: request('aion2:field-boss-map'),
  onFieldBossMap: subscribe('aion2:field-boss-map'),
  onHiddenCube: subscribe('aion2:hidden-cube'),
  ownPetMap: request('aion2:pet-map'),
  farmingSession: request('aion2:farming'),
  commandFarming: request('aion2:farming-command'),
  farmingHistory: request('aion2:farming-history'),
  forgetFarmingSession: request('aion2:farming-forget'),
  ownDaevanion: request('aion2:own-daevanion'),

  reportMeterReading: send('aion2:hud-reading'),
  getAion2Meter: request('aion2:meter-get'),
  onAion2Meter,
  showAion2Meter: () => request('aion2:meter-show')(true),
  hideAion2Meter: () => request('aion2:meter-show')(false),
  startAion2Encounter: request('aion2:encounter-start'),
  stopAion2Encounter: request('aion2:encounter-stop'),
  resetAion2Meter: request('aion2:meter-reset'),
  restartAion2Meter: request('aion2:meter-restart'),

  aion2SupportReport: request('aion2:support-report'),
  getAion2CombatHistory: request('aion2:combat-history'),
  backUpAion2Combat: request('aion2:combat-backup'),
  deleteAion2Combat: request('aion2:combat-delete'),
  clearAion2Combats: request('aion2:combat-clear'),
  favoriteAion2Combat: request('aion2:combat-favorite'),
  saveAion2FightImage: request('aion2:fight-image-save'),
  showAion2FightImage: request('aion2:fight-image-show'),
  publishAion2Combat: request('aion2:combat-publish'),
  unpublishAion2Combat: request('aion2:combat-unpublish'),
  getAion2CombatCatalog: request('aion2:combat-catalog'),

  getAion2FrameRecording: request('aion2:frame-recording-status'),
  setAion2FrameRecording: request('aion2:frame-recording'),
  getMeterSetup: request('aion2:setup-status'),
  onMeterSetup: subscribe('aion2:setup-status-changed'),
  installNpcap: request('aion2:npcap-install'),
  getNpcapInstall: request('aion2:npcap-install-status'),
  onNpcapInstall: subscribe('aion2:npcap-install'),
  openNpcapDownload: request('aion2:open-npcap-download'),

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

  showFights: send('overlay:fights-show'),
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
  setHotkeyRecording: send('overlay:hotkey-recording'),
  onTogglePanel: subscribe('overlay:toggle-panel'),
  onTradeCode: subscribe('overlay:trade-code'),
  onClosePanel: subscribe('overlay:close-panel'),
  onShown: subscribe('overlay:shown'),
  onInputReset: subscribe('overlay:input-reset'),
  capturePointer: send('overlay:pointer-capture'),
  onCursor: subscribe('overlay:cursor'),
  setPanelOpen: send('overlay:panel-open'),
  setPresence: send('overlay:presence'),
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
