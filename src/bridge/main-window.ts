import { contextBridge } from 'electron';
import type { Pushes } from '@/shared/channels';
import { type AccountSession, SIGN_IN_FAILURE_MESSAGES } from '@/shared/sign-in';
import { request, send, sendSwitch, subscribe } from './channel-methods';
import { listen } from './listen';
import { followSessionPerformance } from './session-performance';
import { sharedMembers } from './shared-members';

/** All that the main window's page can ask of the system. */
export const bvVantor = {
  ...sharedMembers,
  arch: process.arch,

  onSessionChanged: subscribe('auth:session-changed'),
  async signIn(): Promise<AccountSession> {
    const outcome = await request('auth:sign-in')();
    if (outcome.status === 'failed') throw new Error(SIGN_IN_FAILURE_MESSAGES[outcome.reason]);
    return outcome.session;
  },
  cancelSignIn: request('auth:cancel-sign-in'),
  signOut: request('auth:sign-out'),

  getWindowsStartup: request('startup:get'),
  setWindowsStartup: request('startup:set'),
  openGuildApplication: request('app:open-guild-application'),
  openCharacters: request('app:open-characters'),
  copyAppSupportReport: request('app:copy-support-report'),
  recordScreen: send('usage:screen'),
  reportPageShown: send('usage:page-shown'),
  adConsentRequired: request('ads:consent-required'),
  openAdPrivacySettings: (tab: 'purposes' | 'vendors' = 'purposes') =>
    request('ads:open-privacy-settings')(tab),
  getUsageSharing: request('usage:get-sharing'),
  setUsageSharing: request('usage:set-sharing'),

  checkForAppUpdate: request('app-update:check'),
  installAppUpdate: request('app-update:install'),
  getUpdateChannel: request('app-update:get-channel'),
  setUpdateChannel: request('app-update:set-channel'),

  /** Acknowledged only once the page has taken it: a destination that was not stays pending. */
  onOpenDestination: (listener: (...destination: Pushes['vantor:open-destination']) => void) =>
    listen('vantor:open-destination', (destination) => {
      listener(destination);
      send('vantor:destination-delivered')();
    }),
  takePendingDestination: request('vantor:take-pending-destination'),
  /** Every five seconds, also while nobody sees the page: its own timers all but stop then. */
  onTick: subscribe('vantor:tick'),
  readLootClipboard: request('loot:read-clipboard'),

  setAion2MeterPresent: request('aion2:meter-presence'),
  showAion2Meter: request('aion2:meter-show'),
  getAion2Encounter: request('aion2:encounter-get'),
  getAion2CollectorStatus: request('aion2:collector-status'),
  getAion2GameDetection: request('aion2:game-detection'),
  getAion2NpcapStatus: request('aion2:npcap-status'),
  startAion2Collector: request('aion2:collector-start'),
  sampleAion2Traffic: (damageFrames = false, identityWatch = false) =>
    request('aion2:traffic-sample')(damageFrames, identityWatch),
  onAion2CollectorStatus: subscribe('aion2:collector-status'),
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

  getOverlayStatus: request('overlay:get-status'),
  updateOverlaySettings: request('overlay:update-settings'),
  arrangeOverlayAlerts: sendSwitch('overlay:alerts-arrange'),
  runningApps: request('overlay:running-apps'),
  onOverlayStatus: subscribe('overlay:status'),
  showSystemAlert: request('overlay:system-alert'),
  onAlertOpened: subscribe('overlay:alert-opened'),
};

contextBridge.exposeInMainWorld('bvVantor', bvVantor);
followSessionPerformance();
