/** What a table has for a word from outside; "constructor" is no word of its own. */
export function ownEntry<Value>(
  table: Readonly<Record<string, Value>> | undefined,
  word: string | number,
): Value | undefined {
  return table && Object.hasOwn(table, word) ? table[word] : undefined;
}
