/*
 * Checks the popup helpers that answer from plain values, without building a popup: the geometry
 * of the hover path, the modal flags, the attributes of triggers, the dismissal rules and the
 * placement defaults.
 */
import { expect, test, vi } from 'vitest';
import { createDismissal } from './dismissal';
import { bridgeBetween, convexHull } from './opening/hover-opening';
import { disabledTriggerAttrs, modalTriple, popupTriggerAttrs } from './popup-attributes';
import { placementOptions } from './popup-placement';

test('a hull keeps only the corners', () => {
  const square = [
    [0, 0],
    [2, 0],
    [2, 2],
    [0, 2],
  ] as const;
  // The added points are the centre and two that lie on edges, so points in line with two corners
  // must go as well.
  expect(convexHull([...square, [1, 1], [1, 0], [2, 1]])).toEqual(square);
});

test('the way from a trigger to its popup is the area between them', () => {
  const trigger = { left: 0, top: 0, right: 100, bottom: 20 };
  const popup = { left: 200, top: 100, right: 300, bottom: 200 };
  const isOnWay = bridgeBetween(trigger, popup);
  const points = [
    [150, 70],
    [-4, -4],
    [50, 100],
    [250, 20],
    [305, 150],
  ] as const;
  // The second point is 4 px off the trigger's corner and still counts, whereas the last is 5 px
  // off the popup and doesn't. The third and fourth lie within the box around both rectangles but
  // beside the slanted way between them.
  expect(points.map(([x, y]) => isOnWay(x, y))).toEqual([true, true, false, false, false]);
});

test.each([
  [true, [true, true, true]],
  ['pointer', [true, false, false]],
  ['trap-focus', [false, true, false]],
  [false, [false, false, false]],
])('modal %s', (modal, flags) => {
  // Compares by position, so the order of the members in the result matters here.
  expect(Object.values(modalTriple(modal))).toEqual(flags);
});

test('only the active trigger is tied to the popup', () => {
  const state = { open: true, mounted: true, trigger: 'a' };
  expect(popupTriggerAttrs(state, 'id', 'dialog', 'a')).toMatchObject({
    id: 'id-trigger',
    'aria-expanded': 'true',
    'aria-controls': 'id-content',
    'data-open': '',
  });
  expect(popupTriggerAttrs(state, 'id', 'dialog', 'b')).toMatchObject({
    id: undefined,
    'aria-expanded': 'false',
    'aria-controls': undefined,
    'data-closed': '',
  });
  expect(disabledTriggerAttrs({ disabled: true, focusableWhenDisabled: true })).toEqual({
    'aria-disabled': 'true',
    'data-disabled': '',
  });
});

// Refusing and reporting are separate: a blur of the window is refused without a call to
// `onDismissAttempt`.
test.each([
  ['escape-key', false, ['escape-key']],
  ['outside-press', false, ['outside-press']],
  ['window-blur', false, []],
  ['focus-out', false, []],
  ['close-press', true, []],
])('a popup that is not dismissible: %s', (reason, allowed, reported) => {
  const onDismissAttempt = vi.fn();
  const dismissal = createDismissal(() => ({ dismissible: false, onDismissAttempt }));
  expect(dismissal.allows(reason)).toBe(allowed);
  expect(onDismissAttempt.mock.calls.map(([attempt]) => attempt.reason)).toEqual(reported);
});

test('placement options come from the props, then the component, then the kit', () => {
  expect(placementOptions({}, {}, undefined)).toEqual({
    side: 'bottom',
    sideOffset: 4,
    alignOffset: 0,
  });
  // The offset of 0 must win over 9, so a prop counts even when it is falsy.
  expect(placementOptions({ sideOffset: 0 }, { side: 'top', sideOffset: 9 }, null)).toMatchObject({
    side: 'top',
    sideOffset: 0,
  });
});
