import { app, BrowserWindow, desktopCapturer, globalShortcut, screen } from 'electron';
import { shellState } from 'stand-ins/shell/desktop/shell-state';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { ROB_RUN_CAPTURE_HOTKEY, type RobRunFrame } from '@/shared/capture/rob-run-capture';
import { openShell, remembered } from '../../../tests/support/shell-windows';
import type { ForegroundWindow } from './facts';
import { robRunCapture } from './rob-run-capture';

vi.mock('electron', async () => {
  await import('../../../tests/support/shell-windows');
  return import('stand-ins/shell/electron');
});

const game = { handle: 4096n, processId: 7 };
const area = { x: 100, y: 100, width: 800, height: 600 };
const picture = { isEmpty: () => false, toPNG: () => Buffer.from('png') };

let front: ForegroundWindow | null;
let match: 'rob_run' | 'unrecognized_exe' | 'not_found';
let main: BrowserWindow;
let frames: RobRunFrame[];
let capture: ReturnType<typeof robRunCapture>;

beforeAll(() => openShell(app));

beforeEach(() => {
  front = game;
  match = 'rob_run';
  frames = [];
  main = new BrowserWindow({ show: false });
  vi.spyOn(main.webContents, 'send').mockImplementation((_channel, frame) => {
    frames.push(frame);
  });
  showWindows([{ id: 'window:4096:0', thumbnail: picture }]);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  capture = robRunCapture(() => main, {
    canObserve: () => true,
    window: () => front,
    bounds: () => area,
    match: async () => match,
  });
  expect(capture.arm()).toBe('armed');
});

afterEach(() => {
  capture.disarm();
  main.destroy();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function showWindows(sources: object[]) {
  vi.spyOn(desktopCapturer, 'getSources').mockResolvedValue(sources as never);
}

const press = () => shellState.shortcuts.get(ROB_RUN_CAPTURE_HOTKEY)?.();

const toast = () => BrowserWindow.getAllWindows().find((window) => window !== main);
/** Real windows take their time on a busy machine. */
const sees = (title: string) =>
  vi.waitFor(() => {
    expect(toast()?.webContents.getTitle()).toBe(title);
    expect(toast()?.isVisible()).toBe(true);
  }, 10_000);

async function captureFrame() {
  press();
  await vi.waitFor(() => expect(frames).toHaveLength(1));
  return frames[0]!;
}

test('a picture of the game goes to the page, and the player learns what became of it', async () => {
  const throttled = main.webContents.getBackgroundThrottling();
  const { id, png } = await captureFrame();
  expect([id, String(png)]).toEqual([1, 'png']);
  expect(main.webContents.getBackgroundThrottling()).toBe(false);
  await sees('Reading clan results');
  const { workArea } = screen.getPrimaryDisplay();
  expect(toast()?.getBounds()).toEqual({
    x: workArea.x + workArea.width - 340,
    y: workArea.y + 20,
    width: 320,
    height: 76,
  });
  const { look, options } = remembered(toast()!);
  expect(look).toMatchObject({ alwaysOnTop: true, ignoresMouse: true, focusable: false });
  expect(options.webPreferences).toMatchObject({ javascript: false });

  press();
  expect(capture.complete(2, 'ready')).toBe(false);
  expect(capture.complete(1, 'ready')).toBe(true);
  expect(main.webContents.getBackgroundThrottling()).toBe(throttled);
  await sees('Results ready to review');
  expect(capture.complete(1, 'ready')).toBe(false);
  front = null;
  await vi.waitFor(() => expect(toast()).toBeUndefined());
  expect(frames).toHaveLength(1);
});

test.each([
  ['another program is in front', 'Switch to VUD ODO first', () => (match = 'unrecognized_exe')],
  ['the program is unknown', "Couldn't check the game window", () => (match = 'not_found')],
  ['nothing is in front', "Couldn't check the game window", () => (front = null)],
  ['its window has no picture', 'Screenshot could not be read', () => showWindows([])],
  [
    'its picture is too large',
    'Screenshot could not be read',
    () => {
      const huge = { ...picture, toPNG: () => ({ length: 12_000_001 }) };
      showWindows([{ id: 'window:4096:0', thumbnail: huge }]);
    },
  ],
])('when %s, no picture is sent', async (_case, title, arrange) => {
  arrange();
  press();
  await sees(title);
  expect(frames).toEqual([]);
});

test('a game left while its program is looked up is not captured', async () => {
  press();
  front = { handle: 1n, processId: 9 };
  await sees('VUD ODO lost focus');
  expect(frames).toEqual([]);
});

test('a page that never answers ends the capture after a minute', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  press();
  await new Promise(setImmediate);
  expect(frames).toHaveLength(1);
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  await sees('Screenshot could not be read');
  expect(capture.complete(1, 'ready')).toBe(false);
});

test('disarming gives the key back and drops the capture without a word', async () => {
  await captureFrame();
  capture.disarm();
  expect(toast()).toBeUndefined();
  expect(capture.complete(1, 'ready')).toBe(false);
  expect(globalShortcut.isRegistered(ROB_RUN_CAPTURE_HOTKEY)).toBe(false);

  shellState.takenShortcuts.add(ROB_RUN_CAPTURE_HOTKEY);
  expect(capture.arm()).toBe('shortcut_taken');
  shellState.takenShortcuts.clear();
  expect(capture.arm()).toBe('armed');
});

test('other systems have no such capture', () => {
  if (process.platform !== 'win32') expect(robRunCapture(() => main).arm()).toBe('unavailable');
});
