import { join } from 'node:path';
import { app, BrowserWindow, type Rectangle } from 'electron';
import { appState } from '@/main/app/app-state';
import { confineToAppPages } from '@/main/system/app-pages';
import type { Channels } from '@/main/system/handle';
import { hasLivePage, isOnScreen, sendToPage } from '@/main/system/page-push';
import { placeWindow } from '@/main/system/place-window';
import { isShuttingDown, shutDownNow } from '@/main/system/shutdown';
import type { Destination } from '@/shared/app-destination';
import { buildSettings } from '@/shared/build-settings';
import { stopwatch } from '@/shared/clock';
import { pageQuery } from '@/shared/page-settings';
import { announceBackgroundRunning } from './background-notice';
import {
  displayWorkAreas,
  isInReach,
  MIN_HEIGHT,
  MIN_WIDTH,
  mainWindowBounds,
  rememberMainWindow,
  savedPlacement,
} from './window-layout';

const PENDING_DESTINATION_MAX_AGE_MS = 120_000;
/** Keeps a page that fails at its start from failing without a pause. */
const RELOAD_MS = 1000;
const TICK_MS = 5000;
const BACKGROUND = '#111318';
/** Whoever starts the app by a script waits for this line. */
const MAIN_WINDOW_LOADED = '[main-window] loaded';

/** What concerns the main window but goes on without it. */
interface MainWindowServices {
  /** Whether something goes on working for the player while the window is closed. */
  worksInBackground(): boolean;
  /** The keys that bring the app back, as people read them; empty when there are none. */
  appKeys(): readonly string[];
  /** Called when the page that a report capture reports to goes away. */
  disarmReportCapture(): void;
  /** Keeps a new main window's page up to date with the meter until it closes. */
  followMeter(window: BrowserWindow): void;
}

/** A display may have less room than the window wants: a laptop's does with large text. */
function limitSize(window: BrowserWindow, { width, height }: { width: number; height: number }) {
  window.setMinimumSize(Math.min(MIN_WIDTH, width), Math.min(MIN_HEIGHT, height));
}

/** Moves the window to where it lies on one of these displays whole. */
function fitWindow(window: BrowserWindow, areas: readonly Rectangle[]) {
  const maximized = window.isMaximized();
  const now = window.getNormalBounds();
  const {
    x = now.x,
    y = now.y,
    width,
    height,
  } = mainWindowBounds({ ...now, maximized, ads: false }, areas);
  if (x === now.x && y === now.y && width === now.width && height === now.height) return;
  if (maximized) window.unmaximize();
  limitSize(window, { width, height });
  placeWindow(window, { x, y, width, height });
  if (maximized) window.maximize();
}

/** On macOS, a hidden window leaves a black screen where it filled one. */
export function hideWindow(window: BrowserWindow): void {
  if (process.platform === 'darwin' && window.isFullScreen()) {
    window.once('leave-full-screen', () => window.hide());
    window.setFullScreen(false);
  } else {
    window.hide();
  }
}

export type MainWindow = ReturnType<typeof openMainWindow>;

