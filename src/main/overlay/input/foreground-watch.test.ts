import { EventEmitter } from 'node:events';
import type { BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFacts, type Facts, type ForegroundWindow } from '@/main/overlay/facts';
import type { OverlayWindows } from '@/main/overlay/windows/overlay-windows';
import { createWindowOrder } from '@/main/overlay/windows/window-order';
import { DEFAULT_OVERLAY_SETTINGS, type OverlayWidget } from '@/shared/overlay/overlay';
import { createForegroundWatch } from './foreground-watch';
import { createInputWatch } from './input-watch';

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
    resumeInput: vi.fn(),
  };
}

function overlay() {
  const log = vi.fn();
  const meter = fakeWidget('meter');
  const dialog = fakeWidget('fights');
  const tools = fakeWidget('tools');
  tools.window.shown = false;
  // From the lowest to the highest.
  const widgets = [meter, dialog, tools];
  const windows = {
    widget: (id: OverlayWidget) => widgets.find((widget) => widget.id === id),
    widgets: () => widgets,
    live: () => widgets.map(({ window }) => window),
    stage: () => null,
    nameOf: (pageId: number) => widgets.find(({ window }) => window.id === pageId)?.id ?? null,
  } as unknown as OverlayWindows;

  const facts = createFacts(DEFAULT_OVERLAY_SETTINGS);
  const order = createWindowOrder(facts, windows, log);
  const revive = vi.fn();
  const input = createInputWatch(facts, windows, {
    log,
    mainWindow: () => null,
    isBehind: (window) => !order.isTopmost(window),
    revive,
  });
  const focusMoved = vi.fn();
  const watch = createForegroundWatch(facts, windows, {
    log,
    focusMoved,
    gameCameBack: input.retryRecoveries,
  });
  const keepOrder = (now: Facts, before: Facts) => order.keep(now.front !== before.front);
  const stops = [
    facts.follow(watch.look),
    facts.follow(keepOrder),
    facts.follow(watch.follow),
    watch.start(),
    input.start(),
  ];
  const stop = () => {
    for (const end of stops) end();
  };
  facts.change({ presentGame: { id: 'aion2', label: 'Aion 2', pids: [GAME], source: 'known' } });
  const events = (name: string) =>
    log.mock.calls.filter(([event]) => event === name).map(([, fields]) => fields);
  /** Seconds in which the pointer moves over all widgets. */
  function movePointer(seconds: number) {
    for (let second = 0; second < seconds; second += 1) {
      desktop.cursor = { x: 110 + (second % 2), y: 120 };
      vi.advanceTimersByTime(1000);
    }
  }
  /** A page that sees the pointer; ends with the answer. */
  function hear({ window }: typeof meter) {
    const timer = setInterval(() => input.pointerSeen(window.id), 1000);
    return () => clearInterval(timer);
  }
  const kind = () => facts.now().front.kind;
  return {
    facts,
    input,
    revive,
    focusMoved,
    stop,
    events,
    movePointer,
    hear,
    kind,
    meter,
    dialog,
    tools,
  };
}

test('a deaf widget is shown again, then replaced, then left alone', () => {
  const { input, revive, stop, events, movePointer, meter, dialog } = overlay();
  dialog.window.shown = false;
  desktop.cursor = { x: 110, y: 120 };
  vi.advanceTimersByTime(10_000);
  expect(revive).not.toHaveBeenCalled();

  movePointer(5);
  expect(revive.mock.calls).toEqual([['meter', false]]);
  movePointer(12);
  expect(revive).toHaveBeenCalledTimes(1);
  movePointer(12);
  expect(revive.mock.calls).toEqual([
    ['meter', false],
    ['meter', true],
  ]);
  movePointer(60);
  expect(revive).toHaveBeenCalledTimes(2);
  expect(events('overlay-input-lost')).toMatchObject([
    { window: 'meter', cause: 'deaf', action: 'shown-again', game: 'aion2' },
    { action: 'rebuilt' },
  ]);

  // A press that arrives proves that the window hears again.
  input.logPointer(meter.window.id, {
    kind: 'down',
    target: 'button',
    control: null,
    button: 0,
    captured: false,
  });
  movePointer(4);
  expect(revive).toHaveBeenLastCalledWith('meter', false);
  stop();
  movePointer(60);
  expect(revive).toHaveBeenCalledTimes(3);
});

test('a widget is not deaf because another one covers it', () => {
  const { revive, stop, movePointer, hear, meter, tools } = overlay();
  // The page of a tool tells nobody of the pointer.
  tools.window.shown = true;
  movePointer(30);
  expect(revive).not.toHaveBeenCalled();

  tools.window.shown = false;
  const stopHearing = hear(meter);
  movePointer(30);
  expect(revive).not.toHaveBeenCalled();
  stopHearing();
  movePointer(6);
  expect(revive.mock.calls).toEqual([['fights', false]]);
  stop();
});

