/** A candidate this close to where the sheet is doesn't lie beyond it. */
const HERE = 0.5;

export interface Release {
  extent: number;
  /** In px per ms, positive towards a larger extent. */
  velocity: number;
  /** Ascending extents. */
  candidates: readonly number[];
  rate: number;
  minFlingVelocity: number;
  skipSnapPoints: boolean;
}

/** How far something goes on that keeps this share of its velocity per ms. */
export function projectDistance(velocity: number, rate: number) {
  return (velocity * rate) / (1 - rate);
}

/** The next candidate in a direction, or -1. */
export function firstBeyond(candidates: readonly number[], extent: number, direction: number) {
  if (direction > 0) return candidates.findIndex((candidate) => candidate > extent + HERE);
  return candidates.findLastIndex((candidate) => candidate < extent - HERE);
}

export function nearestIndex(candidates: readonly number[], value: number) {
  let nearest = 0;
  for (const [at, candidate] of candidates.entries()) {
    if (Math.abs(candidate - value) < Math.abs(candidates[nearest]! - value)) nearest = at;
  }
  return nearest;
}

/** Where a released sheet comes to rest: a flick always moves it on, anything else to the nearest. */
export function chooseSnapTarget(release: Release) {
  const { extent, velocity, candidates, rate, minFlingVelocity, skipSnapPoints } = release;
  if (Math.abs(velocity) < minFlingVelocity) return nearestIndex(candidates, extent);
  const next = firstBeyond(candidates, extent, Math.sign(velocity));
  const target = nearestIndex(candidates, extent + projectDistance(velocity, rate));
  if (next < 0) return target;
  const grows = velocity > 0;
  const reached = candidates[target]!;
  const isBeyond = grows ? reached > extent + HERE : reached < extent - HERE;
  if (!isBeyond) return next;
  if (skipSnapPoints) return target;
  return grows ? Math.min(target, next) : Math.max(target, next);
}