/** The window with the workspace, of which there is one at most. */
export function openMainWindow({ handle, receive }: Channels, services: MainWindowServices) {
  const { appKeys, disarmReportCapture, followMeter } = services;
  let pendingDestination: { destination: Destination; age(): number } | null = null;
  let lastUser: string | null = null;

  function hidesMainWindowOnClose(): boolean {
    const stays = process.platform === 'win32' && !isShuttingDown() && !!appState.tray;
    return stays && services.worksInBackground();
  }

  function createWindow(show = true): BrowserWindow {
    appState.mainPageShown = true;
    const placementFile = join(app.getPath('userData'), 'main-window.json');
    const { maximized, ...bounds } = mainWindowBounds(
      savedPlacement(placementFile),
      displayWorkAreas(),
    );
    const window = new BrowserWindow({
      ...bounds,
      show,
      backgroundColor: BACKGROUND,
      ...(process.platform === 'darwin'
        ? { titleBarStyle: 'hiddenInset' }
        : {
            titleBarStyle: 'hidden',
            titleBarOverlay: { height: 44, color: BACKGROUND, symbolColor: '#b5bac1' },
          }),
      webPreferences: {
        preload: join(import.meta.dirname, '../bridge/main-window.cjs'),
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
        // Alerts sound also when nobody has touched the page since the start.
        autoplayPolicy: 'no-user-gesture-required',
        devTools: !app.isPackaged,
      },
    });

    limitSize(window, bounds);
    const settle = () => {
      if (maximized) window.maximize();
      rememberMainWindow(window, placementFile);
    };
    // Maximizing shows a window, so a hidden one has to wait.
    if (show) settle();
    else window.once('show', settle);

    const page = window.webContents;
    confineToAppPages(page, appState.vantorPages);
    page.on('render-process-gone', () => {
      disarmReportCapture();
      // Closing may only hide the window, which would come back as empty as it is now.
      setTimeout(() => {
        if (hasLivePage(window)) page.reload();
      }, RELOAD_MS).unref();
    });
    page.on('did-start-navigation', (details) => {
      if (details.isMainFrame && !details.isSameDocument) disarmReportCapture();
    });
    page.on('console-message', ({ level, message, sourceId, lineNumber }) => {
      console.info(`[renderer:${level}] ${message} (${sourceId}:${lineNumber})`);
    });

    window.on('close', (event) => {
      if (!hidesMainWindowOnClose()) return;
      event.preventDefault();
      window.hide();
      announceBackgroundRunning(appKeys());
    });
    const ticking = setInterval(() => sendToPage(window, 'vantor:tick'), TICK_MS).unref();
    window.on('session-end', shutDownNow);
    window.on('closed', () => {
      clearInterval(ticking);
      if (appState.mainWindow === window) {
        disarmReportCapture();
        appState.mainWindow = null;
        pendingDestination = null;
      }
      if (process.platform !== 'darwin') app.quit();
    });

    appState.mainWindow = window;
    followMeter(window);
    window
      .loadURL(appState.vantorPages.main + pageQuery(buildSettings))
      .then(() => console.info(MAIN_WINDOW_LOADED))
      .catch((error) => console.error('[main-window] could not load the page', error));
    return window;
  }

  /** Null when the app is about to end: nothing may open that vanishes again at once. */
  function showMainWindow(): BrowserWindow | null {
    if (isShuttingDown()) return null;
    const window = hasLivePage(appState.mainWindow) ? appState.mainWindow : createWindow();
    if (window.isMinimized()) window.restore();
    // A display that goes away takes along what is hidden.
    const areas = displayWorkAreas();
    if (!isInReach(window.getNormalBounds(), areas)) fitWindow(window, areas);
    window.show();
    window.focus();
    if (process.platform === 'darwin') app.focus({ steal: true });
    return window;
  }

  function toggleMainWindow(): void {
    const window = appState.mainWindow;
    const inFront = isOnScreen(window) && window.isFocused();
    if (!inFront) showMainWindow();
    else if (appState.tray || process.platform === 'darwin') hideWindow(window);
    else window.minimize();
  }

  /** Opens a place in the app, now or as soon as the main page can. */
  function openInApp(destination: Destination): void {
    const window = showMainWindow();
    if (!window) return;
    pendingDestination = { destination, age: stopwatch() };
    if (!window.webContents.isLoading()) sendToPage(window, 'vantor:open-destination', destination);
  }

  /** What waits to be opened is for whoever was signed in last, who may have to sign in again. */
  function followUser(userId: string | null): void {
    if (userId === null) return;
    if (lastUser !== null && userId !== lastUser) pendingDestination = null;
    lastUser = userId;
  }

  /** Makes room for a game that starts, on another display if there is one, and comes back after it. */
  function showWorkspaceAfterGameChange(running: boolean, gameArea?: Rectangle): void {
    const window = appState.mainWindow;
    if (process.platform !== 'win32' || isShuttingDown() || !hasLivePage(window)) return;
    const areas = displayWorkAreas();
    const [primary] = areas;
    if (!primary) return;
    // Most games start on the primary display.
    const isFree = (display: Rectangle) => !isInReach(gameArea ?? primary, [display]);
    const area = (running && areas.find(isFree)) || primary;

    // Only coming back from the taskbar takes the keyboard, which belongs to the game now. To change
    // this moves it as well, so that a window in sight is left alone.
    const guarded = running && window.isMinimized();
    if (guarded) window.setFocusable(false);
    try {
      if (window.isMinimized()) window.restore();
      fitWindow(window, [area]);
      if (running) window.showInactive();
      else showMainWindow();
    } finally {
      if (guarded && !window.isDestroyed()) window.setFocusable(true);
    }
  }

  handle('vantor:take-pending-destination', () => {
    const taken = pendingDestination;
    pendingDestination = null;
    if (!taken || taken.age() > PENDING_DESTINATION_MAX_AGE_MS) return null;
    return taken.destination;
  });
  receive('vantor:destination-delivered', () => {
    pendingDestination = null;
  });

  return {
    createWindow,
    showMainWindow,
    toggleMainWindow,
    openInApp,
    followUser,
    showWorkspaceAfterGameChange,
  };
}
