import { expect, test } from 'vitest';
import { cardPlacement } from './tour-layout';

const WINDOW = { width: 1000, height: 600 };

function hole(top: number, height = 50, left = 0) {
  return { top, left, width: 52, height, radius: 12 };
}

test.each([
  ['below, held inside the left edge', hole(0), WINDOW, { left: 12, top: 60, maxHeight: 528 }],
  ['below with just room enough', hole(338), WINDOW, { top: 398, maxHeight: 190 }],
  ['above with more room there', hole(378), WINDOW, { bottom: 232, maxHeight: 356 }],
  ['below when both have the same room', hole(150, 300), WINDOW, { top: 460, maxHeight: 128 }],
  ['inside the right edge', hole(0, 50, 948), WINDOW, { left: 688 }],
  ['in a narrow window', hole(0), { width: 300, height: 600 }, { left: 12, width: 276 }],
  ['in the middle without a target', null, WINDOW, { left: 350, width: 300, maxHeight: 576 }],
])('the card stands %s', (_, target, layout, expected) => {
  expect(cardPlacement(target, layout)).toMatchObject(expected);
});
