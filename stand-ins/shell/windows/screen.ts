import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import type { ScreenInfo } from '../browser/chromium';
import { shellState } from '../desktop/shell-state';

type RealScreen = Pick<
  Electron.Screen,
  | 'getAllDisplays'
  | 'getPrimaryDisplay'
  | 'getCursorScreenPoint'
  | 'getDisplayNearestPoint'
  | 'getDisplayMatching'
  | 'screenToDipPoint'
>;

function displayOf(info: ScreenInfo, index: number): Electron.Display {
  const bounds = { x: info.left, y: info.top, width: info.width, height: info.height };
  const workArea = {
    x: info.availLeft,
    y: info.availTop,
    width: info.availWidth,
    height: info.availHeight,
  };
  return {
    id: index + 1,
    label: info.label,
    bounds,
    workArea,
    size: { width: bounds.width, height: bounds.height },
    workAreaSize: { width: workArea.width, height: workArea.height },
    nativeOrigin: { x: bounds.x, y: bounds.y },
    scaleFactor: info.devicePixelRatio,
    rotation: 0,
    internal: info.isInternal,
    detected: true,
    monochrome: false,
    colorDepth: 24,
    colorSpace: '',
    depthPerComponent: 8,
    displayFrequency: 60,
    accelerometerSupport: 'unknown',
    touchSupport: 'unknown',
    maximumCursorSize: { width: 64, height: 64 },
  };
}

/** How far a point lies outside a rectangle; 0 inside. */
function distance({ x, y }: Electron.Point, area: Electron.Rectangle) {
  const right = area.x + area.width;
  const bottom = area.y + area.height;
  return Math.hypot(Math.max(area.x - x, 0, x - right), Math.max(area.y - y, 0, y - bottom));
}

function overlap(one: Electron.Rectangle, other: Electron.Rectangle) {
  const wide = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x);
  const high = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y);
  return Math.max(0, wide) * Math.max(0, high);
}

class Screen extends EventEmitter implements RealScreen {
  #displays: Electron.Display[] = [];

  /** The displays, the primary one first; later changes are told to the app. */
  setScreens(infos: ScreenInfo[]) {
    const before = this.#displays;
    const sorted = [...infos].sort((one, other) => Number(other.isPrimary) - Number(one.isPrimary));
    this.#displays = sorted.map(displayOf);
    if (before.length === 0) return;
    for (const display of this.#displays.slice(before.length))
      this.emit('display-added', {}, display);
    for (const display of before.slice(this.#displays.length)) {
      this.emit('display-removed', {}, display);
    }
    for (const [at, display] of this.#displays.slice(0, before.length).entries()) {
      if (JSON.stringify(display) === JSON.stringify(before[at])) continue;
      this.emit('display-metrics-changed', {}, display, ['bounds', 'workArea']);
    }
  }

  getAllDisplays() {
    return [...this.#displays];
  }

  getPrimaryDisplay() {
    const [primary] = this.#displays;
    if (!primary) throw new Error('The screen module is used before the app is ready.');
    return primary;
  }

  getCursorScreenPoint() {
    return { ...shellState.cursor };
  }

  getDisplayNearestPoint(point: Electron.Point) {
    return this.#displays.reduce(
      (best, display) =>
        distance(point, display.bounds) < distance(point, best.bounds) ? display : best,
      this.getPrimaryDisplay(),
    );
  }

  getDisplayMatching(area: Electron.Rectangle) {
    return this.#displays.reduce(
      (best, display) =>
        overlap(area, display.bounds) > overlap(area, best.bounds) ? display : best,
      this.getPrimaryDisplay(),
    );
  }

  screenToDipPoint({ x, y }: Electron.Point) {
    const { scaleFactor } = this.getPrimaryDisplay();
    return { x: x / scaleFactor, y: y / scaleFactor };
  }
}

export const screen = new Screen();
