import { app, BrowserWindow, type Display, screen } from 'electron';
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import type { PanelSession } from '@/main/overlay/widgets/overwolf-panel';
import type { OverlayWidget } from '@/shared/overlay/overlay';
import { openShell, remembered, testPages } from '../../../../tests/support/shell-windows';
import { WidgetWindow } from './widget-window';

vi.mock('electron', async () => {
  await import('../../../../tests/support/shell-windows');
  return import('stand-ins/shell/electron');
});

vi.mock('@/main/overlay/input/user32', async () => {
  const { user32 } = await import('stand-ins/shell/desktop/user32');
  return { windowsUser32: () => (process.platform === 'win32' ? user32 : null) };
});

/** Real windows take their time on a busy machine. */
const soon = (check: () => void) => vi.waitFor(check, { timeout: 8000 });

const home = { x: 0, y: 0, width: 1920, height: 1080 };
const other = { x: 1920, y: 0, width: 300, height: 200 };
const rect = { x: 100, y: 50, width: 400, height: 300 };

const { platform } = process;
const playSystem = (value: string) => Object.defineProperty(process, 'platform', { value });

const onLoad = vi.fn();
const onGone = vi.fn();
const onClosed = vi.fn();
const onDrawn = vi.fn();
const onMoved = vi.fn();
/** The game's window, where the system tells of such. */
const keyboardFrom = () => 77n;
const events = { keyboardFrom, onLoad, onGone, onClosed, onDrawn, onMoved, onLeft: () => {} };
const open = new Set<WidgetWindow>();

beforeAll(() => openShell(app));

afterEach(() => {
  for (const widget of open) widget.destroy();
  open.clear();
  Object.defineProperty(process, 'platform', { value: platform });
  vi.useRealTimers();
  vi.clearAllMocks();
});

/** A widget whose page has loaded, and what its page was sent since. */
async function openWidget(id: OverlayWidget = 'meter') {
  const widget = new WidgetWindow(id, { ...testPages, ...events });
  open.add(widget);
  await soon(() => expect(onLoad).toHaveBeenCalled());
  const sent: unknown[][] = [];
  const follow = () => {
    vi.spyOn(widget.window.webContents, 'send').mockImplementation((...message) => {
      sent.push(message);
    });
  };
  follow();
  return { widget, sent, follow };
}

/** The same, on screen. */
async function showWidget(id?: OverlayWidget) {
  const opened = await openWidget(id);
  opened.widget.setDisplay(home);
  opened.widget.report(rect);
  opened.widget.show();
  return opened;
}

test('a widget shows where its page draws, and nothing that it does not', async () => {
  const { widget, sent } = await openWidget();
  widget.report(rect);
  expect(onDrawn).toHaveBeenCalledOnce();
  expect(widget.show()).toBe(false);

  widget.setDisplay(home);
  expect(sent).toEqual([['overlay:viewport', { x: 0, y: 0, width: 1920, height: 1080 }]]);
  expect(widget.show()).toBe(true);
  expect(widget.show()).toBe(false);
  expect(widget.window.getBounds()).toEqual(rect);
  const viewport = { x: 100, y: 50, width: 1920, height: 1080 };
  expect(sent.slice(1)).toEqual([['overlay:viewport', viewport], ['overlay:shown']]);

  widget.setDisplay(home, [home, other]);
  widget.setDisplay(home, [home, other]);
  expect(sent.slice(3)).toEqual([['overlay:viewport', { ...viewport, displays: [home, other] }]]);
  widget.report({ ...rect, x: 200 });
  expect(onDrawn).toHaveBeenCalledOnce();
  widget.report(null);
  expect(onDrawn).toHaveBeenCalledTimes(2);
  expect(widget.visible()).toBe(false);
  expect(widget.show()).toBe(false);
});

test('a widget dragged onto a smaller display shrinks only when it rests', async () => {
  const { widget } = await showWidget();
  widget.setDisplay(home, [home, other]);
  vi.useFakeTimers();
  widget.report({ ...rect, x: 1900 });
  expect(widget.window.getBounds()).toMatchObject({ x: 1920, width: 400, height: 300 });
  vi.advanceTimersByTime(200);
  widget.report({ ...rect, x: 1905 });
  vi.advanceTimersByTime(200);
  expect(widget.window.getBounds()).toMatchObject({ width: 400, height: 300 });
  vi.advanceTimersByTime(300);
  expect(widget.window.getBounds()).toEqual(other);
});

test('closing a widget closes what it shows and keeps its window for the next time', async () => {
  const { widget } = await showWidget();
  widget.window.close();
  expect(onClosed).toHaveBeenCalledOnce();
  expect(widget.window.isDestroyed()).toBe(false);
});

