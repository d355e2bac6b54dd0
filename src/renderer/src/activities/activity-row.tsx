import { CalendarClock, Radio } from 'lucide-react';
import {
  activityDayAndTime,
  activityEndsAt,
  type DashboardActivity,
  formatCountdown,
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
import { ActivityResponsePicker, type Respond } from './activity-response-picker';

export function participantCount({ currentParticipants, maxParticipants }: DashboardActivity) {
  return maxParticipants
    ? `${currentParticipants} of ${maxParticipants} going`
    : `${currentParticipants} going`;
}

function rowTone(activity: DashboardActivity, now: number): Tone {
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
  respond: Respond;
  selected: boolean;
  onOpen: (activityId: string) => void;
  /** Decides on the answer choices in place of whether an answer is owed, while answers are open. */
  showResponses?: boolean;
}

export function ActivityRow({
  activity,
  now,
  respond,
  selected,
  onOpen,
  showResponses = needsResponse(activity, now),
}: ActivityRowProps) {
  const open = responseClosure(activity, now) === null;
  const answerable = open && activity.allowedResponseTypes.length > 0;
  const Glyph = isLiveActivity(activity, now) ? Radio : CalendarClock;
  return (
    <ContentRow
      icon={<ActivityPicture url={activity.iconUrl} glyph={<Glyph className="size-4.5" />} />}
      tone={rowTone(activity, now)}
      eyebrow={when(activity, now)}
      badge={
        <StatusBadge tone={statusTone(activity.myStatus, answerable)}>
          {activity.myStatus === null && answerable ? 'Respond' : statusLabel(activity.myStatus)}
        </StatusBadge>
      }
      title={activity.name}
      detail={[activity.typeName, participantCount(activity)].filter(Boolean).join(' · ')}
      selected={selected}
      onOpen={() => onOpen(activity.id)}
    >
      {open && showResponses && <ActivityResponsePicker activity={activity} respond={respond} />}
    </ContentRow>
  );
}
