import { expect, test } from 'vitest';
import { localInputValue } from '../../ui/field-time';
import {
  activitiesByCategory,
  categoryLabel,
  defaultLater,
  defaultRoles,
  type GroupDraft,
  MAX_AHEAD_MS,
  readDraft,
} from './create-group-form';

const ROLES = ['tank', 'healer', 'dps'].map((key) => ({ key, label: key }));
const ACTIVITIES = [
  { id: 'vault', name: 'The Vault', category: 'raids', size: 10 },
  { id: 'mine', name: 'The Mine', category: 'dungeons', size: 5 },
  { id: 'crypt', name: 'The Crypt', category: 'raids', size: 25 },
];
const BOARD = { activities: ACTIVITIES, roles: ROLES };
const NOW = new Date(2027, 0, 4, 10).getTime();
const HOUR = 3_600_000;

const DRAFT: GroupDraft = {
  activityId: 'vault',
  title: '',
  note: '',
  size: null,
  split: null,
  start: 'now',
  later: '',
};
const read = (fields: Partial<GroupDraft>, board = BOARD) =>
  readDraft({ ...DRAFT, ...fields }, board, NOW);

test.each([
  [2, [1, 1, 0]],
  [5, [1, 1, 3]],
  [10, [1, 2, 7]],
  [15, [2, 3, 10]],
  [25, [3, 6, 16]],
  [40, [4, 10, 26]],
])('%i seats are split into %j', (size, split) => {
  expect(Object.values(defaultRoles(size, ROLES))).toEqual(split);
});

test('a role that the guild lacks takes no seat from damage', () => {
  const roles = [...ROLES.slice(1), { key: 'scout', label: 'Scout' }];
  expect(defaultRoles(5, roles)).toEqual({ healer: 1, dps: 4, scout: 0 });
});

test.each([
  [{}, null],
  [{ activityId: 'gone' }, 'Pick an activity.'],
  [{ size: 41 }, 'Pick a group size from 2 to 40.'],
  [{ size: 2.5 }, 'Pick a group size from 2 to 40.'],
  [{ size: 5, split: { tank: 6 } }, 'Roles add up to 6 of 5 seats.'],
  [{ start: 'later' }, 'Pick a start time in the next 30 days.'],
  [
    { start: 'later', later: localInputValue(NOW - 60_000) },
    'Pick a start time in the next 30 days.',
  ],
  [{ start: 'later', later: localInputValue(NOW + MAX_AHEAD_MS) }, null],
  [
    { start: 'later', later: localInputValue(NOW + MAX_AHEAD_MS + 60_000) },
    'Pick a start time in the next 30 days.',
  ],
] as const)('the problem of %j', (fields, problem) => {
  expect(read(fields).problem).toBe(problem);
});

test('the size follows the activity, and a wrong one leaves a usual split', () => {
  expect(read({})).toMatchObject({ size: 10, seats: 10 });
  expect(read({ size: 41 }).split).toEqual({ tank: 1, healer: 1, dps: 3 });
});

test('a start counts from when the group is posted', () => {
  expect(read({}).startTime(NOW)).toBeUndefined();
  expect(read({ start: '30' }).startTime(NOW + HOUR)).toBe(NOW + 1.5 * HOUR);
  const later = localInputValue(NOW + HOUR);
  expect(read({ start: 'later', later }).startTime(NOW)).toBe(NOW + HOUR);
});

test.each([
  [10, 0, 20, 0],
  [19, 0, 20, 0],
  [19, 10, 21, 30],
  [21, 0, 23, 0],
])('later, at %i:%i, is at %i:%i', (hour, minute, laterHour, laterMinute) => {
  const at = (hours: number, minutes: number) => new Date(2027, 0, 4, hours, minutes).getTime();
  expect(defaultLater(at(hour, minute))).toBe(at(laterHour, laterMinute));
});

test('activities stand in the order of their categories', () => {
  const grouped = activitiesByCategory(ACTIVITIES).map(([category, activities]) => [
    categoryLabel(category),
    activities.map(({ id }) => id),
  ]);
  expect(grouped).toEqual([
    ['Raids', ['vault', 'crypt']],
    ['Dungeons', ['mine']],
  ]);
  expect(categoryLabel('toString')).toBe('ToString');
});
