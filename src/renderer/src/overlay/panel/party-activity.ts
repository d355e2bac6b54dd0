import { activityEndsAt, type DashboardActivity } from '../../player/dashboard-utils';

const ON_SCREEN_LEAD_MS = 15 * 60_000;

/** Whose party the player should know: the running activity's, or else that of the next one. */
export function partyActivity(
  activities: readonly DashboardActivity[],
  now: number,
): DashboardActivity | null {
  const [first] = activities
    .filter((activity) => {
      const assigned = activity.partyNames.length > 0 && activity.status !== 'cancelled';
      return assigned && activityEndsAt(activity) > now;
    })
    .toSorted((one, other) => one.scheduledAt - other.scheduledAt);
  return first ?? null;
}

/** Whether it is time for the party to stand on the screen. */
export function partyOnScreenNow({ scheduledAt }: DashboardActivity, now: number): boolean {
  return scheduledAt - now <= ON_SCREEN_LEAD_MS;
}
