export const MINUTE_MS = 60_000;
export const HOUR_MS = 3_600_000;
export const DAY_MS = 86_400_000;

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

/** What was last told of the computer's clock, and by how much it was set since. */
let told = { ahead: 0, moved: () => 0 };

/** Takes in by how much the computer's clock is ahead of the backend's. */
export function tellClockAhead(ahead: number): void {
  const at = Date.now();
  const running = stopwatch();
  told = { ahead, moved: () => Date.now() - at - running() };
}

/**
 * By how much the computer's clock is ahead of the backend's, as far as this process knows. A clock
 * that was moved by about as much since has been put right.
 */
export function clockAhead(): number {
  const { ahead, moved } = told;
  return Math.abs(ahead + moved()) < Math.abs(ahead) / 2 ? 0 : ahead;
}

/**
 * The time by the backend's clock, for all that is compared with moments which don't come from this
 * computer. Until an account has signed in, it is the computer's.
 */
export function backendNow(): number {
  return Date.now() - clockAhead();
}