test('missed presses are cured at most every five seconds', () => {
  const { input, revive, stop, meter } = overlay();
  input.pressesLost(meter.window.id);
  input.pressesLost(meter.window.id);
  expect(revive.mock.calls).toEqual([['meter', false]]);
  vi.advanceTimersByTime(5000);
  input.pressesLost(meter.window.id);
  expect(revive).toHaveBeenLastCalledWith('meter', true);
  stop();
});

test('the dialog drops behind what the player turns to, and comes back with the game', () => {
  const { facts, stop, events, kind, meter, dialog } = overlay();
  desktop.front = front(GAME);
  vi.advanceTimersByTime(250);
  expect(kind()).toBe('game');
  expect(meter.resumeInput).toHaveBeenCalled();

  // The app's own main window.
  desktop.front = front(process.pid, 9999);
  vi.advanceTimersByTime(1000);
  expect(kind()).toBe('app');
  expect(dialog.window.setAlwaysOnTop.mock.calls).toEqual([[false]]);
  expect(desktop.placeBehind.mock.calls).toEqual([[dialog.window, 9999n]]);
  expect(meter.window.setAlwaysOnTop).not.toHaveBeenCalled();

  // Another program: behind that one now.
  desktop.front = front(77);
  vi.advanceTimersByTime(250);
  expect(desktop.placeBehind).toHaveBeenLastCalledWith(dialog.window, 77n);
  expect(dialog.window.setAlwaysOnTop).toHaveBeenCalledTimes(1);

  facts.change({ pointerCaptured: true });
  desktop.front = front(GAME);
  vi.advanceTimersByTime(250);
  expect(facts.now().pointerCaptured).toBe(false);
  expect(dialog.window.setAlwaysOnTop).toHaveBeenLastCalledWith(true, 'screen-saver');
  expect(events('overlay-game-foreground')).toEqual([
    { active: true, game: 'aion2' },
    { active: false, left: 'app', game: 'aion2' },
    { active: true, game: 'aion2' },
  ]);

  // Among the overlay's own windows nothing changes.
  desktop.front = front(process.pid, dialog.window.id);
  vi.advanceTimersByTime(250);
  expect(kind()).toBe('overlay');
  expect(events('overlay-game-foreground')).toHaveLength(3);
  expect(facts.now().keyboardFrom[0]).toBe(BigInt(GAME));

  facts.change({ settings: { ...DEFAULT_OVERLAY_SETTINGS, mode: 'off' } });
  expect(kind()).toBe('unknown');
  stop();
});

test('a decision rests on what is in front right then', () => {
  const { facts, stop, kind } = overlay();
  desktop.front = front(77);
  facts.change({ dialogOpen: true });
  expect(kind()).toBe('other');
  // A game that is noticed only now may have been in front all along.
  facts.change({ presentGame: { id: null, label: 'Rift', pids: [77], source: 'custom' } });
  expect(kind()).toBe('game');
  stop();
});

test('the order of the windows is restored once after the last loss of focus', async () => {
  const { focusMoved, stop } = overlay();
  const { app } = await import('electron');
  const blur = () => app.emit('browser-window-blur');
  blur();
  vi.advanceTimersByTime(400);
  blur();
  vi.advanceTimersByTime(500);
  expect(focusMoved).toHaveBeenCalledTimes(1);
  blur();
  stop();
  vi.advanceTimersByTime(5000);
  expect(focusMoved).toHaveBeenCalledTimes(1);
  expect(vi.getTimerCount()).toBe(0);
});

test('the pointer is inside a window only while its page knows of it', () => {
  const { input, stop, meter } = overlay();
  const { id } = meter.window;
  desktop.cursor = { x: 100, y: 149 };
  expect(input.pointerInside(id)).toBe(true);
  desktop.cursor = { x: 100, y: 150 };
  expect(input.pointerInside(id)).toBe(false);

  input.pointerSeen(id);
  vi.advanceTimersByTime(3000);
  desktop.cursor = { x: 120, y: 120 };
  vi.advanceTimersByTime(1000);
  expect(input.pointerInside(id)).toBe(false);
  input.pointerSeen(id);
  expect(input.pointerInside(id)).toBe(true);
  meter.window.shown = false;
  expect(input.pointerInside(id)).toBe(false);
  stop();
});

test('a window may write sixty pointer reports a minute into the log', () => {
  const { input, stop, events, meter, dialog } = overlay();
  const report = {
    kind: 'up',
    target: 'div',
    control: null,
    button: 0,
    captured: true,
  } as const;
  for (let count = 0; count < 70; count += 1) input.logPointer(meter.window.id, report);
  input.logPointer(dialog.window.id, report);
  input.logPointer(-1, report);
  expect(events('overlay-pointer')).toHaveLength(61);
  vi.advanceTimersByTime(60_000);
  input.logPointer(meter.window.id, report);
  expect(events('overlay-pointer')).toHaveLength(62);
  expect(events('overlay-pointer')[0]).toMatchObject({
    window: 'meter',
    target: 'div',
    cursor: [0, 0],
    stage: 'hidden',
    meterAt: [100, 100, 50, 50],
    toolbarAt: null,
  });
  stop();
});
