import type { BrowserWindow, Rectangle } from 'electron';
import type { ForegroundWindow } from '@/main/overlay/facts';
import { type User32, windowsUser32 } from './user32';

/** Keeps size and place, activates nothing and leaves the owner's place in the order alone. */
const SWP_ZORDER_ONLY = 0x213;
/** The window inside each of the app's windows that takes the mouse and the keyboard. */
const INPUT_CHILD_CLASS = 'Chrome_RenderWidgetHostHWND';

export function canObserveForegroundWindow(): boolean {
  return windowsUser32() !== null;
}

function attempt<Value>(call: (user32: User32) => Value | null): Value | null {
  const user32 = windowsUser32();
  if (!user32) return null;
  try {
    return call(user32);
  } catch {
    return null;
  }
}

/** The window that has the keyboard, whoever it belongs to; null where nobody can tell. */
export function foregroundWindow(): ForegroundWindow | null {
  return attempt((user32) => {
    const handle = user32.GetForegroundWindow();
    if (typeof handle !== 'number' || handle === 0) return null;
    const owner = new Uint32Array(1);
    const threadId = user32.GetWindowThreadProcessId(handle, owner);
    const [processId = 0] = owner;
    return threadId > 0 && processId > 0 ? { handle: BigInt(handle), processId } : null;
  });
}

/** Windows gives the keyboard to any window, and the keys go nowhere when it can't be seen. */
export function canBeSeen(handle: bigint): boolean {
  const window = Number(handle);
  return Boolean(attempt((user32) => user32.IsWindowVisible(window) && !user32.IsIconic(window)));
}

/** False where the system doesn't let the app decide that, and when the window is gone. */
export function giveKeyboardTo(handle: bigint): boolean {
  return attempt((user32) => user32.SetForegroundWindow(Number(handle)) !== 0) ?? false;
}

/** In the screen's own pixels. */
export function foregroundWindowBounds(handle: bigint): Rectangle | null {
  return attempt((user32) => {
    const edges = new Int32Array(4);
    if (!user32.GetWindowRect(Number(handle), edges)) return null;
    const [left = 0, top = 0, right = 0, bottom = 0] = edges;
    if (right <= left || bottom <= top) return null;
    return { x: left, y: top, width: right - left, height: bottom - top };
  });
}

export function nativeHandle(window: BrowserWindow): bigint {
  const handle = window.getNativeWindowHandle();
  return handle.length >= 8 ? handle.readBigUInt64LE() : BigInt(handle.readUInt32LE());
}

/** Puts a window of the app right behind another one. */
export function placeBehind(window: BrowserWindow, front: bigint): void {
  const user32 = windowsUser32();
  if (!user32 || window.isDestroyed()) return;
  try {
    const handle = Number(nativeHandle(window));
    user32.SetWindowPos(handle, Number(front), 0, 0, 0, 0, SWP_ZORDER_ONLY);
  } catch (error) {
    console.warn('[overlay] could not place a window behind the foreground', error);
  }
}

/** Tells a deaf window from one that the mouse can't reach. */
export function inputChildState(window: BrowserWindow): 'missing' | 'visible' | 'hidden' | null {
  if (window.isDestroyed()) return null;
  return attempt((user32) => {
    const handle = Number(nativeHandle(window));
    const child = user32.FindWindowExW(handle, 0, INPUT_CHILD_CLASS, null);
    if (!child) return 'missing';
    return user32.IsWindowVisible(child) ? 'visible' : 'hidden';
  });
}
