import { list, made, only, or, type Reader } from '../readers';

const table = only((value): value is object => typeof value === 'object' && value !== null);

/** The entries of a list that the game saved. One with gaps is a record, or has the word "nil" in them. */
export const savedList: Reader<unknown[]> = or(
  made(table, (entries) => Object.values(entries).filter((entry) => entry !== 'nil')),
  [],
);

/** The well-formed ones among the first `most`; among the last ones when that is negative. */
export function savedEntries<Entry>(read: Reader<Entry>, most = Number.MAX_SAFE_INTEGER) {
  const [from, to] = most < 0 ? [most] : [0, most];
  return made(
    made(savedList, (entries) => entries.slice(from, to)),
    list(read),
  );
}
