import type { CandidateActivity } from '../../backend/functions/raid-reports';

/** The one that was to begin when the raid did. */
export function closestActivity(
  activities: readonly CandidateActivity[],
  startedAt: number,
): CandidateActivity | null {
  const distance = ({ scheduledAt, status }: CandidateActivity) =>
    scheduledAt === null || status === 'cancelled'
      ? Number.POSITIVE_INFINITY
      : Math.abs(scheduledAt - startedAt);
  let closest: CandidateActivity | null = null;
  for (const activity of activities) {
    if (distance(activity) < (closest ? distance(closest) : Number.POSITIVE_INFINITY)) {
      closest = activity;
    }
  }
  return closest;
}
