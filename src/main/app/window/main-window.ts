import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, BrowserWindow, type Rectangle } from 'electron';
import { confineToAppPages } from '@/main/app/app-pages';
import { appState } from '@/main/app/app-state';
import { handle, receive } from '@/main/system/handle';
import { hasLivePage, sendToPage } from '@/main/system/page-push';
import type { AppDestination } from '@/shared/app-destination';
import { buildSettings } from '@/shared/build-settings';
import { pageQuery } from '@/shared/page-settings';
import { announceBackgroundRunning } from './background-notice';
import {
  displayWorkAreas,
  isInReach,
  MIN_HEIGHT,
  MIN_WIDTH,
  mainWindowBounds,
  rememberMainWindow,
  savedRect,
} from './window-layout';

const PENDING_DESTINATION_MAX_AGE_MS = 120_000;
/** Keeps a page that fails at its start from failing without a pause. */
const RELOAD_MS = 1000;
const BACKGROUND = '#111318';

/** A place in the app that something outside the main page leads to. */
export type Destination = AppDestination | { kind: 'trade-board'; code: string };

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

let services: MainWindowServices | null = null;
let pendingDestination: { destination: Destination; requestedAt: number } | null = null;

function opened(): MainWindowServices {
  if (!services) throw new Error('Open the main window services before a window.');
  return services;
}

export function openMainWindowServices(mainWindowServices: MainWindowServices): void {
  services = mainWindowServices;
}

function savedPlacement(path: string) {
  try {
    return savedRect(JSON.parse(readFileSync(path, 'utf8')));
  } catch {
    return null;
  }
}

export function hidesMainWindowOnClose(): boolean {
  const { isQuitting, tray } = appState;
  return process.platform === 'win32' && !isQuitting && !!tray && opened().worksInBackground();
}

export function createWindow(show = true): BrowserWindow {
  const { appKeys, disarmReportCapture, followMeter } = opened();
  appState.mainPageShown = true;
  const placementFile = join(app.getPath('userData'), 'main-window.json');
  const { maximized, ...bounds } = mainWindowBounds(
    savedPlacement(placementFile),
    displayWorkAreas(),
  );
  const window = new BrowserWindow({
    ...bounds,
    show,
    minWidth: MIN_WIDTH,
    minHeight: MIN_HEIGHT,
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
      devTools: !app.isPackaged,
    },
  });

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
  window.on('session-end', () => {
    appState.isQuitting = true;
  });
  window.on('closed', () => {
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
    .catch((error) => console.error('[main-window] could not load the page', error));
  return window;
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
  window.setBounds({ x, y, width, height });
  if (maximized) window.maximize();
}

export function showMainWindow(): BrowserWindow {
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

export function toggleMainWindow(): void {
  const window = appState.mainWindow;
  const inFront =
    hasLivePage(window) && window.isVisible() && !window.isMinimized() && window.isFocused();
  if (!inFront) showMainWindow();
  else if (appState.tray || process.platform === 'darwin') window.hide();
  else window.minimize();
}

/** Opens a place in the app, now or as soon as the main page can. */
export function openInApp(destination: Destination): void {
  const window = showMainWindow();
  pendingDestination = { destination, requestedAt: Date.now() };
  if (!window.webContents.isLoading()) sendToPage(window, 'vantor:open-destination', destination);
}

export function registerDestinationChannels(): void {
  handle('vantor:take-pending-destination', () => {
    const taken = pendingDestination;
    pendingDestination = null;
    if (!taken || Date.now() - taken.requestedAt > PENDING_DESTINATION_MAX_AGE_MS) return null;
    return taken.destination;
  });
  receive('vantor:destination-delivered', () => {
    pendingDestination = null;
  });
}

/** Makes room for a game that starts, on another display if there is one, and comes back after it. */
export function showWorkspaceAfterGameChange(running: boolean): void {
  const window = appState.mainWindow;
  if (process.platform !== 'win32' || appState.isQuitting || !hasLivePage(window)) return;
  const [primary, ...others] = displayWorkAreas();
  const area = (running && others[0]) || primary;
  if (!area) return;

  // Moving must not take the keyboard from the game that just started.
  if (running) window.setFocusable(false);
  try {
    if (window.isMinimized()) window.restore();
    fitWindow(window, [area]);
    if (running) window.showInactive();
    else showMainWindow();
  } finally {
    if (running && !window.isDestroyed()) window.setFocusable(true);
  }
}