test.each(['linux', 'win32', 'darwin'])(
  'on %s the keyboard goes to a widget that is given it, and back again',
  async (system) => {
    playSystem(system);
    const neighbour = new BrowserWindow({ show: false });
    onTestFinished(() => neighbour.destroy());
    neighbour.showInactive();
    const { widget } = await showWidget('toolbar');
    expect(widget.window.isFocused()).toBe(false);
    widget.takeFocus();
    expect(widget.window.isFocused()).toBe(true);
    expect(remembered(widget.window).look.inTaskbar).toBe(false);
    widget.releaseFocus();
    expect(BrowserWindow.getFocusedWindow()).toBeNull();
    expect(widget.visible()).toBe(true);
    // A press reaches the page also while something else has the keyboard.
    expect(remembered(widget.window).press()).toBe(true);
  },
);

test('on Windows a widget has its size on a display with another scale', async () => {
  playSystem('win32');
  const far = { ...home, x: 1920 };
  const displays = [
    { id: 1, bounds: home, workArea: home, scaleFactor: 1.5 },
    { id: 2, bounds: far, workArea: far, scaleFactor: 1 },
  ];
  const matching = vi.spyOn(screen, 'getDisplayMatching');
  onTestFinished(() => matching.mockRestore());
  matching.mockImplementation(({ x }) => displays[Number(x >= far.x)] as Display);
  const { widget } = await showWidget();
  widget.setDisplay(home, [home, far]);
  widget.report({ ...rect, x: 2000 });
  expect(widget.window.getBounds()).toEqual({ ...rect, x: 2000 });
});

test('a page that reloads, crashes or hangs takes its window off the screen', async () => {
  const { widget, sent } = await showWidget();
  const page = widget.window.webContents;
  page.reload();
  await soon(() => expect(onLoad).toHaveBeenCalledTimes(2));
  expect(widget.visible()).toBe(false);
  expect(sent.at(-1)?.[0]).toBe('overlay:viewport');

  widget.report(rect);
  widget.show();
  expect(widget.visible()).toBe(true);
  const reload = vi.spyOn(page, 'reload');
  page.forcefullyCrashRenderer = () => {
    const details = { reason: 'killed', exitCode: 1 } as const;
    page.emit('render-process-gone', {}, details);
  };
  vi.useFakeTimers();
  page.emit('unresponsive');
  expect(widget.visible()).toBe(false);
  expect(onGone).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(5000);
  expect(reload).toHaveBeenCalledOnce();
});

test('a widget deaf to the mouse is shown anew, and then replaced', async () => {
  const { widget, sent } = await showWidget('toolbar');
  const first = widget.window;
  expect(widget.recoverInput(false)).toBe(false);
  expect(sent.at(-1)).toEqual(['overlay:shown']);
  widget.takeFocus();
  expect(widget.recoverInput(true)).toBe(true);
  expect(first.isDestroyed()).toBe(true);
  expect(widget.visible()).toBe(false);
  first.webContents.emit('render-process-gone', {}, {});
  expect(onGone).not.toHaveBeenCalled();
  await soon(() => expect(onLoad).toHaveBeenCalledTimes(2));
  widget.report(rect);
  expect(widget.show()).toBe(true);
});

/** A game that opens the windows it is asked for when told to. */
function game() {
  const arrivals: (() => BrowserWindow)[] = [];
  const session: PanelSession = {
    key: 'game',
    createWindow: (options) =>
      new Promise((resolve) => {
        arrivals.push(() => {
          const window = new BrowserWindow(options);
          resolve(window);
          return window;
        });
      }),
    holdInput: vi.fn(),
    releaseInput: vi.fn(),
    lostExclusiveInput: () => false,
  };
  return { session, arrive: () => arrivals.shift()?.() as BrowserWindow };
}

test('of two requests for a place in the game the later one counts', async () => {
  const { widget } = await showWidget();
  const { session, arrive } = game();
  const first = widget.presentInGame(session);
  const second = widget.presentInGame(session);
  const late = arrive();
  await first;
  expect(late.isDestroyed()).toBe(true);
  expect(widget.inGame).toBe(false);

  const inside = arrive();
  await second;
  expect(widget.window).toBe(inside);
  expect(remembered(inside).look).toMatchObject({ alwaysOnTop: false, focusable: true });
  widget.takeFocus();
  expect(session.holdInput).toHaveBeenCalled();

  inside.destroy();
  expect(widget.inGame).toBe(false);
  expect(session.releaseInput).toHaveBeenCalled();
  expect(widget.window.isDestroyed()).toBe(false);
});

test('a window that arrives after its widget has ended is closed', async () => {
  const { widget } = await showWidget();
  const { session, arrive } = game();
  const presented = widget.presentInGame(session);
  widget.destroy();
  const late = arrive();
  await presented;
  expect(late.isDestroyed()).toBe(true);
});
