import { expect, test } from 'vitest';
import { displayAt, pointOnDisplays, widgetBounds } from './overlay-displays';

const first = { x: 0, y: 0, width: 1920, height: 1080 };
const second = { x: 1920, y: 0, width: 1280, height: 720 };

test('a point belongs to its display, on the edge to the first, and else to the nearest', () => {
  expect(displayAt({ x: 1920, y: 20 }, [first, second])).toBe(first);
  expect(displayAt({ x: 1921, y: 20 }, [first, second])).toBe(second);
  expect(displayAt({ x: 4000, y: -50 }, [first, second])).toBe(second);
  expect(displayAt({ x: 1, y: 1 }, [])).toBeNull();
});

test('a box too wide for its display begins at its left edge', () => {
  const place = pointOnDisplays({ x: -500, y: 700.6 }, { width: 3000, height: 10 }, [first]);
  expect(place).toEqual({ x: 0, y: 701, display: first });
});

const home = { x: -1920, y: 100, width: 1920, height: 1080 };

test.each([
  ['nothing', { x: 5, y: 6, width: 0, height: 0 }, { x: -1915, y: 106, width: 1, height: 1 }],
  [
    'a part of a pixel',
    { x: 5.4, y: 6, width: 120.2, height: 30 },
    { x: -1915, y: 106, width: 121, height: 30 },
  ],
  [
    'more than a display',
    { x: 9, y: 9, width: 1900, height: 5000 },
    { x: -1911, y: 100, width: 1900, height: 1080 },
  ],
  [
    'a box over the edge of two displays',
    { x: 1900, y: 10, width: 100, height: 10 },
    { x: 0, y: 110, width: 100, height: 10 },
  ],
])('a widget that draws %s has its window on one display', (_, rect, bounds) => {
  expect(widgetBounds(home, rect, [first, second])).toEqual(bounds);
});

test('without a list of displays the home display counts', () => {
  const bounds = widgetBounds(home, { x: 5000, y: 0, width: 10, height: 10 }, []);
  expect(bounds).toEqual({ x: -10, y: 100, width: 10, height: 10 });
});
