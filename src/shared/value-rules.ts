/**
 * The tests that the game's validators have in common. They run on every value of every message of
 * a live fight, so each is one cheap expression. What makes up a fight is taken apart by hand for the
 * same reason: the common readers would take at least three times as long.
 */

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** A whole number that a double holds exactly, not below 0. */
export function isCount(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && Number.isSafeInteger(value);
}

export function isCountOrNull(value: unknown): value is number | null {
  return value === null || isCount(value);
}

export function isWholeBetween(value: unknown, least: number, most: number): value is number {
  return (
    typeof value === 'number' && value >= least && value <= most && Number.isSafeInteger(value)
  );
}

export function isFiniteNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}

/** Epoch milliseconds or a span of them; unlike a count it may carry a fraction. */
export function isTime(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value <= Number.MAX_SAFE_INTEGER;
}

/** The last moment that a `Date` can hold. */
const LAST_MOMENT = 8_640_000_000_000_000;

/** Whole epoch milliseconds that a `Date` can show. */
export function isMoment(value: unknown): value is number {
  return isWholeBetween(value, 0, LAST_MOMENT);
}

export function isFiniteFromZero(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value < Number.POSITIVE_INFINITY;
}

const CONTROL = /[\u0000-\u001f\u007f]/;

/** A text that may stand in a list or a log as it is: no character of it breaks or steers the line. */
export function isOneLine(text: string) {
  return !CONTROL.test(text);
}

/** How many bytes the game has for a character's name, which is never more characters. */
export const NAME_MAX = 71;
const utf8 = new TextEncoder();

/** A character's name as the game sends it: something to read, in at most 71 bytes of UTF-8. */
export function isCharacterName(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value.length <= NAME_MAX &&
    value.trim() !== '' &&
    isOneLine(value) &&
    utf8.encode(value).length <= NAME_MAX
  );
}

const LONE_SURROGATE = /\p{Surrogate}/u;

export function isWellFormed(text: string) {
  return !LONE_SURROGATE.test(text);
}

export function distinct(values: readonly unknown[]) {
  return new Set(values).size === values.length;
}
