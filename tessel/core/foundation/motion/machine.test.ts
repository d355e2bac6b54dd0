/*
 * Plays pointer events and commands through the sheet's state machine and checks the states and
 * effects that come out. Snap points are resolved and compared first. The rest shares a sheet with
 * points at 300 and 600 px and the ios physics, whose touch slop is 8 px. The run helper feeds
 * each step's state into the next and gathers the effects, so a case reads as a list of finger
 * positions. As y grows towards the edge of the screen, a falling y opens the sheet.
 */
import { describe, expect, test } from 'vitest';
import { contentScroll } from './content-scroll';
import {
  currentMotion,
  initialState,
  type MachineConfig,
  type MachineEffect,
  type MachineEvent,
  type MachineState,
  next,
} from './machine';
import { sheetPhysics } from './physics';
import { findSnapIndex, isAtOrBelow, resolveSnapPoints } from './snap-points';

describe('snap points', () => {
  const context = { container: 800, content: 500, rootFontSize: 16 };
  const extents = (points: (string | number)[], given = context) =>
    resolveSnapPoints(points, given).map(({ id, extent }) => [id, extent]);

  // Numbers up to 1 are shares of the container and larger ones are px, so 0.5 gives 400 of 800
  // while 120.5 stays as it is. A rem counts 16 px here.
  test('come out in ascending order, and never beyond the content', () => {
    expect(extents([0.5, 'content', '300px', 120.5, '10rem', '25%'])).toEqual([
      ['120.5', 120.5],
      ['10rem', 160],
      ['25%', 200],
      ['300px', 300],
      ['0.5', 400],
      ['content', 500],
    ]);
    // Zero, negatives and units or names that aren't known are dropped without an error. 1 asks
    // for the whole 800 px and is cut to the content's 500, while 2 is already a length of 2 px.
    expect(extents([0, -3, '3em', 'half', 1, 2])).toEqual([
      ['2', 2],
      ['1', 500],
    ]);
  });

  test('that coincide become one, with the name listed last', () => {
    const merged = resolveSnapPoints([0.5, '300px'], { ...context, container: 600 });
    // Half of 600 is 300 px, the same as the other point. The merged point keeps both ids, so a
    // lookup by the name that lost still finds it.
    expect(merged).toEqual([{ id: '300px', value: '300px', extent: 300, ids: ['0.5', '300px'] }]);
    expect(findSnapIndex(merged, 0.5)).toBe(0);
    // The gaps are 0.8 and 0.6 px, and all three points fall together although the outer two are
    // 1.4 px apart.
    expect(extents([299.6, 300.4, 301])).toEqual([['301', 301]]);
  });

  test('can be compared', () => {
    const points = resolveSnapPoints([0.25, 0.5], context);
    expect(isAtOrBelow(points, 0.25, 0.5)).toBe(true);
    expect(isAtOrBelow(points, 0.5, 0.25)).toBe(false);
    expect(isAtOrBelow(points, 0.25, undefined)).toBe(false);
  });
});

const config: MachineConfig = {
  snapPoints: [
    { id: 'half', extent: 300 },
    { id: 'full', extent: 600 },
  ],
  dimension: 800,
  dismissible: true,
  expandOnScroll: true,
  physics: sheetPhysics.ios,
  contentScroll,
};
/**
 * The sheet that refuses to be swiped away: its lower limit is the point at 300, not 0.
 */
const fixed = { ...config, dismissible: false };
const half = initialState(300, 0);
const full = initialState(600, 1);

type Scroll = { atStart: boolean; atEnd: boolean } | undefined;

const down = (y: number, time = 0): MachineEvent => ({
  type: 'down',
  time,
  x: 0,
  y,
  pointer: 'touch',
});
const move = (y: number, scroll?: Scroll, x = 0): MachineEvent => ({
  type: 'move',
  time: 0,
  x,
  y,
  scroll,
});
const up = (velocity = 0): MachineEvent => ({ type: 'up', time: 1000, velocity });

