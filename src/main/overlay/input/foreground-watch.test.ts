import { EventEmitter } from 'node:events';
import type { BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type ForegroundWindow,
  type OverlayOperations,
  type OverlayOptions,
  overlayState,
} from '@/main/overlay/overlay-state';
import type { WidgetWindow } from '@/main/overlay/windows/widget-window';
import { DEFAULT_OVERLAY_SETTINGS, type OverlayWidget } from '@/shared/overlay/overlay';
import { createForegroundWatch } from './foreground-watch';

const desktop = vi.hoisted(() => ({
  cursor: { x: 0, y: 0 },
  front: null as ForegroundWindow | null,
  placeBehind: vi.fn(),
}));

vi.mock('electron', () => ({
  app: new EventEmitter(),
  screen: { getCursorScreenPoint: () => desktop.cursor },
}));
vi.mock('./foreground-window', () => ({
  canObserveForegroundWindow: () => true,
  foregroundWindow: () => desktop.front,
  nativeHandle: (window: BrowserWindow) => BigInt(window.id),
  placeBehind: desktop.placeBehind,
  inputChildState: () => null,
}));

const GAME = 500;
const front = (processId: number, handle = processId) => ({ handle: BigInt(handle), processId });

beforeEach(() => {
  vi.useFakeTimers();
  desktop.front = null;
  desktop.cursor = { x: 0, y: 0 };
});

afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
});

let lastId = 0;

function fakeWindow() {
  lastId += 1;
  const window = {
    id: lastId,
    shown: true,
    isDestroyed: () => false,
    isVisible: () => window.shown,
    getBounds: () => ({ x: 100, y: 100, width: 50, height: 50 }),
    setAlwaysOnTop: vi.fn(),
    webContents: { id: lastId, isDestroyed: () => false, send: vi.fn() },
  };
  return window;
}

function fakeWidget(id: OverlayWidget) {
  const window = fakeWindow();
  return {
    id,
    window,
    inGame: false,
    visible: window.isVisible,
    senderId: () => window.id,
    recoverInput: vi.fn(),
    resumeInput: vi.fn(),
  };
}

function overlay() {
  const log = vi.fn();
  const options = { log, mainWindow: () => null } as unknown as OverlayOptions;
  const state = overlayState(options, { ...DEFAULT_OVERLAY_SETTINGS });
  state.game = { id: 'aion2', label: 'Aion 2', pids: [GAME], source: 'known' };
  const meter = fakeWidget('meter');
  const dialog = fakeWidget('fights');
  for (const widget of [meter, dialog])
    state.widgets.set(widget.id, widget as unknown as WidgetWindow);
  const operations = {
    apply: vi.fn(),
    applyMouseMode: vi.fn(),
    followKeyboard: vi.fn(),
    logShown: vi.fn(),
    restoreMeter: vi.fn(),
    restoreWindowOrder: vi.fn(),
  };
  const watch = createForegroundWatch(state, operations as unknown as OverlayOperations);
  const events = (name: string) =>
    log.mock.calls.filter(([event]) => event === name).map(([, fields]) => fields);
  /** Seconds in which the pointer moves over both widgets. */
  function movePointer(seconds: number) {
    for (let second = 0; second < seconds; second += 1) {
      desktop.cursor = { x: 110 + (second % 2), y: 120 };
      vi.advanceTimersByTime(1000);
    }
  }
  return { state, operations, watch, events, movePointer, meter, dialog };
}

test('a deaf widget is shown again, then replaced, then left alone', () => {
  const { watch, events, movePointer, meter, dialog } = overlay();
  const stop = watch.followInput();
  const hear = setInterval(() => watch.pointerSeen(dialog.window.id), 1000);
  desktop.cursor = { x: 110, y: 120 };
  vi.advanceTimersByTime(10_000);
  expect(meter.recoverInput).not.toHaveBeenCalled();

  movePointer(5);
  expect(meter.recoverInput.mock.calls).toEqual([[false]]);
  movePointer(12);
  expect(meter.recoverInput).toHaveBeenCalledTimes(1);
  movePointer(12);
  expect(meter.recoverInput.mock.calls).toEqual([[false], [true]]);
  movePointer(60);
  expect(meter.recoverInput).toHaveBeenCalledTimes(2);
  expect(dialog.recoverInput).not.toHaveBeenCalled();
  expect(events('overlay-input-lost')).toMatchObject([
    { window: 'meter', cause: 'deaf', action: 'shown-again', game: 'aion2' },
    { action: 'rebuilt' },
  ]);

  // A press that arrives proves that the window hears again.
  watch.logPointer(meter.window.id, {
    kind: 'down',
    target: 'button',
    control: null,
    button: 0,
    captured: false,
  });
  movePointer(4);
  expect(meter.recoverInput).toHaveBeenLastCalledWith(false);
  clearInterval(hear);
  stop();
  movePointer(60);
  expect(meter.recoverInput).toHaveBeenCalledTimes(3);
});

test('missed presses are cured at most every five seconds', () => {
  const { watch, meter } = overlay();
  watch.pressesLost(meter.window.id);
  watch.pressesLost(meter.window.id);
  expect(meter.recoverInput.mock.calls).toEqual([[false]]);
  vi.advanceTimersByTime(5000);
  watch.pressesLost(meter.window.id);
  expect(meter.recoverInput.mock.calls).toEqual([[false], [true]]);
});

