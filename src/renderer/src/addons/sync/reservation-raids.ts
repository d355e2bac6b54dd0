import type { ReservationsPayload } from '@/shared/addon/addon-reservations';

const TIME_STEP_MS = 300_000;
const HOUR_MS = 3_600_000;

export interface ReservedActivity {
  id: string;
  name: string;
  status: string;
  scheduledAt: number | null;
}

export interface ReservationSession {
  id: string;
  title: string;
  status: string;
  revision: number;
}

type Raid = ReservationsPayload['raids'][number];

/** What the backend makes of a session for the addon. */
export type ReservationExport = Pick<
  Raid,
  'raidId' | 'revision' | 'reserves' | 'hardReserves' | 'managedLoot'
>;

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
  { raidId, revision, managedLoot, reserves, hardReserves }: ReservationExport,
): Raid {
  return {
    raidId,
    title,
    activityName: name,
    scheduledAt,
    revision,
    ...(managedLoot !== undefined && managedLoot !== null && { managedLoot }),
    reserves: reserves.map(({ name: reserver, characterName, itemIds }) => ({
      name: reserver,
      characterName,
      itemIds,
    })),
    hardReserves: hardReserves.map(({ itemId, recipient }) => ({ itemId, recipient })),
  };
}
