import { activityResponseClosure, type ResponseClosure } from '@/lib/activity-response-window';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '@/shared/clock';
import type { GuildActivity } from '../backend/functions/dashboard';
import type { Tone } from '../ui/status-badge';
import { localFormat } from '../ui/time';

export type ResponseType = GuildActivity['allowedResponseTypes'][number];

export type ParticipationStatus =
  | ResponseType
  | 'waitlisted'
  | 'attended'
  | 'late'
  | 'no_show'
  | 'excused'
  | 'cancelled'
  | 'left_early';

export const SHOWN_ACTIVITY_LIMIT = 5;

export const STATUS_LABELS: Record<ParticipationStatus, string> = {
  signed_up: 'Signed up',
  waitlisted: 'Waitlisted',
  tentative: 'Maybe',
  declined: 'Declined',
  attended: 'Attended',
  late: 'Late',
  no_show: 'No-show',
  excused: 'Excused',
  cancelled: 'Cancelled',
  left_early: 'Left early',
};

export const STATUS_TONES: Record<ParticipationStatus, Tone> = {
  signed_up: 'success',
  waitlisted: 'warning',
  tentative: 'warning',
  declined: 'neutral',
  attended: 'success',
  late: 'warning',
  no_show: 'destructive',
  excused: 'neutral',
  cancelled: 'neutral',
  left_early: 'warning',
};

const CLOSURE_COPY: Record<ResponseClosure, string> = {
  cancelled: 'This activity was cancelled.',
  deadline_passed: 'The response deadline has passed.',
  started: 'Responses closed when the activity started.',
};

const TIME = localFormat('en-US', { hour: 'numeric', minute: '2-digit' });
const DATE = localFormat('en-US', { weekday: 'short', month: 'short', day: 'numeric' });

/** An address that an image may load from: only web addresses pass. */
export function usableImageUrl(value: string | null | undefined): string | null {
  const text = value?.trim();
  if (!text || !URL.canParse(text)) return null;
  return ['http:', 'https:'].includes(new URL(text).protocol) ? text : null;
}

export function mapDashboardActivity({
  activityTypeIconUrl,
  activityTypeName,
  partyAssignments,
  ...activity
}: GuildActivity) {
  return {
    ...activity,
    iconUrl: usableImageUrl(activityTypeIconUrl),
    typeName: activityTypeName,
    partyNames: partyAssignments.map(({ name }) => name),
  };
}

/** A guild's activity with the followed character's part in it. */
export type DashboardActivity = Readonly<ReturnType<typeof mapDashboardActivity>>;

/** The backend may come to know statuses that this version has no words for. */
function isKnownStatus(status: string): status is ParticipationStatus {
  return Object.hasOwn(STATUS_LABELS, status);
}

export function statusLabel(status: string | null): string {
  if (status === null) return 'No response';
  return isKnownStatus(status) ? STATUS_LABELS[status] : status;
}

export function statusTone(status: string | null, answerable = true): Tone {
  if (status === null) return answerable ? 'primary' : 'neutral';
  return isKnownStatus(status) ? STATUS_TONES[status] : 'neutral';
}

/** Why answers are closed, as a sentence; null while they are open. */
export function responseClosure(activity: DashboardActivity, now: number): string | null {
  const closure = activityResponseClosure(activity, now);
  return closure && CLOSURE_COPY[closure];
}

/** Whether the followed character still owes an answer. */
export function needsResponse(activity: DashboardActivity, now: number): boolean {
  const { myStatus, allowedResponseTypes } = activity;
  const unanswered = myStatus === null || myStatus === 'cancelled';
  return (
    unanswered && allowedResponseTypes.length > 0 && activityResponseClosure(activity, now) === null
  );
}

export function activityEndsAt({ scheduledAt, durationMinutes }: DashboardActivity): number {
  return scheduledAt + durationMinutes * MINUTE_MS;
}

export function isCancelled({ status }: DashboardActivity): boolean {
  return status === 'cancelled';
}

export function isLiveActivity(activity: DashboardActivity, now: number): boolean {
  return !isCancelled(activity) && activity.scheduledAt <= now && activityEndsAt(activity) > now;
}

export function startsWithinHour(activity: DashboardActivity, now: number): boolean {
  const left = activity.scheduledAt - now;
  return !isCancelled(activity) && left > 0 && left <= HOUR_MS;
}

/** What to show first: of the activities that run or start within the hour, the latest to start. */
export function featuredActivity(
  activities: readonly DashboardActivity[],
  now: number,
): DashboardActivity | null {
  return activities
    .filter((activity) => isLiveActivity(activity, now) || startsWithinHour(activity, now))
    .reduce<DashboardActivity | null>(
      (best, next) => (best && best.scheduledAt >= next.scheduledAt ? best : next),
      null,
    );
}

export function formatCountdown(durationMs: number): string {
  const minutes = Math.max(1, Math.round(durationMs / MINUTE_MS));
  if (minutes < 60) return `${minutes} min`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return minutes % 60 ? `${hours}h ${minutes % 60}m` : `${hours}h`;
  const days = Math.floor(hours / 24);
  return hours % 24 ? `${days}d ${hours % 24}h` : `${days}d`;
}

/** How many calendar days a time lies after today, by the local clock. */
export function daysFromToday(value: number, now: number): number {
  // Days are 23 to 25 hours long where the clocks change.
  return Math.round(
    (new Date(value).setHours(0, 0, 0, 0) - new Date(now).setHours(0, 0, 0, 0)) / DAY_MS,
  );
}

export function activityDayAndTime(value: number | null, now: number): string {
  if (!value) return 'Date not set';
  const days = daysFromToday(value, now);
  const day = days === 0 ? 'Today' : days === 1 ? 'Tomorrow' : DATE.format(value);
  return `${day} · ${TIME.format(value)}`;
}
