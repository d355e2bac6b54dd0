import { request, send, subscribe } from './channel-methods';
import { onAion2Meter } from './meter';

/** What every page of the app can ask of the system. */
export const sharedMembers = {
  platform: process.platform,

  getAuthSession: request('auth:get-session'),
  getConvexToken: request('auth:get-convex-token'),
  getClockAhead: request('auth:clock-ahead'),

  getVersion: request('app:get-version'),
  openDiscord: request('app:open-discord'),
  openLink: request('app:open-link'),
  debugLogTail: request('app:debug-log-tail'),
  revealDebugLog: request('app:reveal-debug-log'),
  restartAsAdministrator: request('app:restart-as-administrator'),
  saveBugReport: request('app:save-bug-report'),
  recordFeatureUse: send('usage:feature'),

  getAppUpdateState: request('app-update:get-state'),
  onAppUpdateState: subscribe('app-update:state'),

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

  ownPets: request('aion2:own-pets'),
  ownPetMap: request('aion2:pet-map'),

  getAion2Meter: request('aion2:meter-get'),
  inspectAion2Meter: request('aion2:meter-inspection'),
  onAion2Meter,
  startAion2Encounter: request('aion2:encounter-start'),
  stopAion2Encounter: request('aion2:encounter-stop'),

  aion2SupportReport: request('aion2:support-report'),
  getAion2Combat: request('aion2:combat'),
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

  openNpcapDownload: request('aion2:open-npcap-download'),
  installNpcap: request('aion2:npcap-install'),
  getNpcapInstall: request('aion2:npcap-install-status'),
  onNpcapInstall: subscribe('aion2:npcap-install'),
  getMeterSetup: request('aion2:setup-status'),
  onMeterSetup: subscribe('aion2:setup-status-changed'),
  getAion2FrameRecording: request('aion2:frame-recording-status'),
  setAion2FrameRecording: request('aion2:frame-recording'),

  showFights: send('overlay:fights-show'),
  setHotkeyRecording: send('overlay:hotkey-recording'),
};
