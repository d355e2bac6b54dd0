import { MINUTE_MS } from '@/shared/clock';
import { activityEndsAt, type DashboardActivity, isCancelled } from '../player/dashboard-utils';

const ON_SCREEN_LEAD_MS = 15 * MINUTE_MS;

/** Whose party the player should know: the running activity's, or else that of the next one. */
export function partyActivity(
  activities: readonly DashboardActivity[],
  now: number,
): DashboardActivity | null {
  const [first] = activities
    .filter((activity) => activity.partyNames.length > 0 && !isCancelled(activity))
    .filter((activity) => activityEndsAt(activity) > now)
    .toSorted((one, other) => one.scheduledAt - other.scheduledAt);
  return first ?? null;
}

/** Whether it is time for the party to stand on the screen. */
export function partyOnScreenNow({ scheduledAt }: DashboardActivity, now: number): boolean {
  return scheduledAt - now <= ON_SCREEN_LEAD_MS;
}