test('the dialog drops behind what the player turns to, and comes back with the game', () => {
  const { state, operations, watch, events, meter, dialog } = overlay();
  const stop = watch.followInput();
  desktop.front = front(GAME);
  vi.advanceTimersByTime(250);
  expect(operations.apply).toHaveBeenCalledWith({ focusOnShow: false, reorder: 'game-foreground' });
  expect(meter.resumeInput).toHaveBeenCalled();

  // The app's own main window.
  desktop.front = front(process.pid, 9999);
  vi.advanceTimersByTime(1000);
  expect(watch.foregroundKind()).toBe('app');
  expect(operations.apply).toHaveBeenCalledTimes(2);
  expect(dialog.window.setAlwaysOnTop.mock.calls).toEqual([[false]]);
  expect(desktop.placeBehind.mock.calls).toEqual([[dialog.window, 9999n]]);
  expect(meter.window.setAlwaysOnTop).not.toHaveBeenCalled();

  // Another program: behind that one now.
  desktop.front = front(77);
  vi.advanceTimersByTime(250);
  expect(desktop.placeBehind).toHaveBeenLastCalledWith(dialog.window, 77n);
  expect(dialog.window.setAlwaysOnTop).toHaveBeenCalledTimes(1);

  state.pointerCaptured = true;
  desktop.front = front(GAME);
  vi.advanceTimersByTime(250);
  expect(state.pointerCaptured).toBe(false);
  expect(dialog.window.setAlwaysOnTop).toHaveBeenLastCalledWith(true, 'screen-saver');
  expect(events('overlay-game-foreground')).toEqual([
    { active: true, game: 'aion2' },
    { active: false, left: 'app', game: 'aion2' },
    { active: true, game: 'aion2' },
  ]);

  // Among the overlay's own windows nothing changes.
  desktop.front = front(process.pid, dialog.window.id);
  vi.advanceTimersByTime(250);
  expect(watch.gameHasKeyboard()).toBe(true);
  expect(events('overlay-game-foreground')).toHaveLength(3);

  state.settings = { ...state.settings, mode: 'off' };
  vi.advanceTimersByTime(250);
  expect(watch.foregroundKind()).toBe('unknown');
  stop();
});

test('a widget that appears over another program goes behind it', () => {
  const { watch, operations, meter, dialog } = overlay();
  desktop.front = front(77);
  watch.widgetShown('fights');
  watch.widgetShown('meter');
  expect(operations.logShown.mock.calls).toEqual([['fights'], ['meter']]);
  expect(desktop.placeBehind.mock.calls).toEqual([[dialog.window, 77n]]);
  expect(meter.window.setAlwaysOnTop).not.toHaveBeenCalled();
});

test('the order of the windows is restored once after the last loss of focus', async () => {
  const { watch, operations } = overlay();
  const { app } = await import('electron');
  const stop = watch.followInput();
  const blur = () => app.emit('browser-window-blur');
  blur();
  vi.advanceTimersByTime(400);
  blur();
  vi.advanceTimersByTime(500);
  expect(operations.restoreWindowOrder.mock.calls).toEqual([['app-window-blur']]);
  blur();
  stop();
  vi.advanceTimersByTime(5000);
  expect(operations.restoreWindowOrder).toHaveBeenCalledTimes(1);
  expect(vi.getTimerCount()).toBe(0);
});

test('the pointer is inside a window only while its page knows of it', () => {
  const { watch, meter } = overlay();
  const stop = watch.followInput();
  const { id } = meter.window;
  desktop.cursor = { x: 100, y: 149 };
  expect(watch.pointerInside(id)).toBe(true);
  desktop.cursor = { x: 100, y: 150 };
  expect(watch.pointerInside(id)).toBe(false);

  watch.pointerSeen(id);
  vi.advanceTimersByTime(3000);
  desktop.cursor = { x: 120, y: 120 };
  vi.advanceTimersByTime(1000);
  expect(watch.pointerInside(id)).toBe(false);
  watch.pointerSeen(id);
  expect(watch.pointerInside(id)).toBe(true);
  meter.window.shown = false;
  expect(watch.pointerInside(id)).toBe(false);
  stop();
});

test('a window may write sixty pointer reports a minute into the log', () => {
  const { watch, events, meter, dialog } = overlay();
  const report = {
    kind: 'up',
    target: 'div',
    control: null,
    button: 0,
    captured: true,
  } as const;
  for (let count = 0; count < 70; count += 1) watch.logPointer(meter.window.id, report);
  watch.logPointer(dialog.window.id, report);
  watch.logPointer(-1, report);
  expect(events('overlay-pointer')).toHaveLength(61);
  vi.advanceTimersByTime(60_000);
  watch.logPointer(meter.window.id, report);
  expect(events('overlay-pointer')).toHaveLength(62);
  expect(events('overlay-pointer')[0]).toMatchObject({
    window: 'meter',
    target: 'div',
    cursor: [0, 0],
    stage: 'hidden',
    meterAt: [100, 100, 50, 50],
    toolbarAt: null,
  });
});
