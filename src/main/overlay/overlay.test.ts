import { EventEmitter } from 'node:events';
import { app, BrowserWindow, ipcMain, screen } from 'electron';
import { shellState } from 'stand-ins/shell/desktop/shell-state';
import { user32 } from 'stand-ins/shell/desktop/user32';
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { ProcessEntry } from '@/main/games/process-list';
import { openChannels } from '@/main/system/handle';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import type { OverlayStatus } from '@/shared/overlay/overlay';
import { openShell, remembered, testPages } from '../../../tests/support/shell-windows';
import { createOverlay, type Overlay } from './overlay';

vi.mock('electron', async () => {
  await import('../../../tests/support/shell-windows');
  return import('stand-ins/shell/electron');
});

vi.mock('@/main/overlay/input/user32', async () => {
  const { user32 } = await import('stand-ins/shell/desktop/user32');
  return { windowsUser32: () => (process.platform === 'win32' ? user32 : null) };
});

/** Whatever runs on this machine, no game does but those that a test starts. */
const machine = vi.hoisted(() => ({ processes: [] as ProcessEntry[] }));
vi.mock('@/main/games/process-list', async (original) => ({
  ...(await original<object>()),
  runningProcesses: async () => machine.processes,
}));

/** What the host offers inside of games, where there is one. */
const host = vi.hoisted(() => ({ packages: undefined as object | undefined }));
vi.mock('@/main/system/overwolf-host', () => ({ hostPackages: () => host.packages }));

const { platform } = process;
const playSystem = (value: string) => Object.defineProperty(process, 'platform', { value });

/** Real windows take their time on a busy machine. */
const soon = (check: () => void | Promise<void>) => vi.waitFor(check, { timeout: 8000 });

const rect = { x: 100, y: 50, width: 400, height: 300 };

let overlay: Overlay;
let user: string | null = null;
let mainWindow: BrowserWindow | null = null;
const log = vi.fn();

beforeAll(async () => {
  await openShell(app);
});

beforeEach(async () => {
  user = 'mira';
  mainWindow = null;
  // Every test registers the channels anew.
  const carrier: Parameters<typeof openChannels>[0] = {
    handle(channel, handler) {
      ipcMain.removeHandler(channel);
      ipcMain.handle(channel, handler);
    },
    removeHandler: (channel) => ipcMain.removeHandler(channel),
    on(channel, listener) {
      ipcMain.removeAllListeners(channel);
      return ipcMain.on(channel, listener);
    },
  };
  overlay = createOverlay({
    ...testPages,
    channels: openChannels(carrier, {
      pages: testPages.pages,
      nameOf: (id) => overlay.windowName(id),
    }),
    webOrigin: 'http://localhost:1',
    mainWindow: () => mainWindow,
    openInApp: vi.fn(),
    sessionUser: () => user,
    followGuide: vi.fn(),
    toggleMeter: vi.fn(),
    meterHotkeyAnywhere: false,
    inWorld: () => false,
    timedParseChanged: vi.fn(),
    log,
    recordFeatureUse: vi.fn(),
  });
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', 'Aion 2');
  overlay.start();
  await loaded('stage', 'toolbar');
});

