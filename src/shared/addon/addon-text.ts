/** Cuts a text to a number of UTF-16 units, and leaves no half of a character behind. */
export function cutText(text: string, limit: number): string {
  return text.length > limit ? text.slice(0, limit).replace(/[\ud800-\udbff]$/, '') : text;
}

/** A text with something in it, trimmed and cut to its limit. */
export function boundedText(value: unknown, limit = 120): string | null {
  if (typeof value !== 'string') return null;
  return cutText(value.trim(), limit) || null;
}
