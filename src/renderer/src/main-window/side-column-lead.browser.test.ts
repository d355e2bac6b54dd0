import { expect, test } from 'vitest';
import { HOUR_MS } from '@/shared/clock';
import type { DashboardActivity } from '../player/dashboard-utils';
import type { EventTimerChip } from '../timers/event-timer-chip';
import { leadOf, nextActivity, soonestEvent } from './side-column-lead';

const NOW = Date.UTC(2026, 5, 3, 12);
const MINUTE_MS = 60_000;

function activity(name: string, startsIn: number | null): DashboardActivity {
  return {
    id: name,
    name,
    scheduledAt: startsIn === null ? 0 : NOW + startsIn,
    durationMinutes: 120,
  } as DashboardActivity;
}

const chip = (event: EventTimerChip['event'], state: EventTimerChip['state'], clock = '') =>
  ({ event, state, clock }) as EventTimerChip;

test.each<[string | null, DashboardActivity[]]>([
  ['soon', [activity('live', -HOUR_MS), activity('soon', 30 * MINUTE_MS)]],
  ['live', [activity('live', -HOUR_MS), activity('later', 2 * HOUR_MS)]],
  ['first', [activity('second', 9 * HOUR_MS), activity('first', 5 * HOUR_MS)]],
  [null, [activity('undated', null), activity('over', -3 * HOUR_MS)]],
  [null, [{ ...activity('cancelled', 5 * HOUR_MS), status: 'cancelled' }]],
])('the next activity is %s', (name, activities) => {
  expect(nextActivity(activities, NOW)?.name ?? null).toBe(name);
});

test.each<[string | undefined, EventTimerChip[]]>([
  ['spacetime-rift', [chip('shugo-festival', 'soon'), chip('spacetime-rift', 'opened')]],
  ['watcher-kaira', [chip('shugo-festival', 'upcoming'), chip('watcher-kaira', 'soon')]],
  ['shugo-festival', [chip('shugo-festival', 'upcoming'), chip('spacetime-rift', 'upcoming')]],
  [undefined, []],
])('the event that leads is %s', (event, chips) => {
  expect(soonestEvent(chips)?.event).toBe(event);
});

test.each([
  ['Next activity', 'Raid', '30 min', 30 * MINUTE_MS],
  ['Happening now', 'Raid', 'Live', -MINUTE_MS],
  ['Happening now', 'Spacetime Rift', 'opened 2m ago', 24 * HOUR_MS],
])('%s: %s, %s', (eyebrow, title, when, startsIn) => {
  const lead = leadOf({
    activity: activity('Raid', startsIn),
    event: chip('spacetime-rift', 'opened', 'opened 2m ago'),
    region: 'eu',
    now: NOW,
    onOpenActivity() {},
  });
  expect(lead).toMatchObject({ eyebrow, title, when });
});