afterEach(() => {
  overlay.stop();
  machine.processes = [];
  playSystem(platform);
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

/** What has the keyboard. */
const typedInto = () => {
  const window = BrowserWindow.getFocusedWindow();
  return window && overlay.windowName(window.webContents.id);
};

function windowOf(name: string): BrowserWindow {
  const windows = BrowserWindow.getAllWindows();
  const found = windows.find(({ webContents }) => overlay.windowName(webContents.id) === name);
  if (!found) throw new Error(`There is no window ${name}`);
  return found;
}

const onScreen = () =>
  BrowserWindow.getAllWindows()
    .filter((window) => window.isVisible())
    .map(({ webContents }) => overlay.windowName(webContents.id));

/** Has a page send a message, as its own script would. */
function say(name: string, channel: string, ...values: unknown[]) {
  const script = `bridge.send(...${JSON.stringify([channel, ...values])})`;
  return windowOf(name).webContents.executeJavaScript(script);
}

/** Waits for the windows, whose pages then have nothing to say by themselves. */
async function loaded(...names: string[]) {
  const loading = (name: string) => windowOf(name).webContents.isLoading();
  await soon(() => expect(names.filter(loading)).toEqual([]));
}

/** What a page is told when it asks. */
const ask = (name: string, channel: string, ...values: unknown[]) =>
  windowOf(name).webContents.executeJavaScript(
    `bridge.ask(...${JSON.stringify([channel, ...values])})`,
  ) as Promise<OverlayStatus>;

const draw = (widget: string, place: typeof rect | null = rect) =>
  say(widget, 'overlay:widget-rect', { widget, rect: place });

function passMinutes() {
  const now = performance.now.bind(performance);
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + 6 * 60_000);
  onTestFinished(() => clock.mockRestore());
}

/** Has a window replaced that hears no presses, also after it was shown anew. */
async function replaceDeaf(name: string) {
  const deaf = windowOf(name);
  await say(name, 'overlay:input-lost');
  passMinutes();
  await say(name, 'overlay:input-lost');
  await soon(() => expect(windowOf(name)).not.toBe(deaf));
  await loaded(name);
}

/** The timers under a second that are started from now on and still run. */
function quickTimers() {
  const running = new Set<unknown>();
  const { setInterval: start, clearInterval: end } = globalThis;
  vi.stubGlobal('setInterval', (run: () => void, period: number) => {
    const timer = start(run, period);
    if (period < 1000) running.add(timer);
    return timer;
  });
  vi.stubGlobal('clearInterval', (timer: NodeJS.Timeout) => {
    running.delete(timer);
    end(timer);
  });
  return running;
}

async function play(game: string) {
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', game);
  // The player's own games are looked for at once.
  await ask('toolbar', 'overlay:update-settings', { games: [`${game}.exe`] });
  const status = async () => (await ask('toolbar', 'overlay:get-status')).runningGame ?? '';
  await soon(async () => expect(await status()).toBe(game));
}

async function endGame() {
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', '');
  // The player's own games are looked for at once.
  await ask('toolbar', 'overlay:update-settings', { games: ['other.exe'] });
  await soon(async () => expect((await ask('toolbar', 'overlay:get-status')).visible).toBe(false));
}

test('a window and its page exist once there is something to show in it', async () => {
  const names = () =>
    BrowserWindow.getAllWindows().map(({ webContents }) => overlay.windowName(webContents.id));
  expect(names()).toEqual(['stage', 'toolbar']);
  await say('toolbar', 'overlay:timer-windows', ['buffs']);
  await say('toolbar', 'overlay:farming-toggle');
  await soon(() => expect(names()).toContain('farming'));
  expect(names()).not.toContain('buffs');
  overlay.showMeter(true);
  expect(names()).toEqual(['stage', 'toolbar', 'farming', 'meter', 'buffs']);

  // Without a game the main window hears of alerts, and the stage once that one is gone.
  await endGame();
  overlay.stop();
  mainWindow = new BrowserWindow();
  onTestFinished(() => mainWindow?.destroy());
  overlay.start();
  expect(names()).toEqual([null]);
  // Of a game's events the stage tells, also while the game still loads.
  machine.processes = [{ name: 'AION2.exe', pid: 1, path: null, windowTitle: null }];
  await soon(() => expect(names()).toEqual([null, 'stage']));
  mainWindow.destroy();
  await soon(() => expect(names()).toEqual(['stage']));
});

test('the events of a game are followed for a player who looks at something else', async () => {
  playSystem('win32');
  mainWindow = new BrowserWindow();
  onTestFinished(() => mainWindow?.destroy());
  overlay.stop();
  overlay.start();
  await soon(() => expect(windowOf('stage').isVisible()).toBe(false));
  expect(() => windowOf('toolbar')).toThrow();
});

test('some minutes after the game, the windows are gone until the next one', async () => {
  const names = () =>
    BrowserWindow.getAllWindows().map(({ webContents }) => overlay.windowName(webContents.id));
  mainWindow = new BrowserWindow();
  onTestFinished(() => mainWindow?.destroy());
  await say('toolbar', 'overlay:fights-show');
  await loaded('fights');
  await draw('fights');
  await endGame();
  expect(names()).toContain('toolbar');
  passMinutes();
  // Whatever happens next, the app looks at its windows again.
  overlay.showMeter(false);
  // What the player has open stays.
  expect(names()).toEqual([null, 'fights']);

  const second = { x: 1920, y: 0, width: 1280, height: 720 } as const;
  const display = { ...screen.getPrimaryDisplay(), bounds: second };
  const near = vi.spyOn(screen, 'getDisplayNearestPoint').mockReturnValue(display);
  onTestFinished(() => near.mockRestore());
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', 'Another game');
  await soon(() => expect(names()).toEqual([null, 'fights', 'stage', 'toolbar']));
  // Alerts come where the player is.
  expect(windowOf('stage').getBounds()).toEqual(second);
}, 30_000);

test('on Windows the stage follows the player into the game, wherever the pointer is', async () => {
  const second = { x: 1920, y: 0, width: 1280, height: 720 } as const;
  const home = screen.getPrimaryDisplay();
  const near = vi.spyOn(screen, 'getDisplayNearestPoint');
  near.mockImplementation(({ x }) => (x < 1920 ? home : { ...home, bounds: second }));
  const place = vi.spyOn(user32, 'GetWindowRect').mockImplementation((_game, edges) => {
    edges.set([1920, 0, 3200, 720]);
    return 1;
  });
  onTestFinished(() => {
    near.mockRestore();
    place.mockRestore();
  });
  await ask('toolbar', 'overlay:update-settings', { onlyAboveGame: false });
  await say('stage', 'overlay:presence', { content: true });
  await draw('toolbar');
  await soon(() => expect(onScreen()).toEqual(['stage', 'toolbar']));
  expect(windowOf('stage').getBounds()).toEqual(home.bounds);

  playSystem('win32');
  machine.processes = [{ name: 'Game.exe', pid: 1, path: null, windowTitle: null }];
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', '');
  await ask('toolbar', 'overlay:update-settings', { games: ['Game.exe'] });
  await soon(() => expect(windowOf('stage').getBounds()).toEqual(second));
});

test('the toolbar lives as long as a tool lies open, whose game it alone knows', async () => {
  await say('toolbar', 'overlay:panel-open', true);
  expect(await ask('toolbar', 'overlay:tools-open', '/tools/aion-2/map')).toBe(true);
  await say('toolbar', 'overlay:tools-context', 'aion-2');
  await say('toolbar', 'overlay:panel-open', false);
  await endGame();
  const toolbar = windowOf('toolbar');
  passMinutes();
  overlay.showMeter(false);
  expect(windowOf('toolbar')).toBe(toolbar);
});

test('every window lies above the game and shows nothing but what its page draws', async () => {
  overlay.showMeter(true);
  await say('toolbar', 'overlay:healing-window', true);
  await say('toolbar', 'overlay:timer-windows', ['buffs']);
  await say('toolbar', 'overlay:fights-show');
  await say('toolbar', 'overlay:farming-toggle');
  const names = ['stage', 'toolbar', 'meter', 'hps', 'buffs', 'farming', 'fights'];
  await loaded(...names);
  for (const name of names) {
    const { options, look } = remembered(windowOf(name));
    const switchable = name === 'fights';
    const typedInto = process.platform === 'linux' && ['toolbar', 'farming'].includes(name);
    expect(options, name).toMatchObject({
      show: false,
      frame: false,
      thickFrame: false,
      transparent: true,
      backgroundColor: '#00000000',
      hasShadow: false,
      resizable: false,
      movable: false,
      minimizable: false,
      maximizable: false,
      fullscreenable: false,
      skipTaskbar: !switchable,
      focusable: switchable || typedInto,
      title: switchable ? 'Brevane overlay' : '',
      webPreferences: {
        preload: testPages.preloadPath,
        devTools: true,
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
        backgroundThrottling: false,
        ...(name === 'stage' && { autoplayPolicy: 'no-user-gesture-required' }),
        additionalArguments: [],
      },
    });
    expect(look, name).toMatchObject({
      alwaysOnTop: true,
      level: 'screen-saver',
      allWorkspaces: true,
      ignoresMouse: name === 'stage',
    });
  }
  expect(windowOf('stage').getBounds()).toEqual(screen.getPrimaryDisplay().bounds);
  expect(onScreen()).toEqual([]);
});

test('the meter follows the game, and its page the meter', async () => {
  overlay.showMeter(true);
  await loaded('meter');
  const meter = windowOf('meter');
  const sent = vi.spyOn(meter.webContents, 'send');
  const told = (channel: string) => sent.mock.calls.filter(([name]) => name === channel);
  await draw('meter');
  await soon(() => expect(onScreen()).toEqual(['meter']));
  expect(meter.getBounds()).toEqual(rect);
  expect(overlay.meterVisible()).toBe(true);

  const status = { enabled: true, available: true, encounter: null, party: null } as MeterStatus;
  sent.mockClear();
  overlay.publishMeter(status);
  overlay.publishMeter(status);
  expect(told('aion2:meter')).toHaveLength(2);

  await play('Throne and Liberty');
  expect(onScreen()).toEqual([]);
  sent.mockClear();
  for (let times = 0; times < 5; times += 1) {
    overlay.publishMeter(status);
    overlay.showMeter(true);
  }
  expect(sent).not.toHaveBeenCalled();

  await play('Aion 2');
  expect(onScreen()).toEqual(['meter']);
  expect(told('aion2:meter')).not.toHaveLength(0);
});

test('a page places its own window only', async () => {
  await say('toolbar', 'overlay:fights-show');
  await loaded('fights');
  await say('toolbar', 'overlay:widget-rect', { widget: 'fights', rect });
  await draw('toolbar');
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
});

test('what the player opens gets the keyboard once, and never when it comes back by itself', async () => {
  await draw('toolbar');
  await say('toolbar', 'overlay:farming-toggle');
  await loaded('farming');
  await draw('farming');
  await soon(() => expect(typedInto()).toBe('farming'));
  // The page withdraws after a while without loot, and returns with the next.
  await draw('farming', null);
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
  await draw('farming');
  await soon(() => expect(onScreen()).toEqual(['toolbar', 'farming']));
  expect(typedInto()).toBeNull();
  // Who presses its key while there is nothing to see wants it to appear.
  await draw('farming', null);
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
  await say('toolbar', 'overlay:farming-toggle');
  await draw('farming');
  await soon(() => expect(typedInto()).toBe('farming'));

  // What turns up only minutes later finds the player in the middle of a fight.
  await draw('farming', null);
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
  const timers = vi.spyOn(globalThis, 'setTimeout');
  await say('toolbar', 'overlay:farming-toggle');
  const lapse = () => timers.mock.calls.find(([, delay]) => delay === 10_000)?.[0];
  await soon(() => expect(lapse()).toBeDefined());
  lapse()?.();
  timers.mockRestore();
  await draw('farming');
  await soon(() => expect(onScreen()).toEqual(['toolbar', 'farming']));
  expect(typedInto()).toBeNull();
});

test('the panel gets the keyboard although its window was hidden, and gives it back', async () => {
  await say('toolbar', 'overlay:panel-open', true);
  await draw('toolbar');
  await soon(() => expect(typedInto()).toBe('toolbar'));
  // The player may close it like any window.
  const told = vi.spyOn(windowOf('toolbar').webContents, 'send');
  windowOf('toolbar').close();
  expect(told).toHaveBeenCalledWith('overlay:close-panel');
  await say('toolbar', 'overlay:panel-open', false);
  await soon(() => expect(typedInto()).toBeNull());
  expect(onScreen()).toEqual(['toolbar']);

  // A new window begins without the panel, and leaves the keyboard alone.
  await say('toolbar', 'overlay:panel-open', true);
  await soon(() => expect(typedInto()).toBe('toolbar'));
  await replaceDeaf('toolbar');
  await draw('toolbar');
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
  expect(typedInto()).toBeNull();
});

test('on Windows a window that closes gives the keyboard to the game, not to one that lies open', async () => {
  playSystem('win32');
  await ask('toolbar', 'overlay:update-settings', { onlyAboveGame: false });
  await say('toolbar', 'overlay:farming-toggle');
  await loaded('farming');
  await draw('farming');
  await soon(() => expect(typedInto()).toBe('farming'));
  windowOf('farming').blur();
  await say('toolbar', 'overlay:fights-show');
  await loaded('fights');
  await draw('fights');
  await soon(() => expect(typedInto()).toBe('fights'));
  await say('toolbar', 'overlay:fights-hide');
  await soon(() => expect(onScreen()).toEqual(['farming']));
  expect(typedInto()).toBeNull();
});

test.each(['hide', 'minimize'] as const)(
  'on Windows the keyboard goes back past a main window after its %s',
  async (leave) => {
    playSystem('win32');
    await say('stage', 'overlay:presence', { content: true });
    await ask('toolbar', 'overlay:update-settings', { onlyAboveGame: false });
    mainWindow = new BrowserWindow();
    onTestFinished(() => mainWindow?.destroy());
    mainWindow.focus();
    await say('toolbar', 'overlay:panel-open', true);
    await draw('toolbar');
    await soon(() => expect(typedInto()).toBe('toolbar'));
    mainWindow[leave]();
    await say('toolbar', 'overlay:panel-open', false);
    await soon(() => expect(BrowserWindow.getFocusedWindow()).toBeNull());
  },
);

/** Starts the overlay beside a game that lets the toolbar in; the answer is the window in there. */
function playWithHost() {
  const game = { classId: 765, id: 7, supported: true, type: 'Game', processInfo: { pid: 9 } };
  const picture = { size: { width: 800, height: 600 }, focused: true };
  let inside: BrowserWindow | undefined;
  const api = Object.assign(new EventEmitter(), {
    createWindow: async (options: object) => {
      inside = new BrowserWindow(options);
      return { window: inside };
    },
    getActiveGameInfo: () => ({ gameInfo: game, gameWindowInfo: picture }),
    registerGames: vi.fn(),
    requestGameInjection: vi.fn(),
    enterExclusiveMode: vi.fn(),
    exitExclusiveMode: vi.fn(),
  });
  host.packages = { overlay: api, on: vi.fn() };
  overlay.stop();
  overlay.start();
  host.packages = undefined;
  api.emit('game-launched', game, { inject: vi.fn(), dismiss: vi.fn() });
  api.emit('game-injected', game);
  return () => inside;
}

test('the panel stays inside a game that its host alone knows of', async () => {
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', '');
  const inside = playWithHost();
  // Before anybody asks for it: a panel that opens meanwhile would do so outside of the game.
  await soon(() => expect(windowOf('toolbar')).toBe(inside()));
  overlay.togglePanel();
  await loaded('toolbar');
  await ask('toolbar', 'overlay:tools-status');
  await say('toolbar', 'overlay:panel-open', true);
  await say('toolbar', 'overlay:panel-open', false);
  passMinutes();
  overlay.showMeter(false);
  expect(windowOf('toolbar')).toBe(inside());
});

test('a panel whose game closed it leaves the keyboard alone when the toolbar comes back', async () => {
  const inside = playWithHost();
  await soon(() => expect(windowOf('toolbar')).toBe(inside()));
  await loaded('toolbar');
  await say('toolbar', 'overlay:panel-open', true);
  await draw('toolbar');
  await soon(() => expect(typedInto()).toBe('toolbar'));

  inside()?.destroy();
  await loaded('toolbar');
  await say('toolbar', 'overlay:panel-open', false);
  await draw('toolbar');
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
  expect(typedInto()).toBeNull();
});

test('on Windows the dialog lies above what it was opened over, and later behind it', async () => {
  playSystem('win32');
  await ask('toolbar', 'overlay:update-settings', { onlyAboveGame: false });
  await say('toolbar', 'overlay:fights-show');
  await loaded('fights');
  await draw('toolbar');
  await draw('fights');
  await soon(() => expect(typedInto()).toBe('fights'));
  // Its page draws anew while the player has turned to another program.
  await draw('fights', null);
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
  await draw('fights');
  await soon(() => expect(onScreen()).toHaveLength(2));
  const order = log.mock.calls.filter(([event]) => event === 'overlay-window-order');
  expect(order.map(([, fields]) => fields)).toMatchObject([
    { reason: 'shown', windows: ['toolbar'], behind: 0, foreground: 'other' },
    { reason: 'shown', windows: ['toolbar', 'fights'], behind: 0, foreground: 'overlay' },
    { reason: 'shown', windows: ['toolbar'], behind: 1, foreground: 'other' },
  ]);
  expect(remembered(windowOf('fights')).look.alwaysOnTop).toBe(false);

  // One that had to be replaced there stays behind as well.
  await replaceDeaf('fights');
  await draw('fights');
  await soon(() => expect(onScreen()).toHaveLength(2));
  expect(remembered(windowOf('fights')).look.alwaysOnTop).toBe(false);
});

test('on Windows the timers come out from under the dialog to be arranged', async () => {
  playSystem('win32');
  await ask('toolbar', 'overlay:update-settings', { onlyAboveGame: false });
  overlay.showMeter(true);
  await say('toolbar', 'overlay:timer-windows', ['buffs']);
  await say('toolbar', 'overlay:fights-show');
  await loaded('buffs', 'fights');
  await draw('buffs');
  await draw('fights');
  const order = () =>
    log.mock.calls.findLast(([event]) => event === 'overlay-window-order')?.[1].windows;
  await soon(() => expect(order()).toEqual(['buffs', 'fights']));
  await say('fights', 'overlay:timers-arrange', true);
  await soon(() => expect(order()).toEqual(['fights', 'buffs']));
  await say('fights', 'overlay:timers-arrange', false);
  await soon(() => expect(order()).toEqual(['buffs', 'fights']));
});

test('the stage takes the mouse while its page asks for it, and never for a page that is gone', async () => {
  const stage = windowOf('stage');
  const { look } = remembered(stage);
  const timers = quickTimers();
  await say('stage', 'overlay:presence', { content: true });
  await soon(() => expect(onScreen()).toEqual(['stage']));
  expect(timers.size).toBe(1);
  expect(look).toMatchObject({ ignoresMouse: true, forwardsMouse: true });
  await say('stage', 'overlay:pointer-capture', true);
  await soon(() => expect(look.ignoresMouse).toBe(false));

  stage.webContents.forcefullyCrashRenderer = () => {
    stage.webContents.emit('render-process-gone', {}, { reason: 'killed', exitCode: 1 });
  };
  stage.webContents.emit('unresponsive');
  expect(look).toMatchObject({ ignoresMouse: true, forwardsMouse: false });
  expect(onScreen()).toEqual([]);
  expect(timers.size).toBe(0);
});

test('switched off, the overlay leaves the screen at once and serves no game', async () => {
  await say('toolbar', 'overlay:fights-show');
  await loaded('fights');
  await draw('toolbar');
  await draw('fights');
  await soon(() => expect(onScreen()).toHaveLength(2));
  const status = await ask('toolbar', 'overlay:update-settings', { mode: 'off' });
  expect(onScreen()).toEqual([]);
  expect(status).toMatchObject({ runningGame: null, visible: false, fightsOpen: false });
  expect(status.gamePresence.runningGameId).toBe('aion2');
  await ask('toolbar', 'overlay:update-settings', { mode: 'playing' });
  expect(onScreen()).toEqual(['toolbar']);
});

test('the panel can be opened without a game, as soon as its page hears', async () => {
  // The page before it did, and is gone.
  await ask('toolbar', 'overlay:tools-status');
  overlay.stop();
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', '');
  overlay.start();
  overlay.togglePanel();
  await loaded('toolbar');
  const told = vi.spyOn(windowOf('toolbar').webContents, 'send');
  const toggles = () => told.mock.calls.filter(([channel]) => channel === 'overlay:toggle-panel');
  // Nobody is signed in on a page that has only begun.
  await say('toolbar', 'overlay:panel-open', false);
  expect(toggles()).toHaveLength(0);
  await ask('toolbar', 'overlay:tools-status');
  expect(toggles()).toHaveLength(1);

  await say('toolbar', 'overlay:panel-open', true);
  await draw('toolbar');
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
  await say('toolbar', 'overlay:panel-open', false);
  await soon(() => expect(onScreen()).toEqual([]));
});

test('timer windows come and go with the groups that pages ask for', async () => {
  overlay.showMeter(true);
  await say('toolbar', 'overlay:timer-windows', ['buffs', 'cooldowns']);
  await soon(() => void windowOf('cooldowns'));
  const buffs = windowOf('buffs');
  await say('toolbar', 'overlay:timer-windows', ['buffs']);
  await soon(() => expect(() => windowOf('cooldowns')).toThrow());
  expect(windowOf('buffs')).toBe(buffs);
  await say('toolbar', 'overlay:timer-windows', []);
  await soon(() => expect(buffs.isDestroyed()).toBe(true));
});

test('another account finds nothing of the one before', async () => {
  await say('toolbar', 'overlay:fights-show');
  await say('toolbar', 'overlay:panel-open', true);
  expect(await ask('toolbar', 'overlay:tools-open', '/tools/aion-2/map')).toBe(true);
  const alert = { notificationId: 'n1', title: 'Party full', destination: { kind: 'account' } };
  await ask('stage', 'overlay:system-alert', alert);
  expect(shellState.notifications).toHaveLength(1);
  const sent = vi.spyOn(windowOf('toolbar').webContents, 'send');
  user = null;
  overlay.sessionChanged();
  expect(shellState.notifications).toEqual([]);
  const channels = sent.mock.calls.map(([channel]) => channel);
  expect(channels).toContain('aion2:meter');
  expect(channels.at(-1)).toBe('overlay:session-changed');
  const status = await ask('toolbar', 'overlay:get-status');
  expect(status).toMatchObject({ fightsOpen: false, visible: false });
  expect(await ask('toolbar', 'overlay:tools-host-get')).toMatchObject({ path: null });
});

test('without its stage the overlay ends', () => {
  windowOf('stage').destroy();
  expect(BrowserWindow.getAllWindows()).toEqual([]);
  overlay.stop();
  overlay.showMeter(true);
  expect(BrowserWindow.getAllWindows()).toEqual([]);
});
