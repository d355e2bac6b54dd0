import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { Size } from './hud-geometry';
import { type PlacementMemory, savedPlacements, windowPlacement } from './window-placement';

const KEY = 'test:placement';
const FULL_HD = { width: 1920, height: 1080 };
const newMemory = () =>
  windowPlacement(KEY, { width: 1120, height: 720 }, { width: 480, height: 320 });

beforeEach(() => localStorage.clear());

interface UsedSizeProps {
  memory: PlacementMemory;
  display: Size;
  scale?: number;
}

function UsedSize({ memory, display, scale }: UsedSizeProps) {
  const { width, height } = memory.useSize(display, scale);
  return `${width} x ${height}`;
}

test.each([
  [FULL_HD, 1.5, null, '1120 x 720'],
  [FULL_HD, 1, { width: 2000, height: 100 }, '1920 x 320'],
  [{ width: 400, height: 300 }, 1, null, '400 x 300'],
])('on %j at scale %d, %j is drawn %s', async (display, scale, saved, drawn) => {
  const memory = newMemory();
  if (saved) memory.resize(display, saved);
  const view = await render(<UsedSize memory={memory} display={display} scale={scale} />);
  await expect.element(view.locator).toHaveTextContent(drawn);
});

test('each size of display has a place of its own, for the next start too', () => {
  const memory = newMemory();
  memory.position.save({ x: -20, y: 5 }, FULL_HD);
  memory.resize(FULL_HD, { width: 900, height: 600 });
  const next = newMemory();
  expect(next.position.saved(FULL_HD)).toEqual({ x: -20, y: 5 });
  expect(next.position.saved({ width: 2560, height: 1440 })).toBeNull();
});

test('only what is damaged is lost', () => {
  const size = { width: 900, height: 600 };
  const saved = {
    '1x1': 3,
    '2x2': { point: { x: '1', y: 2 }, size },
    '3x3': { size: { width: 0 } },
  };
  expect(savedPlacements(JSON.stringify(saved))).toEqual({
    '2x2': { point: null, size },
    '3x3': { point: null, size: null },
  });
});
