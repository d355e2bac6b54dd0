/*
 * Pins down how recognized text becomes results: which lines form an entry, where its clock is cut
 * out, and which local times name a single moment. The feed tests lay lines out at known heights,
 * so that order and crops can be worked out by hand. Some date tests change the time zone, which
 * belongs to the whole process and is therefore put back after each test.
 */
import { afterEach, describe, expect, test } from 'vitest';
import {
  deviceDate,
  gameDate,
  propertyName,
  type RecognizedLine,
  resultKind,
  robRunClock,
  robRunFeedEntries,
  robRunOccurrence,
  screenshotEntryDate,
} from './rob-run-feed';

const zone = process.env.TZ;
afterEach(() => {
  // Node stores an assigned undefined as the text "undefined", so a zone that was not set has to
  // be deleted.
  if (zone === undefined) delete process.env.TZ;
  else process.env.TZ = zone;
});

/** Lines of text below each other, each 20 pixels high. */
function lines(...texts: string[]): RecognizedLine[] {
  return texts.map((text, at) => ({
    text: `${text}\n`,
    bbox: { x0: 100, y0: at * 40, x1: 600, y1: at * 40 + 20 },
  }));
}

const WON = 'The conflict for property Old Tannery ended in victory.';

describe('the feed', () => {
  test('makes an entry of a header and its sentence, in the order of the picture', () => {
    const feed = lines(
      'CLAIM LOST',
      'Your claim for property Candle Row 4 lost to rivals',
      'Today',
      'x Conflict  won',
      'Something else',
      WON,
      WON,
      'YESTERDAY',
      'Property Claim',
      'Your clan claims property Mill, by the bridge ',
    );
    // Handed over upside down, so that only sorting by height can restore the order.
    const { entries, hasOverflow } = robRunFeedEntries(feed.toReversed());
    expect(hasOverflow).toBe(false);
    // The unrelated line doesn't part a header from its sentence. The repeated sentence adds
    // nothing, because the first one used up the header.
    expect(entries.map(({ clockCrop, ...entry }) => entry)).toEqual([
      { kind: 'claim_lost', property: 'Candle Row 4', screenshotDay: null },
      { kind: 'conflict_won', property: 'Old Tannery', screenshotDay: 'today' },
      { kind: 'property_claim', property: 'Mill, by the bridge', screenshotDay: 'yesterday' },
    ]);
    // The text is 20 high and starts at x 100, so left is 100 - 44 = 56, width is 100 - 16 - 56 =
    // 28 and height is 52. The second header lies at y 120, which puts its top at 120 - 18 = 102;
    // the first would start at -18 and is held at 0.
    expect(entries.map(({ clockCrop }) => clockCrop)).toEqual([
      { left: 56, top: 0, width: 28, height: 52 },
      { left: 56, top: 102, width: 28, height: 52 },
      { left: 56, top: 302, width: 28, height: 52 },
    ]);
  });

  test('a day between a header and its sentence parts them', () => {
    expect(robRunFeedEntries(lines('CONFLICT WON', 'TODAY', WON)).entries).toEqual([]);
  });

  test('tells of an eleventh result', () => {
    const ten = Array.from({ length: 10 }, () => ['CONFLICT WON', WON]).flat();
    // A header alone is no result yet; only the eleventh sentence makes the overflow.
    expect(robRunFeedEntries(lines(...ten, 'CONFLICT WON'))).toMatchObject({ hasOverflow: false });
    const eleven = robRunFeedEntries(lines(...ten, 'CONFLICT WON', WON));
    expect(eleven.hasOverflow).toBe(true);
    expect(eleven.entries).toHaveLength(10);
  });

  test.each([
    ['CONFLICT WONDERS', undefined],
    ['Our clan claims property PROPERTY CLAIM', 'property_claim'],
  ])('the header of "%s" is %s', (text, kind) => expect(resultKind(text)).toBe(kind));

  // A conflict's name runs on to the "ended in" that victory or defeat follows, so it may contain
  // those words itself. "reclaim" fails on the word boundary.
  test.each([
    ['conflict_lost', 'The conflict for property A ended in B ended in victory', 'A ended in B'],
    ['claim_lost', 'claim for property Lost Mill lost', 'Lost Mill'],
    ['claim_lost', 'reclaim for property Mill lost', undefined],
    ['property_claim', 'claims property', undefined],
  ] as const)('a sentence of %s: "%s"', (kind, text, name) =>
    expect(propertyName(kind, text)).toBe(name),
  );
});

test.each([
  [' 07:05 ', '07:05'],
  ['23:59', '23:59'],
  ['7:05', null],
  ['24:00', null],
  ['12:60', null],
])('the clock "%s"', (text, clock) => expect(robRunClock(text)).toBe(clock));

test('dates exist, and follow the heading that the entry stood under', () => {
  expect(gameDate('2024-02-30')).toBeNull();
  expect(gameDate('2024-13-01')).toBeNull();
  expect(gameDate('2024-02-29')).toBe(Date.UTC(2024, 1, 29));
  expect(screenshotEntryDate('2025-03-01', 'yesterday')).toBe('2025-02-28');
  expect(screenshotEntryDate('2025-03-01', 'today')).toBe('2025-03-01');
  expect(screenshotEntryDate('2025-03-01', null)).toBe('');
  expect(screenshotEntryDate('', 'today')).toBe('');
  // Auckland is 13 hours ahead in January, so noon in UTC is already 01:00 of the next day there.
  process.env.TZ = 'Pacific/Auckland';
  expect(deviceDate(Date.UTC(2025, 0, 5, 12))).toBe('2025-01-06');
});

// Berlin skips 02:00 to 02:59 on 30 March 2025 and repeats that hour on 26 October, so times
// within it give null while those on either side hold. Noon on 29 March checks that a change of
// offset within the next day isn't mistaken for a repeated time. The last two rows fail on the
// date and on the form of the clock.
test.each([
  ['Europe/Berlin', '2025-01-05', '14:30', Date.UTC(2025, 0, 5, 13, 30)],
  ['Europe/Berlin', '2025-03-29', '12:00', Date.UTC(2025, 2, 29, 11)],
  ['Europe/Berlin', '2025-03-30', '02:30', null],
  ['Europe/Berlin', '2025-03-30', '03:00', Date.UTC(2025, 2, 30, 1)],
  ['Europe/Berlin', '2025-10-26', '01:59', Date.UTC(2025, 9, 25, 23, 59)],
  ['Europe/Berlin', '2025-10-26', '02:00', null],
  ['Europe/Berlin', '2025-10-26', '03:00', Date.UTC(2025, 9, 26, 2)],
  ['America/New_York', '2025-11-02', '01:30', null],
  ['America/New_York', '2025-11-02', '02:00', Date.UTC(2025, 10, 2, 7)],
  ['UTC', '2025-02-30', '02:00', null],
  ['UTC', '2025-02-20', '2:00', null],
])('in %s, %s %s happened once or not at all', (timeZone, date, clock, at) => {
  process.env.TZ = timeZone;
  expect(robRunOccurrence(date, clock)).toBe(at);
});
