import { EventEmitter } from 'node:events';
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { mainWindowBounds, rememberMainWindow, savedRect } from './window-layout';

vi.mock('electron', () => ({ screen: {} }));

const PRIMARY = { x: 0, y: 0, width: 1920, height: 1040 };
const RIGHT = { x: 1920, y: 0, width: 2560, height: 1400 };
const AREAS = [PRIMARY, RIGHT];

const saved = (x: number, y: number, width: number, height: number) =>
  savedRect({ x, y, width, height, maximized: false });

test.each([
  ['stays where it was', saved(2000, 100, 1200, 800), [2000, 100, 1200, 800]],
  ['grows to the smallest size', saved(100, 100, 800, 500), [100, 100, 1000, 640]],
  ['shrinks to its display', saved(-50, -50, 5000, 3000), [1920, 0, 2560, 1400]],
  ['comes back from beyond an edge', saved(600, 900, 1200, 800), [600, 240, 1200, 800]],
  ['prefers the primary display on a tie', saved(1320, 0, 1200, 800), [720, 0, 1200, 800]],
  ['is centred when its display is gone', saved(-3000, 0, 1200, 800), [360, 120, 1200, 800]],
])('a window %s', (_, placement, [x, y, width, height]) => {
  expect(mainWindowBounds(placement, AREAS)).toEqual({ x, y, width, height, maximized: false });
});

test('without a usable placement the system chooses the position', () => {
  const unplaced = { width: 1280, height: 800, maximized: false };
  expect(mainWindowBounds(null, AREAS)).toEqual(unplaced);
  expect(mainWindowBounds(saved(0, 0, 1200, 800), [])).toEqual(unplaced);
  expect(mainWindowBounds(null, [{ x: 0, y: 0, width: 1024, height: 700 }])).toMatchObject({
    width: 1024,
    height: 700,
  });
  expect(savedRect({ x: 0, y: 0, width: 0, height: 800 })).toBeNull();
  expect(savedRect({ x: '0', y: 0, width: 1200, height: 800 })).toBeNull();
  expect(savedRect({ x: 0, y: 0, width: 9, height: 9, maximized: 'true' })?.maximized).toBe(false);
});

test('a placement is written once the window rests, and at once when it closes', () => {
  vi.useFakeTimers();
  const path = join(mkdtempSync(join(tmpdir(), 'layout-')), 'main-window.json');
  const bounds = { x: 1, y: 2, width: 1200, height: 800 };
  const window = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    isMaximized: () => true,
    getNormalBounds: () => bounds,
  });
  const written = () => JSON.parse(readFileSync(path, 'utf8'));
  rememberMainWindow(window as unknown as Electron.BrowserWindow, path);

  window.emit('move');
  vi.advanceTimersByTime(400);
  window.emit('resize');
  vi.advanceTimersByTime(400);
  expect(written).toThrow();
  vi.advanceTimersByTime(100);
  expect(written()).toEqual({ ...bounds, maximized: true, ads: false });

  window.emit('move');
  bounds.x = 9;
  window.emit('close');
  expect(written().x).toBe(9);
  vi.useRealTimers();
});
