import { app, ipcMain, session, shell } from 'electron';
import { openAccount } from '@/main/account/account-session';
import { registerAuthChannels } from '@/main/account/auth-channels';
import {
  authSession,
  cancelSignIn,
  finishSignOut,
  forgetConvexToken,
  getAuthSession,
  getConvexToken,
  signInWithBrowser,
  signOut,
} from '@/main/account/auth-controller';
import { webAppOrigin } from '@/main/account/web-app-origin';
import { registerAppChannels } from '@/main/app/app-channels';
import { appState, windowsAppId } from '@/main/app/app-state';
import { registerClipboardChannels } from '@/main/app/clipboard-channels';
import { registerGuideChannels } from '@/main/app/guide-channels';
import { startAppUpdates } from '@/main/app/updates/app-updates';
import { updateAnnouncement } from '@/main/app/updates/update-announcement';
import { setMacAppMenu } from '@/main/app/window/mac-app-menu';
import { type MainWindow, openMainWindow } from '@/main/app/window/main-window';
import { setMenuKeys } from '@/main/app/window/menu-keys';
import { startTray } from '@/main/app/window/tray';
import {
  hearOrdinaryPrograms,
  registerRestartChannel,
  runningAsAdministrator,
} from '@/main/app/windows-elevation';
import { registerWindowsStartup } from '@/main/app/windows-startup';
import { aion2GameDetection } from '@/main/games/game-detection';
import { followAdPrivacy } from '@/main/overlay/ad-privacy';
import { registerReportCaptureChannels } from '@/main/overlay/report-capture-channels';
import { robRunCapture } from '@/main/overlay/rob-run-capture';
import { debugLog } from '@/main/support/aion2-support-log';
import { identifyUsageUser, recordFeatureUse, recordUsage } from '@/main/support/usage-analytics';
import { type Channels, openChannels } from '@/main/system/handle';
import { limitPermissions } from '@/main/system/page-permissions';
import { hasLivePage, sendToPage } from '@/main/system/page-push';
import type { SavedChoice } from '@/main/system/saved-choice';
import { GUIDE_DESKTOP_SCHEME } from '@/shared/guide-handoff';
import { startAddon } from './start-addon';
import { startFights } from './start-fights';
import { followMeter, sendTimedParse, startMeter } from './start-meter';
import { appKeys, meterEnabled, overlaySettings, startOverlay, tellWidgets } from './start-overlay';
import { startSupport, startUsage } from './start-support';

interface StartOptions {
  startInTray: boolean;
  /** Whether the next start after an update has to run as administrator. */
  administratorUpdate: SavedChoice;
  /** Saves everything before an update is installed; answers with the way back. */
  prepareInstall(): Promise<() => void>;
}

interface RunningApp extends Pick<MainWindow, 'showMainWindow'> {
  /** For when another copy takes over: the installer of a waiting update would end it. */
  keepDownload(): void;
}

/** Links of the app's own scheme lead here; a development run needs its script named as well. */
function registerLinkScheme() {
  const script = process.defaultApp ? process.argv[1] : undefined;
  const registered = script
    ? app.setAsDefaultProtocolClient(GUIDE_DESKTOP_SCHEME, process.execPath, [script])
    : app.setAsDefaultProtocolClient(GUIDE_DESKTOP_SCHEME);
  if (!registered) console.warn('[start] the system does not bring links to the app');
}

/** Which of the app's windows a page belongs to. */
function windowName(pageId: number) {
  const { mainWindow, overlay } = appState;
  if (hasLivePage(mainWindow) && mainWindow.webContents.id === pageId) return 'main';
  return overlay?.windowName(pageId) ?? null;
}

