/** Share of its velocity that coasting content keeps per ms. */
const KEPT = 0.998;

/** In px per ms. */
const SLOWEST = 0.01;

/**
 * Lets content scroll on after it was let go. Each step takes the time and answers whether there
 * is another one.
 */
export function createCoast(velocity: number, start: number, scroll: (delta: number) => void) {
  let scrolled = 0;
  return (now: number) => {
    const kept = KEPT ** Math.max(0, now - start);
    const distance = (velocity * (kept - 1)) / Math.log(KEPT);
    // Browsers round scroll positions: less than a px would be lost.
    const delta = Math.trunc(distance - scrolled);
    if (delta) scroll(delta);
    scrolled += delta;
    return Math.abs(velocity * kept) >= SLOWEST;
  };
}
