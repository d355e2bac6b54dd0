import {
  Calendar,
  ChevronDown,
  Clock,
  Hourglass,
  ListChecks,
  type LucideIcon,
  Scan,
  TimerOff,
  Users,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { MINUTE_MS } from '@/shared/clock';
import type {
  ActivityDetails,
  ActivityLineup,
  ActivityParty,
} from '../backend/functions/activities';
import type { Answer } from '../backend/use-answer';
import { useActivityDetails } from '../player/activity-details';
import {
  activityDayAndTime,
  activityEndsAt,
  type DashboardActivity,
  formatCountdown,
  isCancelled,
  isLiveActivity,
  responseClosure,
  startsWithinHour,
  statusLabel,
} from '../player/dashboard-utils';
import { cn } from '../ui/cn';
import { DetailHeading } from '../ui/detail-heading';
import { SectionSkeleton, Skeleton } from '../ui/flat/skeleton';
import { FactRow } from '../ui/raised/fact-row';
import { Panel, Section } from '../ui/section';
import { StatusBadge, TONE_ICON_CLASS, TONE_LEAD_CLASS } from '../ui/status-badge';
import { calendarDateTime } from '../ui/time';
import { ActivityPicture } from './activity-picture';
import { ActivityResponsePicker } from './activity-response-picker';
import { activityTone, StandingBadge, takesAnswers } from './activity-row';
import { PartyMembers } from './party-card';

export function timing(activity: DashboardActivity, now: number): string {
  if (isCancelled(activity)) return 'Cancelled';
  if (isLiveActivity(activity, now)) {
    return `Ends in ${formatCountdown(activityEndsAt(activity) - now)}`;
  }
  return activity.scheduledAt > now
    ? `Starts in ${formatCountdown(activity.scheduledAt - now)}`
    : 'Ended';
}

export function checkInValue({ checkIn, response }: ActivityDetails, now: number): string {
  const { isOpen, windowStartsAt, windowEndsAt } = checkIn;
  if (response?.checkedInAt) return `Checked in ${calendarDateTime(response.checkedInAt)}`;
  if (isOpen && windowEndsAt) return `Open until ${calendarDateTime(windowEndsAt)}`;
  if (windowStartsAt && windowStartsAt > now) return `Opens ${calendarDateTime(windowStartsAt)}`;
  return 'Not open';
}

interface ActivityDetailProps {
  activity: DashboardActivity;
  now: number;
  /** Stands between the activity and its parties. */
  raidLoot?: ReactNode;
}

export function ActivityDetail({ activity, now, raidLoot }: ActivityDetailProps) {
  const details = useActivityDetails(activity.id);
  const { name, description, partyNames } = activity;
  return (
    <article aria-label={name} className="flex flex-col gap-6">
      <div className="flex flex-col gap-2.5">
        <DetailHeading title={name} />
        <Panel>
          <Summary activity={activity} details={details} now={now} />
          <Response activity={activity} details={details} now={now} />
        </Panel>
      </div>
      {raidLoot}
      {details.known && <ActivityParties details={details.value} />}
      {details.known || partyNames.length === 0 ? null : details.failed ? (
        <Section title="Your party">
          <p className="px-3.5 py-3 text-muted text-xs">Couldn't load the parties.</p>
        </Section>
      ) : (
        <SectionSkeleton rows={4} />
      )}
      <EventDetails activity={activity} details={details} now={now} />
      {description && (
        <Section title="About">
          <p className="select-text whitespace-pre-wrap break-words px-3.5 py-3 text-muted text-sm">
            {description}
          </p>
        </Section>
      )}
    </article>
  );
}

interface PartProps {
  activity: DashboardActivity;
  details: Answer<ActivityDetails>;
  now: number;
}

function Summary({ activity, details, now }: PartProps) {
  const { typeName } = activity;
  const type = typeName === activity.name ? null : typeName;
  const tone = activityTone(activity, now);
  return (
    <div className={cn('bv-lead flex gap-3.5 p-3.5', TONE_LEAD_CLASS[tone])}>
      <span
        aria-hidden
        className={cn(
          'grid size-12 shrink-0 place-items-center overflow-hidden rounded-xl bg-current/12',
          TONE_ICON_CLASS[tone],
        )}
      >
        <ActivityPicture url={activity.iconUrl} glyph={<Calendar className="size-6" />} />
      </span>
      <div className="flex min-w-0 flex-1 flex-col">
        <p className="truncate font-semibold text-base">
          {activityDayAndTime(activity.scheduledAt, now)}
        </p>
        <p className="truncate text-muted text-xs">
          {[type, timing(activity, now)].filter(Boolean).join(' · ')}
        </p>
        <div className="mt-2 flex flex-wrap gap-1.5">
          <StandingBadge activity={activity} now={now} owed="Response needed" />
          {isLiveActivity(activity, now) && <StatusBadge tone="success">Live now</StatusBadge>}
          {startsWithinHour(activity, now) && (
            <StatusBadge tone="warning">Starting soon</StatusBadge>
          )}
          {details.value?.isMandatory && <StatusBadge tone="destructive">Mandatory</StatusBadge>}
          {details.value?.countsTowardAttendance === false && (
            <StatusBadge>Attendance not counted</StatusBadge>
          )}
        </div>
      </div>
    </div>
  );
}

function Response({ activity, details, now }: PartProps) {
  if (takesAnswers(activity, now)) {
    return (
      <section aria-label="Your response" className="flex flex-col gap-2 p-3.5">
        <h3 className="font-medium text-muted text-xs">Your response</h3>
        <ActivityResponsePicker activity={activity} size="lg" />
      </section>
    );
  }
  const reason =
    responseClosure(activity, now) ??
    details.value?.responseUnavailableReason ??
    "This activity doesn't take responses in the app.";
  return (
    <p className="flex items-start gap-2 px-3.5 py-3 text-muted text-xs">
      <TimerOff aria-hidden className="mt-px size-3.5 shrink-0" />
      <span>
        {reason}
        {activity.myStatus &&
          ` Your response stays ${statusLabel(activity.myStatus).toLowerCase()}.`}
      </span>
    </p>
  );
}

function EventDetails({ activity, details, now }: PartProps) {
  const { maxParticipants, responseDeadline } = activity;
  const going = details.value?.participantCount ?? activity.currentParticipants;
  return (
    <Section title="Event details">
      <dl className="divide-y divide-border">
        <DetailFact
          icon={Clock}
          label="Duration"
          value={formatCountdown(activity.durationMinutes * MINUTE_MS)}
        />
        <DetailFact
          icon={Users}
          label="Going"
          value={maxParticipants ? `${going} of ${maxParticipants}` : going}
        />
        <DetailFact
          icon={ListChecks}
          label="Responses"
          value={<LoadedFact details={details} width="w-8" read={(known) => known.responseCount} />}
        />
        {responseDeadline !== null && (
          <DetailFact
            icon={Hourglass}
            label="Respond by"
            value={calendarDateTime(responseDeadline)}
          />
        )}
        <DetailFact
          icon={Scan}
          label="Check-in"
          value={
            <LoadedFact details={details} width="w-28" read={(known) => checkInValue(known, now)} />
          }
        />
      </dl>
    </Section>
  );
}

interface LoadedFactProps {
  details: Answer<ActivityDetails>;
  /** The class of its width while it loads. */
  width: string;
  read: (details: ActivityDetails) => ReactNode;
}

function LoadedFact({ details, width, read }: LoadedFactProps) {
  if (details.known) return read(details.value) ?? '—';
  return details.failed ? '—' : <Skeleton className={`my-[3px] h-3.5 ${width}`} />;
}

interface DetailFactProps {
  icon: LucideIcon;
  label: string;
  value: ReactNode;
}

export function DetailFact({ icon: Icon, label, value }: DetailFactProps) {
  return (
    <FactRow
      icon={<Icon aria-hidden className="size-4 text-faint" />}
      label={label}
      value={value}
    />
  );
}

function lineupEntry({ lineupName, status, partyName }: ActivityLineup) {
  if (status === 'assigned') return `${lineupName}: ${partyName ?? 'Assigned'}`;
  return `${lineupName}: ${status === 'sitting_out' ? 'sitting out' : 'unassigned'}`;
}

export function ActivityParties({ details }: { details: ActivityDetails }) {
  const { parties, lineups, partyReveal } = details;
  if (!partyReveal.revealed) {
    return (
      <Section title="Your party">
        <p className="px-3.5 py-3 text-muted text-xs">
          {partyReveal.revealAt
            ? `Parties are revealed ${calendarDateTime(partyReveal.revealAt)}.`
            : 'Parties will be revealed by an organizer.'}
        </p>
      </Section>
    );
  }
  if (parties.length === 0) return null;
  const own = parties.find(({ isActiveCharacterParty }) => isActiveCharacterParty);
  const others = parties.filter((party) => party !== own);
  return (
    <div className="flex flex-col gap-2.5">
      <Section title={own ? `Your party · ${own.name}` : 'Your party'}>
        {lineups.length > 1 && (
          <p className="px-3.5 py-2 text-muted text-xs">{lineups.map(lineupEntry).join(' · ')}</p>
        )}
        {own ? (
          <PartyMembers party={own} />
        ) : (
          <p className="px-3.5 py-3 text-muted text-xs">You're not in a party yet.</p>
        )}
      </Section>
      {others.length > 0 && <OtherParties parties={others} />}
    </div>
  );
}

export function OtherParties({ parties }: { parties: ActivityParty[] }) {
  return (
    <details className="bv-card group overflow-hidden rounded-2xl">
      <summary className="flex h-10 list-none items-center justify-between px-3.5 font-medium text-muted text-xs -outline-offset-2 transition-colors hover:bg-control-hover/60 hover:text-foreground">
        All parties · {parties.length}
        <ChevronDown
          aria-hidden
          className="size-4 text-faint transition-transform group-open:rotate-180"
        />
      </summary>
      <div className="divide-y divide-border border-t">
        {parties.map((party) => (
          <section key={party.id} aria-label={party.name}>
            <h3 className="truncate px-3.5 pt-3 pb-2 font-semibold text-xs">{party.name}</h3>
            <PartyMembers party={party} />
          </section>
        ))}
      </div>
    </details>
  );
}
