import type { EventEmitter } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { appState } from '@/main/app/app-state';
import { stayOpen } from '@/main/system/shutdown';
import { testChannels } from '../../../../tests/support/channel-tester';
import { type MainWindow, openMainWindow } from './main-window';

const shell = vi.hoisted(() => ({
  folder: '',
  quit: 0,
  notices: [] as string[],
  /** The system lets the player see them. */
  showsNotices: true,
  displays: [{ id: 1, workArea: { x: 0, y: 0, width: 1920, height: 1040 } }],
}));

vi.mock('electron', async () => {
  const { EventEmitter } = await import('node:events');

  class Page extends EventEmitter {
    // The page that the channel tester sends from.
    id = 0;
    loading = true;
    sent: unknown[][] = [];
    reloads = 0;
    mainFrame = { url: '' };
    isDestroyed = () => false;
    isLoading = () => this.loading;
    setWindowOpenHandler() {}
    reload() {
      this.reloads += 1;
    }
    send(...message: unknown[]) {
      this.sent.push(message);
    }
  }

  class BrowserWindow extends EventEmitter {
    webContents = new Page();
    options: Record<string, unknown>;
    bounds = { x: 100, y: 100, width: 1200, height: 800 };
    visible: boolean;
    focused = false;
    calls: string[] = [];
    constructor(options: { show: boolean }) {
      super();
      this.options = options;
      this.visible = options.show;
    }
    async loadURL(url: string) {
      this.webContents.mainFrame.url = url;
    }
    isDestroyed = () => false;
    isVisible = () => this.visible;
    minimized = false;
    isMinimized = () => this.minimized;
    restore() {
      this.minimized = false;
      this.calls.push('restored');
    }
    isMaximized = () => false;
    isFocused = () => this.focused;
    fullScreen = false;
    isFullScreen = () => this.fullScreen;
    setFullScreen(fullScreen: boolean) {
      this.fullScreen = fullScreen;
    }
    getNormalBounds = () => this.bounds;
    getBounds = () => this.bounds;
    setBounds(bounds: typeof this.bounds) {
      this.bounds = bounds;
    }
    least = [0, 0];
    setMinimumSize(...size: number[]) {
      this.least = size;
    }
    setFocusable(focusable: boolean) {
      this.calls.push(`focusable ${focusable}`);
    }
    show() {
      this.visible = true;
    }
    showInactive() {
      this.calls.push('shown inactive');
    }
    focus() {
      this.focused = true;
    }
    hide() {
      this.visible = false;
      this.focused = false;
    }
  }

  class Notification extends EventEmitter {
    static isSupported = () => true;
    constructor({ body }: { body: string }) {
      super();
      shell.notices.push(body);
    }
    show() {
      if (shell.showsNotices) this.emit('show');
    }
  }

  return {
    BrowserWindow,
    Notification,
    app: { isPackaged: true, getPath: () => shell.folder, quit: () => void shell.quit++ },
    screen: {
      getPrimaryDisplay: () => shell.displays[0],
      getAllDisplays: () => shell.displays,
    },
  };
});

const platform = process.platform;
let worksInBackground: boolean;
let channels: ReturnType<typeof testChannels>;
let mainWindow: MainWindow;

function open() {
  return mainWindow.createWindow() as unknown as Electron.BrowserWindow & {
    visible: boolean;
    minimized: boolean;
    focused: boolean;
    calls: string[];
    bounds: Electron.Rectangle;
    least: number[];
    options: Electron.BrowserWindowConstructorOptions;
    webContents: { loading: boolean; sent: unknown[][]; reloads: number };
  };
}

function close(window: EventEmitter) {
  const preventDefault = vi.fn();
  window.emit('close', { preventDefault });
  if (preventDefault.mock.calls.length === 0) window.emit('closed');
}

beforeEach(() => {
  Object.defineProperty(process, 'platform', { value: 'win32' });
  Object.assign(shell, { folder: mkdtempSync(join(tmpdir(), 'window-')), quit: 0, notices: [] });
  worksInBackground = true;
  channels = testChannels();
  appState.mainWindow = null;
  appState.tray = {} as Electron.Tray;
  stayOpen();
  mainWindow = openMainWindow(channels, {
    worksInBackground: () => worksInBackground,
    appKeys: () => ['Ctrl', 'Shift', 'B'],
    disarmReportCapture() {},
    followMeter() {},
  });
});

afterEach(() => {
  vi.useRealTimers();
  Object.defineProperty(process, 'platform', { value: platform });
});

test('the page is isolated from the system', () => {
  expect(open().options.webPreferences).toMatchObject({
    contextIsolation: true,
    sandbox: true,
    nodeIntegration: false,
    devTools: false,
  });
});

