/*
 * Checks the numeric parts under the sheet's motion: springs, the rubber band, pointer velocity
 * and the choice of a snap point. Most constants come from the ios physics. Springs and bands are
 * compared with difference quotients of their own curves, so a formula for speed can't drift from
 * the one for position.
 */
import { describe, expect, test } from 'vitest';
import { sheetPhysics } from './physics';
import { chooseSnapTarget, firstBeyond } from './projection';
import { rubberBand, rubberBandInverse, rubberBandSlope } from './rubber-band';
import { settleTime, solveSpring, springLinearEasing } from './spring';
import { createVelocityTracker, leastSquaresVelocity } from './velocity';

const { response, rubberBand: stiffness, rubberBandDimension } = sheetPhysics.ios;

describe('a spring', () => {
  // The ratios cover springs that swing, one just short of critical, the critical one and one that
  // creeps. The third would show rounding trouble near 1.
  test.each([0.6, 0.88, 0.9999995, 1, 1.2])('damped by %s moves as fast as it says', (ratio) => {
    const spring = solveSpring(response, ratio, 300, -1.5);
    expect(spring.position(0)).toBeCloseTo(300, 9);
    expect(spring.velocity(0)).toBeCloseTo(-1.5, 9);
    for (const time of [1, 40, 150, 400]) {
      const slope = (spring.position(time + 0.01) - spring.position(time - 0.01)) / 0.02;
      expect(spring.velocity(time)).toBeCloseTo(slope, 5);
    }
    expect(spring.position(5000)).toBeCloseTo(0, 6);
  });

  // A spring that starts on its target with speed still needs time, while one that is half a px
  // away and still rests at once.
  test.each([
    [300, 0, 1, 469],
    [420, 0, 1, 490],
    [0, 1, 0.88, 295],
    [0.5, 0, 1, 0],
  ])('from %s px at %s px/ms, damped by %s, rests after %s ms', (from, speed, ratio, duration) => {
    expect(settleTime(solveSpring(response, ratio, from, speed))).toBe(duration);
  });

  test('that never rests is given up', () => {
    // Without damping it swings on forever, so the search ends at 10 seconds.
    expect(settleTime(solveSpring(response, 0, 300, 0))).toBe(10_000);
  });

  test('can be played as an easing', () => {
    const spring = solveSpring(response, 0.6, -300, 0);
    const easing = springLinearEasing(spring, 0, 300, settleTime(spring));
    const stops = easing.slice('linear('.length, -1).split(', ').map(Number);
    expect([stops[0], stops.at(-1)]).toEqual([0, 1]);
    // The stops are shares of the way from 0 to 300, and one above 1 is the overshoot. With equal
    // ends there is no way to divide by, hence plain linear.
    expect(Math.max(...stops)).toBeGreaterThan(1.05);
    expect(springLinearEasing(spring, 300, 300, 500)).toBe('linear');
  });
});

test('a rubber band shows ever less of a pull, and can be told back', () => {
  const shown = (pull: number) => rubberBand(pull, rubberBandDimension, stiffness);
  expect(shown(24)).toBeCloseTo(15.72, 2);
  expect(shown(1e9)).toBeLessThanOrEqual(24);
  expect([shown(0), shown(-5)]).toEqual([0, 0]);
  for (const pull of [1, 24, 300]) {
    expect(rubberBandInverse(shown(pull), 24, stiffness)).toBeCloseTo(pull, 6);
    const slope = (shown(pull + 0.001) - shown(pull - 0.001)) / 0.002;
    expect(rubberBandSlope(pull, 24, stiffness)).toBeCloseTo(slope, 5);
  }
  expect(rubberBandSlope(0, 24, stiffness)).toBe(1);
  // No finite pull shows the full 24 px, so the inverse stops just short of it and answers about
  // 12.6 million px instead of infinity.
  expect(rubberBandInverse(24, 24, stiffness)).toBeCloseTo((999_999 * 24) / stiffness, 0);
});

describe('the velocity of a pointer', () => {
  test('is that of its newest sample, also while it speeds up', () => {
    const times = [0, 8, 17, 25, 33];
    const positions = times.map((time) => 3 + 0.2 * time + 0.01 * time ** 2);
    expect(leastSquaresVelocity(times, positions)).toBeCloseTo(0.2 + 0.02 * 33, 6);
    // The first three samples yield 0.37, the slope of a straight line through them; the curve
    // itself has 0.54 at 17 ms.
    expect(leastSquaresVelocity(times, positions, 0, 3)).toBeCloseTo(0.37, 1);
    expect(leastSquaresVelocity([0], [3])).toBe(0);
  });

  test('forgets what is long past, and what came out of order', () => {
    const tracker = createVelocityTracker();
    // Until 200 ms the pointer runs the other way at 5 px per ms. The answer of 1 shows that those
    // samples no longer count.
    for (let time = 0; time <= 300; time += 10) tracker.add(time, time < 200 ? -time * 5 : time);
    tracker.add(300, 9999);
    tracker.add(250, 9999);
    expect(tracker.velocity(300)).toBeCloseTo(1, 6);
    expect(tracker.velocity(340)).toBeCloseTo(1, 6);
    // A finger that hasn't moved for more than 40 ms has stopped.
    expect(tracker.velocity(341)).toBe(0);
    tracker.reset();
    tracker.add(400, 0);
    expect(tracker.velocity(400)).toBe(0);
    tracker.add(401, 500);
    // 500 px in 1 ms is cut to 8 px per ms.
    expect(tracker.velocity(401)).toBe(8);
  });
});

test.each([
  [320, 1.5, true, 600],
  [320, 0.6, true, 600],
  [320, 0.49, true, 300],
  [320, -0.6, true, 300],
  [320, 0.3, true, 300],
  [320, 4, true, 800],
  [320, 4, false, 600],
  [320, -3.5, true, 0],
  [320, -3.5, false, 300],
  [800, 2, true, 800],
])('released at %s px with %s px/ms (skipping: %s) a sheet goes to %s px', (...release) => {
  const [extent, velocity, skipSnapPoints, target] = release;
  const candidates = [0, 300, 600, 800];
  const { projectionRate: rate, minFlingVelocity } = sheetPhysics.ios;
  const options = { extent, velocity, candidates, rate, minFlingVelocity, skipSnapPoints };
  expect(candidates[chooseSnapTarget(options)]).toBe(target);
});

test('a point within half a px is where the sheet is already', () => {
  // 300 is 0.4 px away and counts as reached, so the next point up is 600, at index 2. An answer
  // of -1 means that none is left.
  expect(firstBeyond([0, 300, 600], 299.6, 1)).toBe(2);
  expect(firstBeyond([0, 300, 600], 300.4, -1)).toBe(0);
  expect(firstBeyond([0, 300, 600], 600, 1)).toBe(-1);
});
