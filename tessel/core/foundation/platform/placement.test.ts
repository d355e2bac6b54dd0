/*
 * Checks the arithmetic that puts a popup beside its anchor, on plain numbers without any
 * elements. A table runs placements against one screen and one set of defaults, a row giving just
 * the options it changes; the later tests cover a popup laid over its anchor, the room left, the
 * arrow and the point a popup grows from.
 */
import { expect, test } from 'vitest';
import {
  type Box,
  computeArrow,
  computePlacement,
  type Placement,
  type Size,
  transformOrigin,
} from './placement';

/**
 * Without x and y the viewport starts at 0, 0; a padding of 8 leaves 8 to 1016 across and 8 to 760
 * down.
 */
const SCREEN = { width: 1024, height: 768 };
const DEFAULTS: Placement = {
  side: 'bottom',
  align: 'start',
  sideOffset: 4,
  alignOffset: 0,
  collisionPadding: 8,
};

const box = (x: number, y: number, width: number, height: number): Box => ({ x, y, width, height });
const size = (width: number, height: number): Size => ({ width, height });

type Case = [string, Box, Size, Partial<Placement>, { x: number; y: number; side: string }];

// Below means y = 100 + 20 + 4 = 124. With the anchor at 374 both sides overflow by 138, and only
// a smaller overflow flips the popup, so it stays. Shifting stops at 1024 - 8 - 200 = 816. An
// anchor that ends at -40 holds its popup there, though the viewport asks for 8.
test.each<Case>([
  ['below', box(100, 100, 50, 20), size(200, 100), {}, { x: 100, y: 124, side: 'bottom' }],
  [
    'above when it does not fit below',
    box(100, 700, 50, 20),
    size(200, 100),
    {},
    { x: 100, y: 596, side: 'top' },
  ],
  [
    'below when both sides lack as much',
    box(100, 374, 50, 20),
    size(200, 500),
    {},
    { x: 100, y: 398, side: 'bottom' },
  ],
  [
    'left when it does not fit right',
    box(900, 100, 50, 20),
    size(200, 100),
    { side: 'right' },
    { x: 696, y: 100, side: 'left' },
  ],
  [
    'centred',
    box(100, 100, 50, 20),
    size(20, 100),
    { align: 'center', alignOffset: 3 },
    { x: 118, y: 124, side: 'bottom' },
  ],
  [
    'inward from the end',
    box(500, 100, 50, 20),
    size(200, 100),
    { align: 'end', alignOffset: 3 },
    { x: 347, y: 124, side: 'bottom' },
  ],
  [
    'from the right edge in right-to-left text',
    box(500, 100, 50, 20),
    size(200, 100),
    { rtl: true },
    { x: 350, y: 124, side: 'bottom' },
  ],
  [
    'at the logical start',
    box(500, 100, 50, 20),
    size(200, 100),
    { side: 'start', rtl: true },
    { x: 554, y: 100, side: 'right' },
  ],
  [
    'shifted into the viewport',
    box(900, 100, 50, 20),
    size(200, 100),
    {},
    { x: 816, y: 124, side: 'bottom' },
  ],
  [
    'still touching an anchor that has left the viewport',
    box(-90, 100, 50, 20),
    size(200, 100),
    {},
    { x: -40, y: 124, side: 'bottom' },
  ],
  [
    'at the left edge when wider than the viewport',
    box(500, 100, 50, 20),
    size(1200, 100),
    {},
    { x: 8, y: 124, side: 'bottom' },
  ],
  [
    'down along a side',
    box(100, 2, 50, 20),
    size(50, 100),
    { side: 'right' },
    { x: 154, y: 8, side: 'right' },
  ],
])('a popup goes %s', (_, anchor, popup, options, expected) => {
  expect(computePlacement(anchor, popup, SCREEN, { ...DEFAULTS, ...options })).toMatchObject({
    ...expected,
    inside: false,
  });
});

test('a popup that fits on neither side lies over a tall anchor', () => {
  const anchor = box(100, 100, 50, 600);
  const placed = computePlacement(anchor, size(200, 300), SCREEN, DEFAULTS);
  // Below it overflows by 244 and above by 212, hence top; y is then held to the anchor's start.
  expect(placed).toMatchObject({ side: 'top', inside: true, x: 100, y: 100 });
  // Over the anchor, the room is the whole padded viewport: 768 - 16 = 752.
  expect(placed.available).toEqual({ width: 1008, height: 752 });

  // Taller than the anchor's 600, so it may lie inside only if it already did.
  const grown = size(200, 620);
  expect(computePlacement(anchor, grown, SCREEN, DEFAULTS).inside).toBe(false);
  expect(computePlacement(anchor, grown, SCREEN, { ...DEFAULTS, inside: true })).toMatchObject({
    inside: true,
    y: 100,
  });
});

test('room is counted in the visible part of the page, and never below 0', () => {
  const visible = { x: 0, y: 200, width: 1024, height: 300 };
  const anchor = box(100, 300, 50, 20);
  // From the anchor's end at 320 to the visible end at 500 are 180, less 4 and 8.
  expect(computePlacement(anchor, size(9, 9), visible, DEFAULTS).available.height).toBe(168);
  expect(
    computePlacement(anchor, size(9, 9), visible, { ...DEFAULTS, side: 'top' }).available.height,
  ).toBe(88);
  const beyond = computePlacement(box(100, 498, 50, 20), size(9, 0), visible, DEFAULTS);
  expect(beyond.available.height).toBeGreaterThanOrEqual(0);
});

test('an arrow points at the centre of its anchor as far as the corners let it', () => {
  const popup = box(100, 124, 200, 100);
  const arrow = size(10, 5);
  // The anchor's centre is at 200: 200 - 100 - 5 = 95, the arrow's start within the popup.
  expect(computeArrow(box(180, 100, 40, 20), popup, arrow, 'bottom', 6)).toEqual({
    offset: 95,
    clamped: false,
  });
  expect(computeArrow(box(100, 100, 8, 20), popup, arrow, 'bottom', 6)).toEqual({
    offset: 6,
    clamped: true,
  });
  // The ideal 195 passes the last place allowed, 200 - 10 - 6 = 184.
  expect(computeArrow(box(296, 100, 8, 20), popup, arrow, 'bottom', 6)).toEqual({
    offset: 184,
    clamped: true,
  });
});

test('a popup grows out of the edge that faces its anchor', () => {
  const anchor = box(110, 100, 50, 20);
  const popup = box(100, 124, 200, 100);
  expect(transformOrigin(anchor, popup, 'bottom', 'start')).toEqual({ x: 10, y: 0 });
  expect(transformOrigin(anchor, popup, 'bottom', 'start', true)).toEqual({ x: 60, y: 0 });
  expect(transformOrigin(anchor, popup, 'top', 'center')).toEqual({ x: 35, y: 100 });
  // Beside an anchor the alignment runs downwards, so right-to-left text does not swap it: 100 +
  // 20 - 124 = -4.
  expect(transformOrigin(anchor, popup, 'left', 'end', true)).toEqual({ x: 200, y: -4 });
});
