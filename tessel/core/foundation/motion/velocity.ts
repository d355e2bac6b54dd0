type Samples = ArrayLike<number>;

interface VelocityOptions {
  /** How much older than the newest sample the others may be, in ms. */
  horizon?: number;
  /** After how many ms without a sample the pointer counts as standing still. */
  staleAfter?: number;
  /** In px per ms. */
  maxSpeed?: number;
  capacity?: number;
}

/** The slope of the straight line that fits the samples best. */
export function linearSlope(
  times: Samples,
  positions: Samples,
  start = 0,
  end = times.length,
): number {
  let meanTime = 0;
  let meanPosition = 0;
  for (let at = start; at < end; at++) {
    meanTime += times[at]! / (end - start);
    meanPosition += positions[at]! / (end - start);
  }
  let products = 0;
  let squares = 0;
  for (let at = start; at < end; at++) {
    const time = times[at]! - meanTime;
    products += time * (positions[at]! - meanPosition);
    squares += time * time;
  }
  return squares === 0 ? 0 : products / squares;
}

/** The slope at the newest sample, of the parabola that fits the samples best. */
export function leastSquaresVelocity(
  times: Samples,
  positions: Samples,
  start = 0,
  end = times.length,
): number {
  const count = end - start;
  if (count < 2) return 0;
  if (count < 4) return linearSlope(times, positions, start, end);
  const newest = times[end - 1]!;
  let t1 = 0;
  let t2 = 0;
  let t3 = 0;
  let t4 = 0;
  let x0 = 0;
  let x1 = 0;
  let x2 = 0;
  for (let at = start; at < end; at++) {
    const time = times[at]! - newest;
    const square = time * time;
    const position = positions[at]!;
    t1 += time;
    t2 += square;
    t3 += square * time;
    t4 += square * square;
    x0 += position;
    x1 += position * time;
    x2 += position * square;
  }
  const determinant =
    count * (t2 * t4 - t3 * t3) - t1 * (t1 * t4 - t3 * t2) + t2 * (t1 * t3 - t2 * t2);
  if (Math.abs(determinant) < 1e-9) return linearSlope(times, positions, start, end);
  const slope = count * (x1 * t4 - t3 * x2) - x0 * (t1 * t4 - t3 * t2) + t2 * (t1 * x2 - x1 * t2);
  return slope / determinant;
}

/** Tells how fast a pointer moves. Samples come for every move, so nothing is allocated for them. */
export function createVelocityTracker({
  horizon = 70,
  staleAfter = 40,
  maxSpeed = 8,
  capacity = 20,
}: VelocityOptions = {}) {
  const times = new Float64Array(capacity);
  const positions = new Float64Array(capacity);
  const recentTimes = new Float64Array(capacity);
  const recentPositions = new Float64Array(capacity);
  let count = 0;
  let newest = -1;

  return {
    add(time: number, position: number) {
      if (count && time <= times[newest]!) return;
      newest = (newest + 1) % capacity;
      times[newest] = time;
      positions[newest] = position;
      count = Math.min(count + 1, capacity);
    },
    velocity(now: number) {
      if (count < 2 || now - times[newest]! > staleAfter) return 0;
      let recent = 0;
      for (let age = count - 1; age >= 0; age--) {
        const at = (newest - age + capacity) % capacity;
        if (times[newest]! - times[at]! > horizon) continue;
        recentTimes[recent] = times[at]!;
        recentPositions[recent] = positions[at]!;
        recent += 1;
      }
      const velocity = leastSquaresVelocity(recentTimes, recentPositions, 0, recent);
      return Math.min(maxSpeed, Math.max(-maxSpeed, velocity));
    },
    reset() {
      count = 0;
      newest = -1;
    },
  };
}
