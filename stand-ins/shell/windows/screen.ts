import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import { needReady } from '../app/ready';
import type { ScreenInfo } from '../browser/chromium';

type RealScreen = Pick<Electron.Screen, 'getCursorScreenPoint' | 'screenToDipPoint'>;
type Display = Pick<Electron.Display, 'id' | 'bounds' | 'workArea' | 'scaleFactor'>;

function displayOf(info: ScreenInfo, index: number): Display {
  return {
    id: index + 1,
    bounds: { x: info.left, y: info.top, width: info.width, height: info.height },
    workArea: {
      x: info.availLeft,
      y: info.availTop,
      width: info.availWidth,
      height: info.availHeight,
    },
    scaleFactor: info.devicePixelRatio,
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
  #all: Display[] = [];
  #cursor: Electron.Point = { x: 0, y: 0 };

  get #displays() {
    needReady('The screen module cannot be used');
    return this.#all;
  }

  /** The displays as they are at the start, the primary one first. */
  setScreens(infos: ScreenInfo[]) {
    const sorted = [...infos].sort((one, other) => Number(other.isPrimary) - Number(one.isPrimary));
    this.#all = sorted.map(displayOf);
  }

  getAllDisplays() {
    return [...this.#displays];
  }

  getPrimaryDisplay() {
    return this.#displays[0] as Display;
  }

  /** Only pages hear of the pointer, so this is where one last had it. */
  getCursorScreenPoint() {
    needReady('The screen module cannot be used');
    return { ...this.#cursor };
  }

  setCursor(point: Electron.Point) {
    this.#cursor = point;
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
