import type Electron from 'electron';
import { browser, placeWindow } from '../browser/browser';
import { OFF_SCREEN } from '../browser/chromium';

interface Bounds {
  left: number;
  top: number;
  width: number;
  height: number;
}

const toBounds = ({ x, y, width, height }: Electron.Rectangle): Bounds => ({
  left: Math.round(x),
  top: Math.round(y),
  width: Math.max(1, Math.round(width)),
  height: Math.max(1, Math.round(height)),
});

/**
 * Moves the browser's window to where the app wants it. Only the newest wish counts: a drag makes
 * many of them, and each takes the browser some milliseconds.
 */
export function windowPlace(targetId: string) {
  let wanted: Bounds | null = null;
  let moving: Promise<void> | null = null;
  let last: Bounds | null = null;
  let windowId = 0;

  async function move() {
    const chromium = await browser();
    while (wanted) {
      const bounds = wanted;
      wanted = null;
      windowId = await placeWindow(chromium, targetId, bounds);
      last = bounds;
    }
  }

  return {
    put(area: Electron.Rectangle, visible: boolean) {
      const bounds = toBounds(area);
      wanted = visible ? bounds : { ...bounds, left: OFF_SCREEN, top: OFF_SCREEN };
      moving ??= move()
        .catch(() => {}) // The window is gone.
        .finally(() => {
          moving = null;
        });
      return moving;
    },
    /** Where a person has put the window meanwhile; null when it lies where it was put last. */
    async moved(): Promise<Electron.Rectangle | null> {
      if (moving || !last) return null;
      const chromium = await browser();
      const { bounds } = await chromium.browser.send<{ bounds: Bounds & { windowState: string } }>(
        'Browser.getWindowBounds',
        { windowId },
      );
      const before = last;
      if (
        moving ||
        !before ||
        bounds.windowState === 'minimized' ||
        bounds.left <= OFF_SCREEN / 2
      ) {
        return null;
      }
      // Windows that would fill the screen to the last pixel are made one smaller.
      const isSame = (['left', 'top', 'width', 'height'] as const).every(
        (side) => Math.abs(bounds[side] - before[side]) <= 1,
      );
      if (isSame) return null;
      last = bounds;
      return { x: bounds.left, y: bounds.top, width: bounds.width, height: bounds.height };
    },
  };
}
