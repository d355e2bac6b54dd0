import { type BrowserWindow, type Rectangle, screen } from 'electron';
import { keptFile } from '@/main/system/kept-file';
import { flag, maybe, named, number, type Read, record, where } from '@/shared/readers';

const WINDOW_WIDTH = 1280;
const WINDOW_HEIGHT = 800;
export const MIN_WIDTH = 1000;
export const MIN_HEIGHT = 640;
const SAVE_DELAY_MS = 500;

const placement = where(
  record({ x: number, y: number, width: number, height: number, maximized: flag, ads: flag }),
  ({ width, height }) => width > 0 && height > 0,
);
type WindowPlacement = Read<typeof placement>;
export const savedRect = maybe(named('main window', placement));

/** Where to open a window; without a position the system chooses one. */
interface WindowBounds {
  x?: number;
  y?: number;
  width: number;
  height: number;
  maximized: boolean;
}

function span(start: number, length: number, otherStart: number, otherLength: number) {
  return Math.min(start + length, otherStart + otherLength) - Math.max(start, otherStart);
}

function sharedArea(one: Rectangle, other: Rectangle) {
  const width = span(one.x, one.width, other.x, other.width);
  const height = span(one.y, one.height, other.y, other.height);
  return width > 0 && height > 0 ? width * height : 0;
}

/** Whether any of it lies on a display. */
export function isInReach(window: Rectangle, areas: readonly Rectangle[]): boolean {
  return areas.some((area) => sharedArea(window, area) > 0);
}

function between(value: number, least: number, most: number) {
  return Math.min(Math.max(value, least), most);
}

/** Fits a saved placement to the displays there are now; `areas` begins with the primary one. */
export function mainWindowBounds(
  saved: WindowPlacement | null,
  areas: readonly Rectangle[],
): WindowBounds {
  const primary = areas[0];
  if (!saved || !primary)
    return {
      width: Math.min(primary?.width ?? WINDOW_WIDTH, WINDOW_WIDTH),
      height: Math.min(primary?.height ?? WINDOW_HEIGHT, WINDOW_HEIGHT),
      maximized: false,
    };

  let overlapped: Rectangle | null = null;
  for (const area of areas)
    if (sharedArea(saved, area) > (overlapped ? sharedArea(saved, overlapped) : 0))
      overlapped = area;

  const room = overlapped ?? primary;
  const width = Math.round(between(saved.width, MIN_WIDTH, room.width));
  const height = Math.round(between(saved.height, MIN_HEIGHT, room.height));
  const place = (wanted: number, start: number, length: number, size: number) =>
    Math.round(
      overlapped
        ? Math.max(Math.min(wanted, start + length - size), start)
        : start + (length - size) / 2,
    );
  return {
    x: place(saved.x, room.x, room.width, width),
    y: place(saved.y, room.y, room.height, height),
    width,
    height,
    maximized: saved.maximized,
  };
}

export function displayWorkAreas(): Rectangle[] {
  const primary = screen.getPrimaryDisplay();
  const others = screen.getAllDisplays().filter((display) => display.id !== primary.id);
  return [primary, ...others].map((display) => display.workArea);
}

function placementFile(path: string) {
  return keptFile(() => path, savedRect, {
    failure: '[window-layout] could not save the main window',
    replaceable: true,
  });
}

export function savedPlacement(path: string): WindowPlacement | null {
  return placementFile(path).current();
}

export function rememberMainWindow(window: BrowserWindow, path: string): void {
  const file = placementFile(path);
  let waiting: NodeJS.Timeout | undefined;
  const save = () => {
    clearTimeout(waiting);
    if (window.isDestroyed()) return;
    const { x, y, width, height } = window.getNormalBounds();
    const maximized = window.isMaximized();
    file.change(() => ({ x, y, width, height, maximized, ads: false }));
  };
  const saveSoon = () => {
    clearTimeout(waiting);
    waiting = setTimeout(save, SAVE_DELAY_MS);
  };
  window.on('move', saveSoon);
  window.on('resize', saveSoon);
  window.on('close', save);
}
