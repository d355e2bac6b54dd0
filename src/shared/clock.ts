/** Measures how long something takes. Setting the system's clock doesn't change what it says. */
export function stopwatch() {
  const began = performance.now();
  return () => performance.now() - began;
}

/**
 * Tells how long ago it was called, for what must not pass for fresh. A stopwatch stands still on
 * some systems while the computer sleeps; the clock knows of these hours.
 */
export function aging() {
  const called = Date.now();
  const running = stopwatch();
  return () => Math.max(running(), Date.now() - called);
}

/**
 * How long ago a moment was that the system's clock gave. The clock may have been set back since:
 * what lies in the future then counts as long past, or it would seem recent for hours.
 */
export function elapsed(since: number, now = Date.now()) {
  return since > now ? Number.POSITIVE_INFINITY : now - since;
}

/** No two clocks agree to the millisecond. */
const SLACK_MS = 1000;

/**
 * Tells by how much the system's clock was set back since the last time it was asked. Moments that
 * are still compared with new ones are to go back by as much.
 */
export function clockSetBack(now = Date.now) {
  let at = now();
  let age = stopwatch();
  return () => {
    const behind = Math.round(at + age() - now());
    at = now();
    age = stopwatch();
    return behind > SLACK_MS ? behind : 0;
  };
}
