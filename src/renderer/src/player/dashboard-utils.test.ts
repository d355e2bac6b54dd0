import { expect, test, vi } from 'vitest';
import { activityResponseClosure } from '@/lib/activity-response-window';
import { dayGroup, groupByDay, passesFilter } from '../activities/activity-groups';
import { dashboard } from '../backend/functions/dashboard';
import {
  activityDayAndTime,
  type DashboardActivity,
  featuredActivity,
  formatCountdown,
  isLiveActivity,
  mapDashboardActivity,
  needsResponse,
  startsWithinHour,
  statusLabel,
  statusTone,
  usableImageUrl,
} from './dashboard-utils';

vi.hoisted(() => {
  process.env.TZ = 'Europe/Berlin';
});

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const NOW = new Date('2026-05-12T18:00').getTime();

function activity(fields: Partial<DashboardActivity> = {}): DashboardActivity {
  const answer = { id: 'forge', name: 'Forge', durationMinutes: 60, status: 'scheduled' };
  return {
    ...mapDashboardActivity(dashboard.activities.read([answer])[0]!),
    allowedResponseTypes: ['signed_up', 'declined'],
    scheduledAt: NOW + 2 * HOUR,
    ...fields,
  };
}

test('what the backend leaves out has a value on the pages', () => {
  const { scheduledAt: _, allowedResponseTypes: __, ...rest } = activity();
  expect(rest).toEqual({
    id: 'forge',
    name: 'Forge',
    durationMinutes: 60,
    myStatus: null,
    currentParticipants: 0,
    maxParticipants: null,
    description: null,
    status: 'scheduled',
    responseDeadline: null,
    iconUrl: null,
    typeName: null,
    partyNames: [],
  });
});

test.each([
  ['  https://cdn.example/a b.png ', 'https://cdn.example/a b.png'],
  ['http://cdn.example/icon', 'http://cdn.example/icon'],
  ['   ', null],
  ['/icon.png', null],
  ['data:image/png;base64,AA', null],
  ['file:///icon.png', null],
  [null, null],
])('a picture loads from the web only: %j', (given, usable) => {
  expect(usableImageUrl(given)).toBe(usable);
});

test.each([
  ['cancelled before anything else', { status: 'cancelled', responseDeadline: NOW }, 'cancelled'],
  ['at its deadline', { responseDeadline: NOW }, 'deadline_passed'],
  ['at its start, before its deadline', { scheduledAt: NOW, responseDeadline: NOW + 1 }, 'started'],
  ['without a start', { scheduledAt: 0 }, 'started'],
  ['before both', { responseDeadline: NOW + 1 }, null],
] as const)('an activity closes its answers: %s', (_, fields, closure) => {
  expect(activityResponseClosure(activity(fields), NOW)).toBe(closure);
});

test.each<[Partial<DashboardActivity>, boolean]>([
  [{}, true],
  [{ myStatus: 'cancelled' }, true],
  [{ myStatus: 'tentative' }, false],
  [{ allowedResponseTypes: [] }, false],
  [{ scheduledAt: NOW }, false],
])('an answer to %j is owed: %s', (fields, owed) => {
  expect(needsResponse(activity(fields), NOW)).toBe(owed);
});

test('an activity is soon, then live, then over', () => {
  const states = [-HOUR - 1, -HOUR, -1, 0, HOUR - 1, HOUR].map((passed) => {
    const { scheduledAt } = activity();
    const now = scheduledAt + passed;
    return [startsWithinHour(activity(), now), isLiveActivity(activity(), now)];
  });
  expect(states).toEqual([
    [false, false],
    [true, false],
    [true, false],
    [false, true],
    [false, true],
    [false, false],
  ]);
  expect(isLiveActivity(activity({ scheduledAt: NOW, durationMinutes: 0 }), NOW)).toBe(false);
  const cancelled = activity({ status: 'cancelled' });
  expect(startsWithinHour(cancelled, cancelled.scheduledAt - 1)).toBe(false);
  expect(isLiveActivity(cancelled, cancelled.scheduledAt)).toBe(false);
});

