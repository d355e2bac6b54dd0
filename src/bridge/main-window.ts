import { contextBridge } from 'electron';
import type { Pushes } from '@/shared/channels';
import { type AccountSession, SIGN_IN_FAILURE_MESSAGES } from '@/shared/sign-in';
import { listen } from './listen';
import { request, send, sendSwitch, subscribe } from './members';
import { onAion2Meter } from './meter';
import { followSessionPerformance } from './session-performance';

/** All that the main window's page can ask of the system. */
export const bvVantor = {
  platform: process.platform,
  arch: process.arch,

  onSessionChanged: subscribe('auth:session-changed'),
  getAuthSession: request('auth:get-session'),
  async signIn(): Promise<AccountSession> {
    const outcome = await request('auth:sign-in')();
    if (outcome.status === 'failed') throw new Error(SIGN_IN_FAILURE_MESSAGES[outcome.reason]);
    return outcome.session;
  },
  cancelSignIn: request('auth:cancel-sign-in'),
  signOut: request('auth:sign-out'),
  getConvexToken: request('auth:get-convex-token'),

  getWindowsStartup: request('startup:get'),
  setWindowsStartup: request('startup:set'),
  getVersion: request('app:get-version'),
  openDiscord: request('app:open-discord'),
  openLink: request('app:open-link'),
  openGuildApplication: request('app:open-guild-application'),
  openCharacters: request('app:open-characters'),
  debugLogTail: request('app:debug-log-tail'),
  revealDebugLog: request('app:reveal-debug-log'),
  restartAsAdministrator: request('app:restart-as-administrator'),
  copyAppSupportReport: request('app:copy-support-report'),
  saveBugReport: request('app:save-bug-report'),
  recordScreen: send('usage:screen'),
  recordFeatureUse: send('usage:feature'),
  reportPageShown: send('usage:page-shown'),
  adConsentRequired: request('ads:consent-required'),
  openAdPrivacySettings: (tab: 'purposes' | 'vendors' = 'purposes') =>
    request('ads:open-privacy-settings')(tab),
  getUsageSharing: request('usage:get-sharing'),
  setUsageSharing: request('usage:set-sharing'),

  getAppUpdateState: request('app-update:get-state'),
  checkForAppUpdate: request('app-update:check'),
  installAppUpdate: request('app-update:install'),
  getUpdateChannel: request('app-update:get-channel'),
  setUpdateChannel: request('app-update:set-channel'),
  onAppUpdateState: subscribe('app-update:state'),

  /** Acknowledged only once the page has taken it: a destination that was not stays pending. */
  onOpenDestination: (listener: (...destination: Pushes['vantor:open-destination']) => void) =>
    listen('vantor:open-destination', (destination) => {
      listener(destination);
      send('vantor:destination-delivered')();
    }),
  takePendingDestination: request('vantor:take-pending-destination'),

  readLootClipboard: request('loot:read-clipboard'),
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
  setAion2MeterPresent: request('aion2:meter-presence'),
  showAion2Meter: request('aion2:meter-show'),
  onAion2Meter,
  getAion2Encounter: request('aion2:encounter-get'),
  startAion2Encounter: request('aion2:encounter-start'),
  stopAion2Encounter: request('aion2:encounter-stop'),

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

  getAion2CollectorStatus: request('aion2:collector-status'),
  getAion2GameDetection: request('aion2:game-detection'),
  getAion2NpcapStatus: request('aion2:npcap-status'),
  openNpcapDownload: request('aion2:open-npcap-download'),
  installNpcap: request('aion2:npcap-install'),
  getNpcapInstall: request('aion2:npcap-install-status'),
  onNpcapInstall: subscribe('aion2:npcap-install'),
  getMeterSetup: request('aion2:setup-status'),
  onMeterSetup: subscribe('aion2:setup-status-changed'),
  startAion2Collector: request('aion2:collector-start'),
  sampleAion2Traffic: (damageFrames = false, identityWatch = false) =>
    request('aion2:traffic-sample')(damageFrames, identityWatch),
  onAion2CollectorStatus: subscribe('aion2:collector-status'),
  getAion2FrameRecording: request('aion2:frame-recording-status'),
  setAion2FrameRecording: request('aion2:frame-recording'),
  onAion2FrameRecording: subscribe('aion2:frame-recording-status'),

  wowForeverSession: request('wow-forever:session'),
  onWowForeverSession: subscribe('wow-forever:session'),
  detectAddonInstall: request('addon:detect-install'),
  chooseAddonFolder: request('addon:choose-folder'),
  getInstalledStatus: request('addon:get-installed-status'),
  installAddon: request('addon:install'),
  locationSharing: request('addon:location-sharing'),
  chooseLocationSharing: request('addon:choose-location-sharing'),
  getSavedSnapshot: request('addon:get-saved-snapshot'),
  writeAddonReservations: request('addon:write-reservations'),
  writeAddonGuildData: request('addon:write-guild-data'),
  claimAddonIntents: request('addon:claim-intents'),
  recordAddonIntentResults: request('addon:record-intent-results'),
  getRaidLogUploads: request('addon:raid-log-uploads'),
  markRaidLogUpload: request('addon:mark-raid-log-upload'),
  getGuildTaxUploads: request('addon:guild-tax-uploads'),
  markGuildTaxUpload: request('addon:mark-guild-tax-upload'),

  setRobRunCaptureArmed: request('rob-run:capture-armed'),
  reportRobRunCapture: request('rob-run:capture-outcome'),
  onRobRunFrame: subscribe('rob-run:capture-frame'),

  showFights: send('overlay:fights-show'),
  getOverlayStatus: request('overlay:get-status'),
  updateOverlaySettings: request('overlay:update-settings'),
  arrangeOverlayAlerts: sendSwitch('overlay:alerts-arrange'),
  setHotkeyRecording: send('overlay:hotkey-recording'),
  runningApps: request('overlay:running-apps'),
  onOverlayStatus: subscribe('overlay:status'),
};

contextBridge.exposeInMainWorld('bvVantor', bvVantor);
followSessionPerformance();
