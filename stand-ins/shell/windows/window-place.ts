import type Electron from 'electron';
import { browser, placeWindow } from '../browser/browser';
import { type ChromiumPage, OFF_SCREEN } from '../browser/chromium';
import { evaluate } from '../browser/devtools-pipe';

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
export function windowPlace({ targetId, devtools }: ChromiumPage, hasFrame: boolean) {
  let wanted: Bounds | null = null;
  let moving: Promise<void> | null = null;
  let last: Bounds | null = null;
  let windowId = 0;
  /** What the system draws around a page that the app wanted without any frame. */
  let frame: { width: number; height: number } | null = hasFrame ? { width: 0, height: 0 } : null;

  async function measureFrame() {
    const [width, height] = await evaluate<[number, number]>(
      devtools,
      '[outerWidth - innerWidth, outerHeight - innerHeight]',
    );
    return { width: Math.max(0, width), height: Math.max(0, height) };
  }

  const around = (bounds: Bounds): Bounds => ({
    left: bounds.left,
    top: bounds.top - (frame?.height ?? 0),
    width: bounds.width + (frame?.width ?? 0),
    height: bounds.height + (frame?.height ?? 0),
  });

  async function move() {
    try {
      const chromium = await browser();
      while (wanted) {
        const bounds = wanted;
        wanted = null;
        windowId = await placeWindow(chromium, targetId, around(bounds));
        if (!frame && bounds.left > OFF_SCREEN) {
          frame = await measureFrame();
          if (frame.height > 0) await placeWindow(chromium, targetId, around(bounds));
        }
        last = around(bounds);
      }
    } catch {
      // The window is gone.
    } finally {
      // In the same step that saw no more wishes: a later one would be left lying.
      moving = null;
    }
  }

  return {
    put(area: Electron.Rectangle, visible: boolean) {
      const bounds = toBounds(area);
      wanted = visible ? bounds : { ...bounds, left: OFF_SCREEN, top: OFF_SCREEN };
      moving ??= move();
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
      const { width = 0, height = 0 } = frame ?? {};
      return {
        x: bounds.left,
        y: bounds.top + height,
        width: bounds.width - width,
        height: bounds.height - height,
      };
    },
  };
}