/** Answers the last state and all effects on the way. */
function run(start: MachineState, events: MachineEvent[], given = config) {
  // Each step starts from the state before it, and the start state isn't changed, so tests can
  // share half and full.
  let state = start;
  const effects: MachineEffect[] = [];
  for (const event of events) {
    const step = next(state, event, given);
    state = step.state;
    effects.push(...step.effects);
  }
  return { state, effects, types: effects.map(({ type }) => type) };
}

describe('a gesture', () => {
  test('begins at its slop, from where the sheet follows the finger without a jump', () => {
    // 7 px of travel is short of the slop, and the 8 px at 492 are enough. The slop itself is
    // taken off, so 450 opens the sheet by 42 px and not by 50.
    expect(run(half, [down(500), move(493)]).state.phase).toBe('pending');
    expect(run(half, [down(500), move(492)]).effects).toEqual([{ type: 'move', extent: 300 }]);
    expect(run(half, [down(500), move(450)]).effects).toEqual([{ type: 'move', extent: 342 }]);
    // 10 px across against 6 along gives the gesture up, and the sheet is idle again.
    expect(run(half, [down(500), move(506, undefined, 10)]).state).toEqual(half);
    // A closed sheet has -1 as its resting index and takes no gesture.
    expect(run(initialState(0, -1), [down(500), move(400)]).types).toEqual([]);
    const mouse = { ...down(500), pointer: 'mouse' } as MachineEvent;
    expect(run(half, [mouse, move(496)]).state.phase).toBe('dragging');
  });

  test('is held back beyond the limits of the sheet', () => {
    // The finger asks for 6092 px, but the band adds less than its dimension of 24 to the largest
    // extent of 600.
    const above = run(full, [down(500), move(-5000)]).state.extent;
    expect(above).toBeGreaterThan(620);
    expect(above).toBeLessThan(624);
    // A dismissible sheet has no band at its lower end and stops at 0. The fixed one below is held
    // less than 24 px under its point at 300.
    expect(run(half, [down(500), move(5000)]).state.extent).toBe(0);
    const below = run(half, [down(500), move(5000)], fixed).state.extent;
    expect(below).toBeGreaterThan(276);
    expect(below).toBeLessThan(280);
  });

  // The extent at release is 300 plus the travel less the slop: y 340 gives 452, which is 148 px
  // from 600 and 152 from 300. For the fixed sheet y 690 asks for 118, nearer to 0 than to 300,
  // while 540 asks for 268 and merely springs back.
  test.each([
    ['slowly near the upper point', 340, 0, config, 600, ['settle', 'snap']],
    ['slowly near where it was', 480, 0, config, 300, ['settle']],
    ['slowly near closed', 690, 0, config, 0, ['settle', 'dismiss']],
    ['with a flick down', 520, 1, config, 0, ['settle', 'dismiss']],
    ['far below a fixed sheet', 690, 0, fixed, 300, ['settle', 'attempt-dismiss']],
    ['a little below a fixed sheet', 540, 0, fixed, 300, ['settle']],
  ])('released %s ends well', (_case, y, velocity, given, to, types) => {
    const { state, effects } = run(half, [down(500), move(y), up(velocity)], given);
    expect(state).toMatchObject({ phase: 'settling', to });
    // The first effect is the move of the drag, so it is left out of the comparison.
    expect(effects.slice(1).map(({ type }) => type)).toEqual(types);
  });

  test('catches a sheet that is still moving', () => {
    const opening = run(initialState(0, -1), [
      { type: 'snap-to', time: 0, id: 'half', reason: 'imperative' },
    ]);
    expect(opening.types).toEqual(['settle', 'snap']);
    const { extent } = currentMotion(opening.state, 100);
    expect(extent).toBeGreaterThan(50);
    expect(extent).toBeLessThan(250);
    // A moving sheet is caught at once, without slop: the 10 px from 400 to 390 count in full.
    const caught = run(opening.state, [down(400, 100), move(390)]);
    expect(caught.effects).toEqual([
      { type: 'move', extent },
      { type: 'move', extent: expect.closeTo(extent + 10) },
    ]);
    const again = run(opening.state, [{ type: 'close', time: 100 }]);
    // Closing midway starts from the extent reached at 100 ms, so there is no jump.
    expect(again.state).toMatchObject({ from: extent, to: 0, targetIndex: -1 });
    expect(again.effects.at(-1)).toEqual({ type: 'dismiss', reason: 'imperative' });
  });
});

