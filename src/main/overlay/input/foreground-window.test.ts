import type { BrowserWindow } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import {
  foregroundWindow,
  foregroundWindowBounds,
  inputChildState,
  nativeHandle,
  placeBehind,
} from './foreground-window';
import type { User32 } from './user32';

/** Windows as the tests want it; null on every other system. */
const system = vi.hoisted(() => ({ user32: null as User32 | null }));
vi.mock('./user32', () => ({ windowsUser32: () => system.user32 }));

const desktop = { front: 0x50ab2, thread: 7, owner: 4242, edges: [-10, 20, 310, 220], child: 9 };
const SetWindowPos = vi.fn(() => 1);

const windowWith = (...bytes: number[]) =>
  ({
    isDestroyed: () => false,
    getNativeWindowHandle: () => Buffer.from(bytes),
  }) as unknown as BrowserWindow;
const own = windowWith(1, 2, 0, 0);

beforeEach(() => {
  Object.assign(desktop, { front: 0x50ab2, thread: 7, owner: 4242, child: 9 });
  system.user32 = {
    GetForegroundWindow: () => desktop.front,
    GetWindowThreadProcessId(_window, processId) {
      processId[0] = desktop.owner;
      return desktop.thread;
    },
    GetWindowRect(_window, edges) {
      edges.set(desktop.edges);
      return 1;
    },
    SetForegroundWindow: () => 1,
    ChangeWindowMessageFilter: () => 1,
    SetWindowPos,
    FindWindowExW: (parent, _after, name) =>
      parent === 0x201 && name === 'Chrome_RenderWidgetHostHWND' ? desktop.child : 0,
    IsWindowVisible: (window) => Number(window === 9),
    IsIconic: () => 0,
  };
});

test('the foreground window is known whole or not at all', () => {
  expect(foregroundWindow()).toEqual({ handle: 0x50ab2n, processId: 4242 });
  for (const gap of [{ front: 0 }, { thread: 0 }, { owner: 0 }]) {
    const before = { ...desktop };
    Object.assign(desktop, gap);
    expect(foregroundWindow(), JSON.stringify(gap)).toBeNull();
    Object.assign(desktop, before);
  }
  system.user32 = null;
  expect(foregroundWindow()).toBeNull();
});

test('a rectangle without an inside is none', () => {
  expect(foregroundWindowBounds(1n)).toEqual({ x: -10, y: 20, width: 320, height: 200 });
  desktop.edges = [10, 20, 10, 220];
  expect(foregroundWindowBounds(1n)).toBeNull();
});

test('handles of both sizes are read as they lie in memory', () => {
  expect(nativeHandle(windowWith(0xff, 0xff, 0xff, 0xff))).toBe(0xffffffffn);
  expect(nativeHandle(windowWith(1, 0, 0, 0, 2, 0, 0, 0))).toBe(0x200000001n);
});

test('a window goes behind another without moving, and its input child is found', () => {
  placeBehind(own, 77n);
  expect(SetWindowPos).toHaveBeenCalledWith(0x201, 77, 0, 0, 0, 0, 531);
  expect(inputChildState(own)).toBe('visible');
  desktop.child = 8;
  expect(inputChildState(own)).toBe('hidden');
  desktop.child = 0;
  expect(inputChildState(own)).toBe('missing');
});
