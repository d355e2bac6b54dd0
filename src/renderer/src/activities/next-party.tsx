import { useActivityDetails } from '../player/activity-details';
import {
  activityDayAndTime,
  type DashboardActivity,
  isLiveActivity,
} from '../player/dashboard-utils';
import { Button } from '../ui/flat/button';
import { SectionSkeleton } from '../ui/flat/skeleton';
import { Section } from '../ui/section';
import { StatusBadge } from '../ui/status-badge';
import { PartyMembers } from './party-card';

interface NextPartyProps {
  activity: DashboardActivity;
  now: number;
  onOpenActivity: (activityId: string) => void;
}

/** The followed character's own party in an activity. */
export function NextParty({ activity, now, onOpenActivity }: NextPartyProps) {
  const details = useActivityDetails(activity.id);
  if (!details.known) return details.failed ? null : <SectionSkeleton rows={4} />;
  const party = details.value.parties.find(({ isActiveCharacterParty }) => isActiveCharacterParty);
  if (!party) return null;
  return (
    <Section
      title={`Your party · ${party.name}`}
      action={
        <Button variant="ghost" size="sm" onClick={() => onOpenActivity(activity.id)}>
          Open
        </Button>
      }
    >
      <p className="flex items-center gap-2 px-3.5 py-2 text-muted text-xs">
        {isLiveActivity(activity, now) && <StatusBadge tone="success">Live</StatusBadge>}
        <span className="truncate">
          {`${activity.name} · ${activityDayAndTime(activity.scheduledAt, now)}`}
        </span>
      </p>
      <PartyMembers party={party} />
    </Section>
  );
}