test('what a sheet is told while it is dragged or closed', () => {
  const dragged = run(half, [down(500), move(450)]).state;
  const snap = { type: 'snap-to', time: 0, id: 'full', reason: 'imperative' } as const;
  // The finger has precedence: a snap-to during a drag changes nothing, nor does one with an
  // unknown id or a nudge while closed.
  expect(next(dragged, snap, config)).toEqual({ state: dragged, effects: [] });
  expect(next(half, { ...snap, id: 'gone' }, config).effects).toEqual([]);
  expect(next(initialState(0, -1), { type: 'nudge', time: 0 }, config).effects).toEqual([]);
  expect(next(half, { type: 'nudge', time: 0 }, config).effects).toMatchObject([
    { type: 'settle', from: 300, to: 300, velocity: -1 },
  ]);
  // Less than 1 px counts as closed. 599 is nearest to the point at 600 and reports it, while 300
  // is where the sheet rested and reports nothing.
  expect(next(half, { type: 'rest', extent: 0.8 }, config).effects).toEqual([
    { type: 'dismiss', reason: 'swipe' },
  ]);
  expect(next(half, { type: 'rest', extent: 300 }, config).effects).toEqual([]);
  expect(next(half, { type: 'rest', extent: 599 }, config).effects).toEqual([
    { type: 'snap', id: 'full', reason: 'swipe' },
  ]);
});

describe('over scrollable content', () => {
  const start = { atStart: true, atEnd: false };
  const middle = { atStart: false, atEnd: false };
  const end = { atStart: false, atEnd: true };

  test('the content scrolls back to its start before the sheet follows', () => {
    const scrolling = run(full, [down(200), move(220, middle), move(260, middle)]);
    expect(scrolling.state.phase).toBe('scrolling');
    expect(scrolling.effects).toEqual([]);
    const dragged = run(scrolling.state, [move(300, start), move(340, start)]);
    // The finger is at 300 when the content reaches its start. The sheet follows from there, so
    // 340 closes it by 40 px.
    expect(dragged.effects).toEqual([{ type: 'move', extent: 560 }]);
  });

  test('a gesture that opens the sheet goes on in the content', () => {
    const pinned = run(half, [down(500), move(400, start), move(150, start), move(140, middle)]);
    // The finger at 150 asks for 642 px. The sheet takes 600 and the content the other 42, and
    // from then on the content gets the finger's steps.
    expect(pinned.effects).toEqual([
      { type: 'move', extent: 392 },
      { type: 'move', extent: 600 },
      { type: 'scroll', delta: 42 },
      { type: 'scroll', delta: 10 },
    ]);
    const released = run(pinned.state, [up(-2)]);
    // The speed goes to the content, so the sheet rests at its largest point at once, with no
    // spring.
    expect(released.state).toEqual(full);
    expect(released.effects).toEqual([
      { type: 'fling-scroll', velocity: 2 },
      { type: 'snap', id: 'full', reason: 'swipe' },
    ]);
    // With the content at its end too, the pull goes back to the sheet and stretches it.
    const stretched = run(pinned.state, [move(130, end)]);
    expect(stretched.state.extent).toBeGreaterThan(600);
  });

  test('an open sheet, or one that must not grow, leaves the gesture to the content', () => {
    expect(run(full, [down(500), move(400, start)]).state.phase).toBe('scrolling');
    const still = { ...config, expandOnScroll: false };
    expect(run(half, [down(500), move(400, start)], still).state.phase).toBe('scrolling');
  });
});