test('closing hides the window while something works on, and says so once', () => {
  const window = open();
  close(window);
  close(window);
  expect(window.visible).toBe(false);
  expect(shell).toMatchObject({
    quit: 0,
    notices: [
      'It stays in the tray so alerts keep arriving. Ctrl+Shift+B brings it back. Quit it from the tray icon.',
    ],
  });

  worksInBackground = false;
  close(window);
  expect(appState.mainWindow).toBeNull();
  expect(shell.quit).toBe(1);

  worksInBackground = true;
  const last = open();
  last.emit('session-end');
  close(last);
  expect(appState.mainWindow).toBeNull();
  // What opened now would vanish again at once.
  expect(mainWindow.showMainWindow()).toBeNull();
});

test('a notice that the system kept from the player is tried again', () => {
  const window = open();
  for (const shown of [false, true, true]) {
    shell.showsNotices = shown;
    close(window);
  }
  expect(shell.notices).toHaveLength(2);
});

test('a page whose process ended is loaded again', () => {
  vi.useFakeTimers();
  const { webContents } = open();
  webContents.emit('render-process-gone', {}, { reason: 'oom' });
  vi.advanceTimersByTime(1000);
  expect(webContents.reloads).toBe(1);
});

test('the app key brings the window to the front and away again', () => {
  const window = open();
  mainWindow.toggleMainWindow();
  expect(window.focused).toBe(true);
  mainWindow.toggleMainWindow();
  expect(window.visible).toBe(false);
  mainWindow.toggleMainWindow();
  expect(window.visible).toBe(true);
});

test('on macOS a window leaves the full screen before it is hidden', () => {
  Object.defineProperty(process, 'platform', { value: 'darwin' });
  const window = open();
  window.focused = true;
  window.setFullScreen(true);
  mainWindow.toggleMainWindow();
  expect([window.isFullScreen(), window.visible]).toEqual([false, true]);
  window.emit('leave-full-screen');
  expect(window.visible).toBe(false);
});

test('a hidden window whose display is gone comes back on the one that is left', () => {
  const window = open();
  window.bounds = { x: 2600, y: 200, width: 1200, height: 800 };
  close(window);
  mainWindow.toggleMainWindow();
  expect(window.bounds).toEqual({ x: 360, y: 120, width: 1200, height: 800 });

  // Where the player put it, it stays.
  window.bounds.x = -300;
  close(window);
  mainWindow.toggleMainWindow();
  expect(window.bounds.x).toBe(-300);
});

test('a destination waits for a page that still loads, but not for long', async () => {
  vi.useFakeTimers();
  const window = open();
  const take = (from: 'main' | 'meter' = 'main') =>
    channels.request(from, 'vantor:take-pending-destination');

  const market = { kind: 'trade-board', code: 'BVM1:1' } as const;
  mainWindow.openInApp(market);
  expect(window.webContents.sent).toEqual([]);
  expect(await take('meter')).toBeNull();
  expect(await take()).toEqual(market);
  expect(await take()).toBeNull();

  mainWindow.openInApp(market);
  vi.advanceTimersByTime(120_001);
  expect(await take()).toBeNull();

  // It waits for its player to sign in again, but leads nobody else to it.
  for (const [next, waiting] of [
    ['mira', market],
    ['tamsin', null],
  ] as const) {
    mainWindow.followUser('mira');
    mainWindow.openInApp(market);
    mainWindow.followUser(null);
    mainWindow.followUser(next);
    expect(await take()).toEqual(waiting);
  }

  window.webContents.loading = false;
  mainWindow.openInApp(market);
  expect(window.webContents.sent).toContainEqual(['vantor:open-destination', market]);
  channels.send('main', 'vantor:destination-delivered');
  expect(await take()).toBeNull();
});

test('a display smaller than the window wants to be shows all of it', () => {
  const { displays } = shell;
  onTestFinished(() => void Object.assign(shell, { displays }));
  shell.displays = [{ id: 1, workArea: { x: 0, y: 0, width: 1097, height: 577 } }];
  const window = open();
  expect(window.options).toMatchObject({ width: 1097, height: 577 });
  expect(window.least).toEqual([1000, 577]);
});

test('a game that starts keeps the keyboard while the window moves away', () => {
  const window = open();
  shell.displays = [
    shell.displays[0]!,
    { id: 2, workArea: { x: 1920, y: 0, width: 1920, height: 1080 } },
  ];
  mainWindow.showWorkspaceAfterGameChange(true);
  expect(window.bounds).toEqual({ x: 2280, y: 140, width: 1200, height: 800 });
  expect(window.calls).toEqual(['shown inactive']);
  expect(window.focused).toBe(false);
  mainWindow.showWorkspaceAfterGameChange(false);
  expect(window.bounds.x).toBe(360);
  expect(window.focused).toBe(true);
  // A game on the other display leaves the first one free.
  mainWindow.showWorkspaceAfterGameChange(true, shell.displays[1]!.workArea);
  expect(window.bounds.x).toBe(360);

  Object.assign(window, { minimized: true, calls: [] });
  mainWindow.showWorkspaceAfterGameChange(true);
  expect(window.calls.slice(0, 2)).toEqual(['focusable false', 'restored']);
  expect(window.calls.at(-1)).toBe('focusable true');
});
