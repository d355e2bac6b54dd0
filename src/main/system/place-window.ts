import type { BrowserWindow, Rectangle } from 'electron';

/** Sizes are rounded on displays whose scale is no whole number. */
const ROUNDING = 2;
const MOST_ATTEMPTS = 3;

/**
 * Puts a window where it belongs. Windows scales one that comes to a display with another scale once
 * more than it should: the window has the wrong size there until it is told again.
 */
export function placeWindow(window: BrowserWindow, bounds: Rectangle): void {
  for (let attempt = 1; attempt <= MOST_ATTEMPTS; attempt += 1) {
    window.setBounds(bounds);
    if (process.platform !== 'win32') return;
    const { width, height } = window.getBounds();
    const off = Math.max(Math.abs(width - bounds.width), Math.abs(height - bounds.height));
    if (off <= ROUNDING) return;
  }
}
