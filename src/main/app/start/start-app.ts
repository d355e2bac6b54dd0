import { app, ipcMain, shell } from 'electron';
import {
  areUploadsPending,
  flushHistories,
  flushUploads,
  isHistorySaving,
  switchHistory,
} from '@/main/account/account-history';
import { account, openAccount } from '@/main/account/account-session';
import { registerAuthChannels } from '@/main/account/auth-channels';
import {
  finishSignOut,
  forgetConvexToken,
  getAuthSession,
  getConvexToken,
} from '@/main/account/auth-controller';
import { registerGuideChannels } from '@/main/account/guide-channels';
import { webAppOrigin } from '@/main/account/web-app-origin';
import { registerAppChannels } from '@/main/app/app-channels';
import { appState, windowsAppId } from '@/main/app/app-state';
import { registerClipboardChannels } from '@/main/app/clipboard-channels';
import {
  type ReportCapture,
  registerReportCaptureChannels,
} from '@/main/app/report-capture-channels';
import { startAppUpdates } from '@/main/app/updates/app-updates';
import { updateAnnouncement } from '@/main/app/updates/update-announcement';
import { setMacAppMenu } from '@/main/app/window/mac-app-menu';
import {
  createWindow,
  openMainWindowServices,
  registerDestinationChannels,
  showMainWindow,
} from '@/main/app/window/main-window';
import { startTray } from '@/main/app/window/tray';
import { registerRestartChannel, runningAsAdministrator } from '@/main/app/windows-elevation';
import { registerWindowsStartup } from '@/main/app/windows-startup';
import { followAdPrivacy } from '@/main/overlay/ad-privacy';
import { aion2GameDetection } from '@/main/overlay/games/game-detection';
import { robRunCapture } from '@/main/overlay/rob-run-capture';
import { debugLog } from '@/main/support/aion2-support-log';
import { identifyUsageUser, recordFeatureUse, recordUsage } from '@/main/support/usage-analytics';
import { openChannels } from '@/main/system/handle';
import { hasLivePage, sendToPage } from '@/main/system/page-push';
import type { SavedChoice } from '@/main/system/saved-choice';
import { GUIDE_DESKTOP_SCHEME } from '@/shared/guide-handoff';
import { quitHold, saveFights } from './quit-sequence';
import { startAddon, switchAddon } from './start-addon';
import { historyServices, registerFightChannels } from './start-fights';
import { finishFight, followMeter, sendTimedParse, startMeter } from './start-meter';
import { appKeys, meterEnabled, overlaySettings, startOverlay, tellWidgets } from './start-overlay';
import { type Support, startSupport, startUsage } from './start-support';

/** Links of the app's own scheme lead here; a development run needs its script named as well. */
function registerLinkScheme() {
  const script = process.defaultApp ? process.argv[1] : undefined;
  if (script) app.setAsDefaultProtocolClient(GUIDE_DESKTOP_SCHEME, process.execPath, [script]);
  else app.setAsDefaultProtocolClient(GUIDE_DESKTOP_SCHEME);
}

/** The installer of an update has its turn: it doesn't wait for a second look at what is saved. */
let savedForUpdate = false;

function startUpdates(administratorUpdate: SavedChoice) {
  const announce = updateAnnouncement({
    allowed: () => overlaySettings().systemNotifications,
    inCombat: () => appState.aion2Collector?.encounterSnapshot()?.state === 'active',
    openApp: showMainWindow,
  });
  const updates = startAppUpdates({
    onChange(state) {
      setMacAppMenu(state, actions);
      announce(state);
    },
    async onRestartToUpdate() {
      appState.isQuitting = true;
      if (process.platform === 'win32') administratorUpdate.remember(appState.runsAsAdministrator);
      await saveFights({
        finishFight,
        stopCollector() {
          // One that has not stopped in time would keep its fight.
          if (appState.aion2Collector?.encounterActive()) appState.aion2Collector.stop();
        },
        flushHistory: flushHistories,
        flushUploads,
      });
      await finishSignOut();
      savedForUpdate = true;
      return () => {
        savedForUpdate = false;
        appState.isQuitting = false;
      };
    },
    recordUsage,
    recordFeatureUse,
  });
  const actions = {
    checkForUpdates: () => void updates.checkFromMenu(),
    installUpdate: updates.install,
  };
  setMacAppMenu(updates.state(), actions);
  return { updates, ...actions };
}

