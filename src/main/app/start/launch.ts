import { app } from 'electron';
import { launchGuideArguments, receiveGuide } from '@/main/account/guide-links';
import { appPages } from '@/main/app/app-pages';
import { appState, windowsAppId } from '@/main/app/app-state';
import { showMainWindow } from '@/main/app/window/main-window';
import {
  previousInstanceExit,
  relaunchAsAdministrator,
  restartingInstance,
  runningAsAdministrator,
} from '@/main/app/windows-elevation';
import { isTrayLoginLaunch } from '@/main/app/windows-startup';
import { savedChoice } from '@/main/system/saved-choice';
import { TOGGLE_PANEL_SWITCH } from '@/shared/overlay/overlay';
import { startApp } from './start-app';

/** Whether the next start after an update has to run as administrator, as this one did. */
const administratorUpdate = savedChoice('update-as-administrator.json');

export function launch(): void {
  if (!app.requestSingleInstanceLock()) {
    app.quit();
    return;
  }
  let startInTray = isTrayLoginLaunch(process.argv);
  launchGuideArguments(process.argv);
  app.on('open-url', (event, url) => {
    event.preventDefault();
    receiveGuide(url);
  });
  app.on('second-instance', (_event, argv) => {
    if (argv.includes(TOGGLE_PANEL_SWITCH)) {
      appState.overlay?.togglePanel();
      return;
    }
    if (isTrayLoginLaunch(argv)) return;
    startInTray = false;
    launchGuideArguments(argv);
    void app.whenReady().then(showMainWindow);
  });
  void app.whenReady().then(() => startApp(startInTray, administratorUpdate));
}

async function relaunchAfterUpdate() {
  administratorUpdate.remember(false);
  const elevated = await runningAsAdministrator();
  if (!elevated && (await relaunchAsAdministrator()) === 'started') app.quit();
  else launch();
}

/** Decides whether this process is the app, waits to become it, or hands over to an elevated one. */
export function enterApp(): void {
  const pageServer = app.isPackaged ? undefined : process.env.BV_PAGE_SERVER;
  if (pageServer) appState.vantorPages = appPages(pageServer, '');
  // Started by a script, the app ends with it, however that one ends.
  process.once('disconnect', () => app.quit());
  app.on('before-quit', () => {
    appState.isQuitting = true;
  });
  app.on('will-quit', () => {
    appState.encounterControls?.dispose();
    appState.readings?.end();
    appState.aion2Collector?.stop();
    appState.overlay?.stop();
    appState.tray?.destroy();
    appState.tray = null;
  });

  const windows = process.platform === 'win32';
  if (windows) app.setAppUserModelId(windowsAppId);
  const previous = windows ? restartingInstance(process.argv) : null;
  if (previous) void previousInstanceExit(previous).then(launch);
  else if (windows && process.argv.includes('--updated') && administratorUpdate.current())
    void relaunchAfterUpdate();
  else launch();
}
