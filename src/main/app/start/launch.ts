import { app, dialog } from 'electron';
import { appState, windowsAppId } from '@/main/app/app-state';
import { launchGuideArguments, receiveGuide } from '@/main/app/guide-links';
import { hideWindow } from '@/main/app/window/main-window';
import {
  previousInstanceExit,
  relaunchAsAdministrator,
  restartingInstance,
  runningAsAdministrator,
} from '@/main/app/windows-elevation';
import { isTrayLoginLaunch } from '@/main/app/windows-startup';
import { appPages } from '@/main/system/app-pages';
import { savedChoice } from '@/main/system/saved-choice';
import { guideDesktopLink } from '@/shared/guide-handoff';
import { TOGGLE_PANEL_SWITCH } from '@/shared/overlay/overlay';
import { quitSequence } from './quit-sequence';
import { startApp } from './start-app';

/** Whether the next start after an update has to run as administrator, as this one did. */
const administratorUpdate = savedChoice('update-as-administrator.json');

const quitting = quitSequence({
  hide() {
    if (appState.mainWindow) hideWindow(appState.mainWindow);
  },
  quit: () => app.quit(),
});

/** Set when somebody starts the app that is about to end: what it was started with. */
let startedAgain: string[] | null = null;

function comeBack() {
  if (!startedAgain) return;
  const { APPIMAGE } = process.env;
  app.relaunch({ args: startedAgain, ...(APPIMAGE && { execPath: APPIMAGE }) });
}

function start(startInTray: boolean) {
  try {
    return startApp({ startInTray, administratorUpdate, prepareInstall: quitting.prepareInstall });
  } catch (error) {
    // Left running, it would have no window and keep every later start from having one.
    console.error('[start] failed', error);
    if (app.isPackaged) dialog.showErrorBox("Brevane couldn't start", String(error));
    app.exit(1);
    return null;
  }
}

export function launch(): void {
  if (!app.requestSingleInstanceLock()) {
    app.quit();
    return;
  }
  let startInTray = isTrayLoginLaunch(process.argv);
  launchGuideArguments(process.argv);
  const started = app.whenReady().then(() => start(startInTray));

  /** Shows the app that is started while it runs. One that is about to end comes back instead. */
  async function show(args: string[]) {
    const running = await started;
    if (quitting.isEnding()) {
      // Any program may have started it. One with fewer rights than the app could name a program of
      // its own in a switch, and have it run with the app's.
      startedAgain = appState.runsAsAdministrator ? args.filter(guideDesktopLink) : args;
      running?.keepDownload();
    } else {
      running?.showMainWindow();
    }
  }

  app.on('second-instance', (_event, argv) => {
    if (argv.includes(TOGGLE_PANEL_SWITCH)) {
      appState.overlay?.togglePanel();
      return;
    }
    if (isTrayLoginLaunch(argv)) return;
    startInTray = false;
    if (!quitting.isEnding()) launchGuideArguments(argv);
    void show(argv.slice(1));
  });
  // macOS has its own ways: a click in the Dock, and an event for links.
  app.on('activate', () => void show(process.argv.slice(1)));
  app.on('open-url', (event, url) => {
    event.preventDefault();
    if (quitting.isEnding()) void show([...process.argv.slice(1), url]);
    else receiveGuide(url);
  });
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
  if (process.env.BV_ENDS_WITH_INPUT) {
    // A process that takes over from this one has no input to begin with.
    delete process.env.BV_ENDS_WITH_INPUT;
    process.stdin.once('end', () => app.quit()).resume();
  }
  // The main window decides whether the app ends with it. The shell would by itself, also on macOS.
  app.on('window-all-closed', () => {});
  app.on('before-quit', quitting.request);
  app.on('will-quit', comeBack);

  const windows = process.platform === 'win32';
  if (windows) app.setAppUserModelId(windowsAppId);
  const previous = windows ? restartingInstance(process.argv) : null;
  if (previous) void previousInstanceExit(previous).then(launch);
  else if (windows && process.argv.includes('--updated') && administratorUpdate.current())
    void relaunchAfterUpdate();
  else launch();
}
