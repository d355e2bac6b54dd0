import { type DashboardActivity, daysFromToday, needsResponse } from '../player/dashboard-utils';

export type ActivityFilter = 'upcoming' | 'respond' | 'attending';

export const ACTIVITY_FILTERS: readonly { value: ActivityFilter; label: string }[] = [
  { value: 'upcoming', label: 'All' },
  { value: 'respond', label: 'Respond' },
  { value: 'attending', label: 'Attending' },
];

export function passesFilter(activity: DashboardActivity, filter: ActivityFilter, now: number) {
  if (filter === 'respond') return needsResponse(activity, now);
  if (filter === 'attending') return ['signed_up', 'waitlisted'].includes(activity.myStatus ?? '');
  return true;
}

type DayGroup = 'Today' | 'Tomorrow' | 'This week' | 'Later';

/** What began on an earlier day and still runs belongs to today. */
export function dayGroup(scheduledAt: number, now: number): DayGroup {
  const days = daysFromToday(scheduledAt, now);
  if (days <= 0) return 'Today';
  if (days === 1) return 'Tomorrow';
  return days < 7 ? 'This week' : 'Later';
}

/** The groups come in the order in which the activities first name them. */
export function groupByDay(activities: readonly DashboardActivity[], now: number) {
  const groups = new Map<DayGroup, DashboardActivity[]>();
  for (const activity of activities) {
    const title = dayGroup(activity.scheduledAt, now);
    groups.set(title, [...(groups.get(title) ?? []), activity]);
  }
  return [...groups].map(([title, members]) => ({ title, activities: members }));
}
