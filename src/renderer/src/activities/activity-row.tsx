import { CalendarClock, Radio } from 'lucide-react';
import {
  activityDayAndTime,
  activityEndsAt,
  type DashboardActivity,
  formatCountdown,
  isCancelled,
  isLiveActivity,
  needsResponse,
  responseClosure,
  startsWithinHour,
  statusLabel,
  statusTone,
} from '../player/dashboard-utils';
import { ContentRow } from '../ui/content-row';
import { StatusBadge, type Tone } from '../ui/status-badge';
import { ActivityPicture } from './activity-picture';
import { ActivityResponsePicker } from './activity-response-picker';

export function participantCount({ currentParticipants, maxParticipants }: DashboardActivity) {
  return maxParticipants
    ? `${currentParticipants} of ${maxParticipants} going`
    : `${currentParticipants} going`;
}

export function takesAnswers(activity: DashboardActivity, now: number) {
  return responseClosure(activity, now) === null && activity.allowedResponseTypes.length > 0;
}

/** The character's part in an activity; `owed` says that an answer is due. */
export function StandingBadge({ activity, now, owed }: StandingBadgeProps) {
  const answerable = takesAnswers(activity, now);
  const standing = isCancelled(activity) ? 'cancelled' : activity.myStatus;
  return (
    <StatusBadge tone={statusTone(standing, answerable)}>
      {standing === null && answerable ? owed : statusLabel(standing)}
    </StatusBadge>
  );
}

type StandingBadgeProps = { activity: DashboardActivity; now: number; owed: string };

export function activityTone(activity: DashboardActivity, now: number): Tone {
  if (isCancelled(activity)) return 'neutral';
  if (isLiveActivity(activity, now)) return 'success';
  if (startsWithinHour(activity, now)) return 'warning';
  return needsResponse(activity, now) ? 'primary' : 'info';
}

function when(activity: DashboardActivity, now: number) {
  if (isLiveActivity(activity, now)) {
    return `Live · ends in ${formatCountdown(activityEndsAt(activity) - now)}`;
  }
  return startsWithinHour(activity, now)
    ? `Starts in ${formatCountdown(activity.scheduledAt - now)}`
    : activityDayAndTime(activity.scheduledAt, now);
}

interface ActivityRowProps {
  activity: DashboardActivity;
  now: number;
  selected: boolean;
  onOpen: (activityId: string) => void;
  /** Decides on the answer choices in place of whether an answer is owed, while answers are open. */
  showResponses?: boolean;
}

export function ActivityRow({
  activity,
  now,
  selected,
  onOpen,
  showResponses = needsResponse(activity, now),
}: ActivityRowProps) {
  const Glyph = isLiveActivity(activity, now) ? Radio : CalendarClock;
  return (
    <ContentRow
      icon={<ActivityPicture url={activity.iconUrl} glyph={<Glyph className="size-4.5" />} />}
      tone={activityTone(activity, now)}
      eyebrow={when(activity, now)}
      badge={<StandingBadge activity={activity} now={now} owed="Respond" />}
      title={activity.name}
      detail={[activity.typeName, participantCount(activity)].filter(Boolean).join(' · ')}
      selected={selected}
      onOpen={() => onOpen(activity.id)}
    >
      {showResponses && takesAnswers(activity, now) && (
        <ActivityResponsePicker activity={activity} />
      )}
    </ContentRow>
  );
}
