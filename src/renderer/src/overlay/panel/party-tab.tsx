import { Eye, EyeOff, TriangleAlert, Users } from 'lucide-react';
import { partyOnScreenNow } from '../../activities/party-activity';
import { useOverlayClock } from '../../hud/overlay-clock';
import { closeParty, reopenParty, usePartyClosed } from '../../hud/party-choices';
import { useActivityDetails } from '../../player/activity-details';
import {
  activityDayAndTime,
  type DashboardActivity,
  isLiveActivity,
} from '../../player/dashboard-utils';
import { Button } from '../../ui/flat/button';
import { SectionSkeleton } from '../../ui/flat/skeleton';
import { Notice } from '../../ui/notice';
import { timeUntil } from '../../ui/time';
import { OverlayPartyMembers } from './party-members';

const PARTY_CARD = 'overflow-hidden rounded-lg border border-input bg-transparent';

interface PartyTabProps {
  activity: DashboardActivity | null;
  /** The player wants to see parties over the game. */
  partyOnScreen: boolean;
}

/** The followed character's party, and the others of its activity. */
export function PartyTab({ activity, partyOnScreen }: PartyTabProps) {
  const now = useOverlayClock();
  const details = useActivityDetails(activity?.id ?? null);
  if (!activity) {
    return (
      <Notice icon={<Users className="size-5" />} title="No party yet">
        When officers reveal parties for an activity you're in, yours shows up here.
      </Notice>
    );
  }
  if (!details.known) {
    return details.failed ? (
      <Notice
        tone="warning"
        icon={<TriangleAlert className="size-5" />}
        title="Couldn't load your party"
      >
        Try again in a moment.
      </Notice>
    ) : (
      <SectionSkeleton rows={4} />
    );
  }
  const { parties } = details.value;
  const own = parties.find(({ isActiveCharacterParty }) => isActiveCharacterParty);
  if (!own) {
    return (
      <Notice icon={<Users className="size-5" />} title="Party not revealed">
        Officers haven't revealed parties for {activity.name} yet.
      </Notice>
    );
  }
  const others = parties.filter(({ id }) => id !== own.id);
  const { name, scheduledAt } = activity;
  const when = isLiveActivity(activity, now)
    ? 'Live now'
    : `${activityDayAndTime(scheduledAt, now)} (in ${timeUntil(scheduledAt, now)})`;
  return (
    <section aria-label={`Your party, ${own.name}`} className="@container flex flex-col gap-3">
      <header className="flex items-center justify-between gap-3">
        <div className="min-w-0">
          <h2 className="truncate font-bold text-sm">{own.name}</h2>
          <p className="truncate text-muted text-xs">{`${name} · ${when}`}</p>
        </div>
        {!partyOnScreen ? (
          <Hint>Party on screen is off in settings</Hint>
        ) : !partyOnScreenNow(activity, now) ? (
          <Hint>Shows on screen 15 min before start</Hint>
        ) : (
          <ScreenButton activityId={activity.id} />
        )}
      </header>
      <div className={PARTY_CARD}>
        <OverlayPartyMembers party={own} />
      </div>
      {others.length > 0 && (
        <>
          <h3 className="font-semibold text-muted text-xs">
            Rest of the raid · {parties.length} parties
          </h3>
          <div className="grid @md:grid-cols-2 items-start gap-3">
            {others.map((party) => (
              <div key={party.id} className={PARTY_CARD}>
                <h4 className="truncate px-2.5 py-1.5 font-semibold text-xs">{party.name}</h4>
                <OverlayPartyMembers party={party} />
              </div>
            ))}
          </div>
        </>
      )}
    </section>
  );
}

function Hint({ children }: { children: string }) {
  return <p className="max-w-32 shrink-0 text-right text-faint text-xs">{children}</p>;
}

/** Hides the party's card over the game, or brings it back. */
function ScreenButton({ activityId }: { activityId: string }) {
  const closed = usePartyClosed(activityId);
  const Icon = closed ? Eye : EyeOff;
  return (
    <Button size="sm" onClick={() => (closed ? reopenParty : closeParty)(activityId)}>
      <Icon aria-hidden className="size-3.5" />
      {closed ? 'Show on screen' : 'Hide from screen'}
    </Button>
  );
}
