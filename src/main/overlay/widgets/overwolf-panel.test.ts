import { EventEmitter } from 'node:events';
import { beforeEach, expect, test, vi } from 'vitest';
import { followOverwolfPanel, type InGamePanel } from './overwolf-panel';

const { app } = vi.hoisted(() => ({ app: { once: vi.fn() } }));
vi.mock('electron', () => ({ app }));

const aion = {
  classId: 28_260,
  id: 282_601,
  supported: true,
  type: 'Game',
  processInfo: { pid: 7, isElevated: false },
};
const picture = { size: { width: 1919.6, height: 1080 }, focused: true };

/** The host's package, with a game that lets windows in but keeps its input. */
class Package extends EventEmitter {
  registerGames = vi.fn();
  requestGameInjection = vi.fn(async () => {});
  createWindow = vi.fn(async (options: object) => ({ window: { options } }));
  input = { canInterceptInput: false, exclusiveMode: false };
  game: object | undefined = aion;
  getActiveGameInfo = () => ({ gameInfo: this.game, gameInputInfo: this.input });
  enterExclusiveMode = vi.fn(() => this.setExclusive(true));
  exitExclusiveMode = vi.fn(() => this.setExclusive(false));

  setExclusive(exclusiveMode: boolean) {
    this.input = { ...this.input, exclusiveMode };
    this.emit('game-input-exclusive-mode-changed', this.input);
  }

  launch(game: object) {
    const decision = { inject: vi.fn(), dismiss: vi.fn() };
    this.emit('game-launched', decision, game);
    return decision;
  }
}

let host: EventEmitter & { overlay?: Package };
let overlay: Package;
let enabled: boolean;
let refresh: (() => void) | null;
const changed = vi.fn<(panel: InGamePanel | null) => void>();
const dismissed = vi.fn();

beforeEach(() => {
  vi.clearAllMocks();
  enabled = true;
  overlay = new Package();
  host = new EventEmitter();
  refresh = followOverwolfPanel({ enabled: () => enabled, changed, dismissed }, host);
  host.overlay = overlay;
  host.emit('ready', {}, 'overlay');
});

function playInGame() {
  expect(overlay.launch(aion).inject).toHaveBeenCalled();
  overlay.emit('game-injected', aion);
  overlay.emit('game-window-changed', picture, aion);
  const panel = changed.mock.lastCall?.[0];
  if (!panel) throw new Error('No panel came up.');
  return panel;
}

test('without the host nothing happens', () => {
  expect(followOverwolfPanel({ enabled: () => true, changed, dismissed })).toBeNull();
  expect(changed).not.toHaveBeenCalled();
});

test('a game that lets the panel in gives it its picture and windows of their own names', async () => {
  expect(overlay.registerGames).toHaveBeenCalledExactlyOnceWith({
    gamesIds: [765, 21_630, 24_690, 28_260],
    all: false,
  });
  const panel = playInGame();
  expect(panel).toMatchObject({
    key: '282601:7',
    viewport: { x: 0, y: 0, width: 1920, height: 1080 },
    focused: true,
  });
  await panel.createWindow({ width: 1 });
  await panel.createWindow({ width: 1 });
  const names = overlay.createWindow.mock.calls.map(([options]) => options);
  const inside = { width: 1, strictToGameWindow: true, passthrough: 'noPassThrough' };
  expect(names).toEqual([
    { ...inside, name: 'bv-panel-1' },
    { ...inside, name: 'bv-panel-2' },
  ]);
  overlay.emit('game-window-changed', { ...picture, size: { width: 0, height: 5 } }, aion);
  expect(changed).toHaveBeenCalledOnce();
  overlay.emit('game-exit', aion);
  expect(changed).toHaveBeenLastCalledWith(null);
});

test.each([
  ['started as administrator', { processInfo: { pid: 7, isElevated: true } }],
  ['unknown', { classId: 1 }],
  ['unsupported', { supported: false }],
  ['no game', { type: 'Launcher' }],
])('a program that is %s is left alone', (_what, change) => {
  const { inject, dismiss } = overlay.launch({ ...aion, ...change });
  expect(dismiss).toHaveBeenCalledOnce();
  expect(inject).not.toHaveBeenCalled();
  refresh?.();
  expect(overlay.requestGameInjection).not.toHaveBeenCalled();
});

test('input goes to the panel and back, and leaving it from the game closes the panel', () => {
  const panel = playInGame();
  panel.holdInput();
  overlay.emit('game-focus-changed', picture, aion, false);
  expect(changed.mock.lastCall?.[0]?.focused).toBe(false);
  changed.mock.lastCall?.[0]?.releaseInput();
  expect(overlay.exitExclusiveMode).toHaveBeenCalledOnce();
  expect(dismissed).not.toHaveBeenCalled();

  overlay.setExclusive(false);
  expect(dismissed).not.toHaveBeenCalled();
  panel.holdInput();
  overlay.setExclusive(false);
  expect(dismissed).toHaveBeenCalledOnce();

  overlay.input = { canInterceptInput: true, exclusiveMode: false };
  panel.holdInput();
  expect(overlay.enterExclusiveMode).toHaveBeenCalledTimes(2);
});

test('switched off, the overlay leaves the game, and comes back when it is on again', () => {
  enabled = false;
  expect(overlay.launch(aion).dismiss).toHaveBeenCalledOnce();
  enabled = true;
  refresh?.();
  expect(overlay.requestGameInjection).toHaveBeenCalledExactlyOnceWith(28_260);
  const panel = playInGame();

  panel.holdInput();
  enabled = false;
  refresh?.();
  expect(changed).toHaveBeenLastCalledWith(null);
  expect(overlay.exitExclusiveMode).toHaveBeenCalledOnce();
  enabled = true;
  refresh?.();
  expect(changed.mock.lastCall?.[0]?.key).toBe(panel.key);
});

test('a package that was replaced is heard no more, and quitting gives the input back', () => {
  const before = overlay;
  playInGame();
  overlay = new Package();
  host.overlay = overlay;
  host.emit('ready', {}, 'overlay');
  expect(changed).toHaveBeenLastCalledWith(null);
  changed.mockClear();
  before.emit('game-window-changed', picture, aion);
  expect(before.launch(aion).dismiss).toHaveBeenCalledOnce();
  expect(changed).not.toHaveBeenCalled();

  playInGame().holdInput();
  const [, quit] = app.once.mock.lastCall ?? [];
  quit();
  expect(overlay.exitExclusiveMode).toHaveBeenCalledOnce();
  expect(overlay.launch(aion).dismiss).toHaveBeenCalledOnce();
});