test('what starts soon goes before what runs', () => {
  const running = activity({ id: 'running', scheduledAt: NOW - 20 * MINUTE });
  const soon = activity({ id: 'soon', scheduledAt: NOW + 20 * MINUTE });
  const twin = { ...soon, id: 'twin' };
  expect(featuredActivity([running, soon, twin, activity()], NOW)?.id).toBe('soon');
  expect(featuredActivity([activity()], NOW)).toBeNull();
});

test('every standing has a word and a tone', () => {
  expect([statusLabel(null), statusTone(null), statusTone(null, false)]).toEqual([
    'No response',
    'primary',
    'neutral',
  ]);
  expect([statusLabel('no_show'), statusTone('no_show')]).toEqual(['No-show', 'destructive']);
  expect([statusLabel('toString'), statusTone('toString')]).toEqual(['toString', 'neutral']);
});

test.each([
  [-5, '1 min'],
  [89_999, '1 min'],
  [90_000, '2 min'],
  [59.5 * MINUTE, '1h'],
  [90 * MINUTE, '1h 30m'],
  [DAY, '1d'],
  [24.5 * HOUR, '1d'],
  [47 * HOUR + 59 * MINUTE, '1d 23h'],
])('%i ms read "%s"', (duration, text) => {
  expect(formatCountdown(duration)).toBe(text);
});

test.each([
  ['2026-05-12T20:05', '2026-05-12T18:00', 'Today · 8:05 PM', 'Today'],
  ['2026-05-13T00:10', '2026-05-12T23:50', 'Tomorrow · 12:10 AM', 'Tomorrow'],
  ['2026-05-11T20:00', '2026-05-12T01:00', 'Mon, May 11 · 8:00 PM', 'Today'],
  ['2026-05-18T23:00', '2026-05-12T18:00', 'Mon, May 18 · 11:00 PM', 'This week'],
  ['2026-05-19T00:00', '2026-05-12T18:00', 'Tue, May 19 · 12:00 AM', 'Later'],
  // The clocks change: this day has 23 hours, and the other 25.
  ['2026-03-30T00:30', '2026-03-29T12:00', 'Tomorrow · 12:30 AM', 'Tomorrow'],
  ['2026-10-25T23:30', '2026-10-25T12:00', 'Today · 11:30 PM', 'Today'],
])('%s seen at %s reads "%s"', (start, now, text, group) => {
  const [value, at] = [new Date(start).getTime(), new Date(now).getTime()];
  expect(activityDayAndTime(value, at).replace('\u202f', ' ')).toBe(text);
  expect(dayGroup(value, at)).toBe(group);
});

test('an activity without a start has no date', () => {
  expect(activityDayAndTime(0, NOW)).toBe('Date not set');
  expect(activityDayAndTime(null, NOW)).toBe('Date not set');
});

test('a filter keeps what it names, and days group what is kept', () => {
  const rows = [
    activity({ id: 'owed' }),
    activity({ id: 'waiting', myStatus: 'waitlisted', scheduledAt: NOW + 3 * HOUR }),
    activity({ id: 'going', myStatus: 'signed_up', scheduledAt: NOW + DAY }),
    activity({ id: 'not', myStatus: 'declined', scheduledAt: NOW + 9 * DAY }),
  ];
  const kept = (filter: Parameters<typeof passesFilter>[1]) =>
    rows.filter((row) => passesFilter(row, filter, NOW)).map(({ id }) => id);
  expect(kept('upcoming')).toHaveLength(4);
  expect(kept('respond')).toEqual(['owed']);
  expect(kept('attending')).toEqual(['waiting', 'going']);
  expect(groupByDay(rows, NOW).map(({ title, activities }) => [title, activities.length])).toEqual([
    ['Today', 2],
    ['Tomorrow', 1],
    ['Later', 1],
  ]);
});
