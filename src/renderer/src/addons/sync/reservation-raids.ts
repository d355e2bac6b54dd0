import type { ReservationsPayload } from '@/shared/addon/addon-reservations';
import { HOUR_MS } from '@/shared/clock';
import type {
  ReservationExport,
  ReservationSession,
  ReservedActivity,
} from '../../backend/functions/addon';

const TIME_STEP_MS = 300_000;

/** The time in steps, so that the list of raids isn't read anew all the time. */
export function timeStep(now: number): number {
  return Math.floor(now / TIME_STEP_MS) * TIME_STEP_MS;
}

/** From the raids that may still go on to those of the next evening. */
export function raidWindow(step: number) {
  return { startDate: step - 12 * HOUR_MS, endDate: step + 24 * HOUR_MS };
}

export function raidsAround(activities: readonly ReservedActivity[], step: number) {
  const { startDate, endDate } = raidWindow(step);
  return activities.filter(
    (activity): activity is ReservedActivity & { scheduledAt: number } =>
      activity.status !== 'cancelled' &&
      activity.scheduledAt !== null &&
      activity.scheduledAt >= startDate &&
      activity.scheduledAt <= endDate,
  );
}

/** Reserves can't change any more, so the game may have them. */
export function isLocked({ status, revision }: ReservationSession): boolean {
  return revision > 0 && (status === 'locked' || status === 'completed');
}

export function reservationRaid(
  { name, scheduledAt }: ReservedActivity & { scheduledAt: number },
  { title }: ReservationSession,
  reserved: ReservationExport,
): ReservationsPayload['raids'][number] {
  return { ...reserved, title, activityName: name, scheduledAt };
}