function startUpdates(
  channels: Channels,
  { showMainWindow }: MainWindow,
  { administratorUpdate, prepareInstall }: StartOptions,
) {
  const announce = updateAnnouncement({
    allowed: () => overlaySettings().systemNotifications,
    inCombat: () => appState.aion2Collector?.encounterSnapshot()?.state === 'active',
    openApp: showMainWindow,
  });
  const updates = startAppUpdates(channels, {
    onChange(state) {
      setMacAppMenu(state, actions);
      announce(state);
    },
    onRestartToUpdate() {
      if (process.platform === 'win32') administratorUpdate.remember(appState.runsAsAdministrator);
      return prepareInstall();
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

/**
 * Starts everything that lives as long as the process. Nothing in here waits, and every channel is
 * answered before the first page can ask.
 */
export function startApp(options: StartOptions): RunningApp {
  const channels = openChannels(ipcMain, { pages: appState.vantorPages, nameOf: windowName });
  for (const pages of [session.defaultSession, authSession()])
    limitPermissions(pages, webAppOrigin());
  startUsage(channels);
  app.setAboutPanelOptions({
    applicationName: 'Brevane',
    applicationVersion: app.getVersion(),
    website: webAppOrigin(),
  });
  setMenuKeys();
  registerWindowsStartup(channels, windowsAppId);

  const account = openAccount({
    readSession: getAuthSession,
    token: getConvexToken,
    forgetToken: forgetConvexToken,
    signIn: signInWithBrowser,
    cancelSignIn,
    signOut,
    finishSignOut,
    packaged: app.isPackaged,
  });
  account.onSession((session, switched) => {
    if (switched) sendToPage(appState.mainWindow, 'auth:session-changed', session);
    if (session.userId !== null) identifyUsageUser(session.userId);
  });

  const reportCapture = robRunCapture(() => appState.mainWindow);
  account.onLeave(reportCapture.disarm);
  app.on('will-quit', reportCapture.disarm);
  const mainWindow = openMainWindow(channels, {
    worksInBackground: () =>
      reportCapture.isArmed() || (appState.overlay?.keepsRunningInBackground() ?? false),
    appKeys,
    disarmReportCapture: reportCapture.disarm,
    followMeter,
  });
  const { createWindow, showMainWindow } = mainWindow;
  account.onSession(({ userId }) => mainWindow.followUser(userId));
  const { updates, checkForUpdates } = startUpdates(channels, mainWindow, options);
  void runningAsAdministrator().then((elevated) => {
    appState.runsAsAdministrator = elevated;
    if (elevated) hearOrdinaryPrograms();
  });

  const support = startSupport(channels, {
    account,
    history: () => history,
    updates,
    meterEnabled,
  });
  startAddon(channels, { account, recordFeatureUse });
  registerGuideChannels(channels, {
    account,
    showMainWindow,
    tellWidgets,
    publishGuidePreview: (drawing) => appState.overlay?.publishGuidePreview(drawing),
    detectGame: aion2GameDetection,
  });
  const history = startFights(channels, {
    account,
    supportContext: support.context,
    log: debugLog,
  });
  startMeter(channels, { account, history: history.history, log: debugLog, support });
  registerRestartChannel(channels, {
    log: debugLog,
    quitForSuccessor() {
      updates.keepDownload();
      app.releaseSingleInstanceLock();
      app.quit();
    },
  });
  registerAppChannels(channels, {
    version: app.getVersion(),
    webAppOrigin: webAppOrigin(),
    openAddress: (address) => shell.openExternal(address),
  });
  registerAuthChannels(channels, {
    account,
    showMainWindow,
    log: debugLog,
    recordFeatureUse,
    identifyUsageUser,
  });
  registerClipboardChannels(channels, account);
  followAdPrivacy(channels, () => appState.mainWindow);
  registerReportCaptureChannels(channels, reportCapture, () => account.meterUser() !== null);

  if (process.platform === 'win32')
    appState.tray = startTray({
      openApp: showMainWindow,
      checkForUpdates() {
        showMainWindow();
        checkForUpdates();
      },
      quit: () => app.quit(),
    });
  app.on('will-quit', () => {
    appState.tray?.destroy();
    appState.tray = null;
  });
  if (!hasLivePage(appState.mainWindow)) createWindow(!(options.startInTray && appState.tray));
  // Linux asks a program for that and waits for it, which nobody should see.
  appState.mainWindow?.webContents.once('did-finish-load', registerLinkScheme);
  startOverlay(channels, { account, mainWindow, timedParseChanged: sendTimedParse });
  sendTimedParse();
  return { showMainWindow, keepDownload: updates.keepDownload };
}