function followAccount(support: Support, reportCapture: ReportCapture) {
  const history = { ...historyServices(debugLog), supportContext: support.context };
  openAccount({
    readSession: getAuthSession,
    token: getConvexToken,
    forgetToken: forgetConvexToken,
    switchAccount(user, isCurrent) {
      // The fight under way still belongs to the account before.
      appState.encounterControls?.sessionChanged();
      appState.frameRecording?.setEnabled(false);
      appState.aion2Collector?.clearSession();
      const fightKept = appState.readings?.switchAccount(user, isCurrent);
      support.switchAccount(user);
      switchAddon(user);
      switchHistory(user, isCurrent, { ...history, fightKept });
    },
    accountSwitched(session) {
      sendToPage(appState.mainWindow, 'auth:session-changed', session);
      appState.overlay?.sessionChanged();
      reportCapture.disarm();
    },
    sessionApplied({ userId }, switched) {
      if (userId !== null) identifyUsageUser(userId);
      appState.readings?.sessionApplied(switched);
    },
    packaged: app.isPackaged,
  });
}

/**
 * Starts everything that lives as long as the process. Nothing in here waits, and every channel is
 * answered before the first page can ask.
 */
export function startApp(startInTray: boolean, administratorUpdate: SavedChoice): void {
  openChannels(ipcMain);
  registerLinkScheme();
  startUsage();
  app.setAboutPanelOptions({
    applicationName: 'Brevane',
    applicationVersion: app.getVersion(),
    website: webAppOrigin(),
  });
  registerWindowsStartup(windowsAppId);
  const reportCapture = robRunCapture(() => appState.mainWindow);
  app.on('will-quit', reportCapture.disarm);
  openMainWindowServices({
    worksInBackground: () =>
      reportCapture.isArmed() || (appState.overlay?.keepsRunningInBackground() ?? false),
    appKeys,
    disarmReportCapture: reportCapture.disarm,
    followMeter,
  });
  const { updates, checkForUpdates } = startUpdates(administratorUpdate);
  void runningAsAdministrator().then((elevated) => {
    appState.runsAsAdministrator = elevated;
  });
  const support = startSupport({ updates, meterEnabled });

  startAddon({ recordFeatureUse });
  registerGuideChannels({
    tellWidgets,
    publishGuidePreview: (drawing) => appState.overlay?.publishGuidePreview(drawing),
    detectGame: aion2GameDetection,
  });
  followAccount(support, reportCapture);
  registerFightChannels(debugLog);
  startMeter({ log: debugLog, support });
  registerRestartChannel({
    log: debugLog,
    quitForSuccessor() {
      // The installer of a waiting update would end the successor.
      updates.keepDownload();
      app.releaseSingleInstanceLock();
      app.quit();
    },
  });
  registerAppChannels({
    version: app.getVersion(),
    webAppOrigin: webAppOrigin(),
    openAddress: (address) => shell.openExternal(address),
  });
  registerDestinationChannels();
  registerAuthChannels({
    showMainWindow,
    log: debugLog,
    recordFeatureUse,
    identifyUsageUser,
  });
  registerClipboardChannels();
  followAdPrivacy(() => appState.mainWindow);
  registerReportCaptureChannels(
    reportCapture,
    () => account.session.userId !== null && !account.signingOut,
  );

  if (process.platform === 'win32')
    appState.tray = startTray({
      openApp: showMainWindow,
      checkForUpdates() {
        showMainWindow();
        checkForUpdates();
      },
      quit: () => app.quit(),
    });
  if (!hasLivePage(appState.mainWindow)) createWindow(!(startInTray && appState.tray));
  startOverlay({ timedParseChanged: sendTimedParse });
  sendTimedParse();
  app.on(
    'before-quit',
    quitHold({
      unfinished: () =>
        !savedForUpdate &&
        (appState.aion2Collector?.encounterActive() ||
          isHistorySaving() ||
          areUploadsPending() ||
          account.signingOut),
      finishFight,
      stopCollector() {
        appState.encounterControls?.dispose();
        appState.readings?.end();
        appState.aion2Collector?.stop();
      },
      flushHistory: flushHistories,
      flushUploads,
      finishSignOut,
      quit: () => app.quit(),
    }),
  );
  app.on('activate', () => {
    if (!hasLivePage(appState.mainWindow)) createWindow();
  });
}
