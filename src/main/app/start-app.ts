import { app, ipcMain, shell } from 'electron';
import {
  areUploadsPending,
  flushHistories,
  flushUploads,
  isHistorySaving,
  switchHistory,
} from '@/main/account/account-history';
import { openAccount } from '@/main/account/account-session';
import { registerAuthChannels } from '@/main/account/auth-channels';
import { forgetConvexToken, getAuthSession, getConvexToken } from '@/main/account/auth-controller';
import { registerGuideChannels } from '@/main/account/guide-channels';
import { webAppOrigin } from '@/main/account/web-app-origin';
import { openChannels } from '@/main/system/handle';
import { hasLivePage, sendToPage } from '@/main/system/page-push';
import type { SavedChoice } from '@/main/system/saved-choice';
import { GUIDE_DESKTOP_SCHEME } from '@/shared/guide-handoff';
import { registerAppChannels } from './app-channels';
import { appState, windowsAppId } from './app-state';
import { startAppUpdates } from './app-updates';
import { registerClipboardChannels } from './clipboard-channels';
import { setMacAppMenu } from './mac-app-menu';
import {
  createWindow,
  openMainWindowServices,
  registerDestinationChannels,
  showMainWindow,
} from './main-window';
import { quitHold } from './quit-sequence';
import { startAddon, switchAddon } from './start-addon';
import { historyServices, registerFightChannels } from './start-fights';
import { finishFight, startMeter } from './start-meter';
import { startTray } from './tray';
import { updateAnnouncement } from './update-announcement';
import { registerRestartChannel, runningAsAdministrator } from './windows-elevation';
import { registerWindowsStartup } from './windows-startup';

/** For events that nothing follows. */
const unheard = () => {};

const log = (event: string, details: object) => console.info(`[${event}]`, details);

function withoutOverlay(): never {
  throw new Error('The overlay is not running.');
}

/** Links of the app's own scheme lead here; a development run needs its script named as well. */
function registerLinkScheme() {
  const script = process.defaultApp ? process.argv[1] : undefined;
  if (script) app.setAsDefaultProtocolClient(GUIDE_DESKTOP_SCHEME, process.execPath, [script]);
  else app.setAsDefaultProtocolClient(GUIDE_DESKTOP_SCHEME);
}

function startUpdates(administratorUpdate: SavedChoice) {
  const announce = updateAnnouncement({
    allowed: () => true,
    inCombat: () => appState.aion2Collector?.encounterSnapshot()?.state === 'active',
    openApp: showMainWindow,
  });
  const updates = startAppUpdates({
    onChange(state) {
      setMacAppMenu(state, actions);
      announce(state);
    },
    onRestartToUpdate() {
      appState.isQuitting = true;
      if (process.platform === 'win32') administratorUpdate.remember(appState.runsAsAdministrator);
    },
    recordUsage: unheard,
    recordFeatureUse: unheard,
  });
  const actions = {
    checkForUpdates: () => void updates.checkFromMenu(),
    installUpdate: updates.install,
  };
  setMacAppMenu(updates.state(), actions);
  return actions;
}

function followAccount() {
  const history = historyServices(log);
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
      switchAddon(user);
      switchHistory(user, isCurrent, { ...history, fightKept });
    },
    accountSwitched: (session) => sendToPage(appState.mainWindow, 'auth:session-changed', session),
    sessionApplied: (_session, switched) => appState.readings?.sessionApplied(switched),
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
  app.setAboutPanelOptions({
    applicationName: 'Brevane',
    applicationVersion: app.getVersion(),
    website: webAppOrigin(),
  });
  registerWindowsStartup(windowsAppId);
  openMainWindowServices({
    worksInBackground: () => false,
    appKeys: () => [],
    disarmReportCapture: unheard,
    followMeter: unheard,
  });
  const updates = startUpdates(administratorUpdate);
  void runningAsAdministrator().then((elevated) => {
    appState.runsAsAdministrator = elevated;
  });

  startAddon({ recordFeatureUse: unheard });
  registerGuideChannels({
    tellWidgets: unheard,
    publishGuidePreview: (drawing) => drawing && withoutOverlay(),
    detectGame: async () => withoutOverlay(),
  });
  followAccount();
  registerFightChannels(log);
  startMeter({ log, tellWidgets: unheard, detectGame: async () => withoutOverlay() });
  registerRestartChannel({
    log,
    quitForSuccessor() {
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
    log,
    recordFeatureUse: unheard,
    identifyUsageUser: unheard,
  });
  registerClipboardChannels();

  if (process.platform === 'win32')
    appState.tray = startTray({
      openApp: showMainWindow,
      checkForUpdates() {
        showMainWindow();
        updates.checkForUpdates();
      },
      quit: () => app.quit(),
    });
  if (!hasLivePage(appState.mainWindow)) createWindow(!(startInTray && appState.tray));
  app.on(
    'before-quit',
    quitHold({
      unfinished: () =>
        appState.aion2Collector?.encounterActive() || isHistorySaving() || areUploadsPending(),
      finishFight,
      stopCollector() {
        appState.readings?.end();
        appState.aion2Collector?.stop();
      },
      flushHistory: flushHistories,
      flushUploads,
      quit: () => app.quit(),
    }),
  );
  app.on('activate', () => {
    if (!hasLivePage(appState.mainWindow)) createWindow();
  });
}
