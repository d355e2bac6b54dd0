import { app, BrowserWindow, ipcMain, screen } from 'electron';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openChannels } from '@/main/system/handle';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { openShell, remembered, testPages } from '../../../tests/support/shell-windows';
import { createOverlay, type Overlay } from './overlay';

vi.mock('electron', async () => {
  await import('../../../tests/support/shell-windows');
  return import('stand-ins/shell/electron');
});

/** Real windows take their time on a busy machine. */
const soon = (check: () => void) => vi.waitFor(check, { timeout: 8000 });

const rect = { x: 100, y: 50, width: 400, height: 300 };

let overlay: Overlay;
let user: string | null = null;
const log = vi.fn();

beforeAll(async () => {
  await openShell(app);
});

beforeEach(async () => {
  user = 'mira';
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
    mainWindow: () => null,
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
  await soon(() => {
    expect(overlay.status().runningGameId).toBe('aion2');
    for (const window of BrowserWindow.getAllWindows())
      expect(window.webContents.getTitle()).toBe('Overlay page');
  });
});

afterEach(() => {
  overlay.stop();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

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
function say(name: string, channel: string, value: unknown) {
  const script = `bridge.send(${JSON.stringify(channel)}, ${JSON.stringify(value)})`;
  return windowOf(name).webContents.executeJavaScript(script);
}

const draw = (widget: string, place: typeof rect | null = rect) =>
  say(widget, 'overlay:widget-rect', { widget, rect: place });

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
  overlay.rescanGames();
  await soon(() => expect(overlay.status().runningGame).toBe(game));
}

test('every window lies above the game and shows nothing but what its page draws', () => {
  overlay.setHealingWindow(true);
  overlay.setTimerWindows(['buffs']);
  overlay.openDialog({ tab: 'fights' });
  overlay.toggleFarming();
  const names = ['stage', 'toolbar', 'meter', 'hps', 'buffs', 'farming', 'fights'];
  const typedInto = process.platform === 'linux' ? ['toolbar', 'farming'] : [];
  for (const name of names) {
    const { options, look } = remembered(windowOf(name));
    const switchable = name === 'fights';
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
      focusable: switchable || typedInto.includes(name),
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
  const meter = windowOf('meter');
  const sent = vi.spyOn(meter.webContents, 'send');
  const told = (channel: string) => sent.mock.calls.filter(([name]) => name === channel);
  overlay.showMeter(true);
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
    overlay.apply();
  }
  expect(sent).not.toHaveBeenCalled();

  await play('Aion 2');
  expect(onScreen()).toEqual(['meter']);
  expect(told('aion2:meter')).not.toHaveLength(0);
});

test('a page places its own window only', async () => {
  await say('toolbar', 'overlay:widget-rect', { widget: 'fights', rect });
  overlay.openDialog({ tab: 'fights' });
  await draw('toolbar');
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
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
  overlay.openDialog({ tab: 'fights' });
  await draw('toolbar');
  await draw('fights');
  await soon(() => expect(onScreen()).toHaveLength(2));
  const status = overlay.updateSettings({ mode: 'off' });
  expect(onScreen()).toEqual([]);
  expect(status).toMatchObject({ runningGame: null, visible: false, fightsOpen: false });
  expect(status.gamePresence.runningGameId).toBe('aion2');
  expect(overlay.updateSettings({ mode: 'playing' }).settings.mode).toBe('playing');
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
});

test('the panel can be opened without a game', async () => {
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', '');
  overlay.updateSettings({ mode: 'playing', games: [{ processName: 'none.exe' }] });
  await soon(() => expect(overlay.status().runningGame).toBeNull());
  await draw('toolbar');
  expect(onScreen()).toEqual([]);
  overlay.togglePanel();
  await soon(() => expect(onScreen()).toEqual(['toolbar']));
  await say('toolbar', 'overlay:panel-open', true);
  await say('toolbar', 'overlay:panel-open', false);
  await soon(() => expect(onScreen()).toEqual([]));
});

test('timer windows come and go with the groups that pages ask for', () => {
  overlay.setTimerWindows(['buffs', 'cooldowns']);
  const buffs = windowOf('buffs');
  overlay.setTimerWindows(['buffs']);
  expect(windowOf('buffs')).toBe(buffs);
  expect(() => windowOf('cooldowns')).toThrow();
  overlay.setTimerWindows([]);
  expect(buffs.isDestroyed()).toBe(true);
});

test('another account finds nothing of the one before', async () => {
  overlay.openDialog({ tab: 'fights' });
  const sent = vi.spyOn(windowOf('meter').webContents, 'send');
  user = null;
  overlay.sessionChanged();
  expect(overlay.status().fightsOpen).toBe(false);
  const channels = sent.mock.calls.map(([channel]) => channel);
  expect(channels).toContain('aion2:meter');
  expect(channels.at(-1)).toBe('overlay:session-changed');
});

test('without its stage the overlay ends', () => {
  windowOf('stage').destroy();
  expect(BrowserWindow.getAllWindows()).toEqual([]);
  overlay.stop();
  overlay.apply();
});
