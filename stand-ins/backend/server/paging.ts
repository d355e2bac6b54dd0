import { ConvexError } from 'convex/values';
import type { Page, PageArgs } from '../define';
import type { Entry } from '../world/store';

const END = 'end';
/** A place in a list is remembered by its last few rows, so that it survives the loss of some. */
const MARKS = 4;

function placeAfter(rows: Entry[], cursor: string) {
  if (cursor === END) return rows.length;
  const places = new Map(rows.map((row, index) => [row.id, index + 1]));
  for (const mark of cursor.split('.').reverse()) {
    const place = places.get(mark);
    if (place) return place;
  }
  return null;
}

/**
 * Cuts a page out of the rows. `fixedEnd` is where the page ended when it was first read: a live
 * page keeps its end, so that rows added later neither repeat nor go missing on the next page.
 */
export function cutPage<Row extends Entry>(
  rows: Row[],
  { cursor, numItems }: PageArgs,
  fixedEnd: string | null,
): Page<Row> {
  const start = cursor === null ? 0 : placeAfter(rows, cursor);
  if (start === null) {
    const error = new ConvexError({ isConvexSystemError: true, paginationError: 'InvalidCursor' });
    error.message = 'InvalidCursor: the place in the list is gone. Start from the first page.';
    throw error;
  }
  const end = (fixedEnd && placeAfter(rows, fixedEnd)) || start + numItems;
  const page = rows.slice(start, end);
  const isDone = end >= rows.length;
  const marks = rows.slice(Math.max(0, end - MARKS), end).map((row) => row.id);
  return { page, isDone, continueCursor: isDone ? END : marks.join('.') };
}
