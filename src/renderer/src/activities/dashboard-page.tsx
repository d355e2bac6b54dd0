import { CalendarX, CircleCheck, ListChecks } from 'lucide-react';
import { activityDayAndTime, featuredActivity, needsResponse } from '../player/dashboard-utils';
import type { PlayerDashboard } from '../player/use-player-dashboard';
import { ContentRow } from '../ui/content-row';
import { counted } from '../ui/counted';
import { Button } from '../ui/flat/button';
import { Notice } from '../ui/notice';
import { Section } from '../ui/section';
import { StatusBadge } from '../ui/status-badge';
import { TreasureChest } from '../ui/treasure-chest';
import { ActivityRow } from './activity-row';
import { DashboardFacts } from './dashboard-facts';
import { NextParty } from './next-party';
import { partyActivity } from './party-activity';

const COMING_UP_LIMIT = 3;

interface DashboardPageProps {
  dashboard: PlayerDashboard;
  now: number;
  onOpenActivity: (activityId: string) => void;
  onShowAllActivities: () => void;
}

/** What needs the player now, and what comes next, in one narrow column. */
export function DashboardPage({
  dashboard,
  now,
  onOpenActivity,
  onShowAllActivities,
}: DashboardPageProps) {
  const { activities, pendingRolls, pendingWishlistApprovals: wishes, leave } = dashboard;
  const featured = featuredActivity(activities, now);
  const others = activities.filter((activity) => activity !== featured);
  const toAnswer = others.filter((activity) => needsResponse(activity, now));
  const comingUp = others.filter((activity) => !toAnswer.includes(activity));
  const party = featured?.partyNames.length ? featured : partyActivity(activities, now);
  const attention =
    featured || toAnswer.length > 0 || pendingRolls.length > 0 || wishes > 0 || leave.pending > 0;
  const row = { now, selected: false, onOpen: onOpenActivity };

  return (
    <div className="flex flex-col gap-5">
      {attention ? (
        <Section title="Needs attention">
          {featured && <ActivityRow key={featured.id} {...row} activity={featured} showResponses />}
          {toAnswer.map((activity) => (
            <ActivityRow key={activity.id} {...row} activity={activity} />
          ))}
          {pendingRolls.map(({ id, itemName, closesAt }) => (
            <ContentRow
              key={id}
              icon={<TreasureChest className="size-4.5" />}
              tone="primary"
              eyebrow={`Closes ${activityDayAndTime(closesAt, now)}`}
              badge={<StatusBadge tone="primary">Loot roll</StatusBadge>}
              title={itemName}
              detail="Choose your roll on Brevane"
            />
          ))}
          {wishes > 0 && (
            <ContentRow
              icon={<ListChecks className="size-4.5" />}
              tone="info"
              badge={<StatusBadge tone="info">In review</StatusBadge>}
              title="Wishlist request"
              detail={`${counted(wishes, 'request')} waiting for review`}
            />
          )}
          {leave.pending > 0 && (
            <ContentRow
              icon={<CalendarX className="size-4.5" />}
              tone="info"
              badge={<StatusBadge tone="info">Pending</StatusBadge>}
              title="Leave request"
              detail="Your guild has not reviewed it yet"
            />
          )}
        </Section>
      ) : (
        <Notice tone="success" icon={<CircleCheck className="size-5" />} title="All caught up">
          Nothing needs your response right now.
        </Notice>
      )}
      {party && (
        <NextParty key={party.id} activity={party} now={now} onOpenActivity={onOpenActivity} />
      )}
      {comingUp.length > 0 && (
        <Section
          title="Coming up"
          action={
            comingUp.length > COMING_UP_LIMIT && (
              <Button variant="ghost" size="sm" onClick={onShowAllActivities}>
                See all
              </Button>
            )
          }
        >
          {comingUp.slice(0, COMING_UP_LIMIT).map((activity) => (
            <ActivityRow key={activity.id} {...row} activity={activity} />
          ))}
        </Section>
      )}
      <DashboardFacts dashboard={dashboard} />
    </div>
  );
}
