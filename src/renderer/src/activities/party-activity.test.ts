import { expect, test } from 'vitest';
import type { DashboardActivity } from '../player/dashboard-utils';
import { partyActivity, partyOnScreenNow } from './party-activity';

const MINUTE = 60_000;
const NOW = Date.UTC(2027, 2, 1, 20);

/** An hour long, with a party. */
const starting = (minutes: number, fields: Partial<DashboardActivity> = {}) =>
  ({
    id: String(minutes),
    scheduledAt: NOW + minutes * MINUTE,
    durationMinutes: 60,
    status: 'scheduled',
    partyNames: ['Party 1'],
    ...fields,
  }) as DashboardActivity;

test.each([
  ['one that runs before the next', [starting(20), starting(-30), starting(5)], '-30'],
  ['none that is just over', [starting(-60), starting(20)], '20'],
  ['none that was cancelled', [starting(-5, { status: 'cancelled' }), starting(20)], '20'],
  ['none without a party', [starting(-5, { partyNames: [] })], undefined],
])('of the activities, %s', (_, activities, id) => {
  expect(partyActivity(activities, NOW)?.id).toBe(id);
});

test('a party stands on the screen from a quarter of an hour before its activity', () => {
  expect([16, 15, -30].map((minutes) => partyOnScreenNow(starting(minutes), NOW))).toEqual([
    false,
    true,
    true,
  ]);
});
