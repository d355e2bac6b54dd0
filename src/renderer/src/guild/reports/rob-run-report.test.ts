import { expect, test } from 'vitest';
import { publishedMessage, type RobRunResult, reviewedRows } from './rob-run-report';
import { scopeLabel } from './rob-run-scope';

const result: RobRunResult = {
  id: 'one',
  kind: 'conflict_won',
  property: '  Old Tannery ',
  date: null,
  clock: '14:30',
  clockSource: null,
  screenshotDay: 'yesterday',
};

test('results are published with the day they stood under, or the one they were given', () => {
  process.env.TZ = 'America/New_York';
  const own = { ...result, date: '2025-07-01', clock: ' 09:00' };
  expect(reviewedRows([result, own], '2025-01-06')).toEqual({
    rows: [
      {
        kind: 'conflict_won',
        property: 'Old Tannery',
        occurredAt: Date.UTC(2025, 0, 5, 19, 30),
        gameUtcOffsetMinutes: -300,
      },
      {
        kind: 'conflict_won',
        property: 'Old Tannery',
        occurredAt: Date.UTC(2025, 6, 1, 13),
        gameUtcOffsetMinutes: -240,
      },
    ],
  });
});

test.each([
  [{ property: '  ' }, 'Check the property, date and 24-hour time on result 2.'],
  [{ screenshotDay: null }, 'Check the property, date and 24-hour time on result 2.'],
  [{ clock: '9:00' }, 'Check the property, date and 24-hour time on result 2.'],
  [
    { date: '2025-03-09', clock: '02:30' },
    'Clocks skip or repeat the time on result 2. Check its time.',
  ],
])('a result with %o is not published', (change, problem) => {
  process.env.TZ = 'America/New_York';
  expect(reviewedRows([result, { ...result, ...change }], '2025-01-06')).toEqual({ problem });
});

test.each([
  [
    { published: 3, duplicates: 1, queued: true },
    '3 results saved. 1 already recorded. Discord recap queued.',
  ],
  [{ published: 1, duplicates: 0, queued: false }, '1 result saved. No Discord recap queued.'],
  [
    { published: 0, duplicates: 2, queued: false, recapId: null },
    '0 results saved. 2 already recorded.',
  ],
  [
    { published: 1, duplicates: 0, queued: false, recapId: 'r' },
    '1 result saved. Check Discord recap delivery for its status.',
  ],
])('%o is told', (answer, message) =>
  expect(publishedMessage({ recapId: null, ...answer })).toBe(message),
);

test.each([
  [{ region: 'eu', state: null, wipe: '2025-01-05' }, 'Europe · Wipe started Jan 5, 2025'],
  [{ region: null, state: 'Saltmarsh', wipe: 'soon' }, 'Saltmarsh · Wipe started soon'],
  [{ region: null, state: null, wipe: null }, ''],
] as const)('%o is named', (scope, label) => expect(scopeLabel(scope)).toBe(label));
