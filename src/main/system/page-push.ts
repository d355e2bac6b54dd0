import type { BrowserWindow } from 'electron';
import type { PushChannel, Pushes } from '@/shared/channels';

export function hasLivePage(window: BrowserWindow | null | undefined): window is BrowserWindow {
  return !!window && !window.isDestroyed() && !window.webContents.isDestroyed();
}

export function isOnScreen(window: BrowserWindow | null | undefined): window is BrowserWindow {
  return hasLivePage(window) && window.isVisible() && !window.isMinimized();
}

/** Tells a window's page something; a window that closed meanwhile is no failure. */
export function sendToPage<Channel extends PushChannel>(
  window: BrowserWindow | null | undefined,
  channel: Channel,
  ...payload: Pushes[Channel]
): void {
  if (hasLivePage(window)) window.webContents.send(channel, ...payload);
}
