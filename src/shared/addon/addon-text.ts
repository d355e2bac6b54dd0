import { made, maybe, text } from '../readers';

/** Cuts a text to a number of UTF-16 units, and leaves no half of a character behind. */
export function cutText(text: string, limit: number): string {
  return text.length > limit ? text.slice(0, limit).replace(/[\ud800-\udbff]$/, '') : text;
}

/** Trimmed and cut to its limit; null when nothing is left, which is nothing wrong. */
export const boundedText = (limit = 120) =>
  maybe(made(text, (given) => cutText(given.trim(), limit) || null));
