import { CalendarX, CircleCheck } from 'lucide-react';
import { useState } from 'react';
import { needsResponse } from '../player/dashboard-utils';
import type { PlayerDashboard } from '../player/use-player-dashboard';
import { Notice } from '../ui/notice';
import { Section } from '../ui/section';
import { ActivityFilterControl } from './activity-filter-control';
import { type ActivityFilter, groupByDay, passesFilter } from './activity-groups';
import { ActivityRow } from './activity-row';

interface ActivitiesPageProps {
  dashboard: PlayerDashboard;
  now: number;
  selectedActivityId: string | null;
  onOpenActivity: (activityId: string) => void;
  /** Without it, the page has a choice of its own. */
  filter?: ActivityFilter;
}

export function ActivitiesPage({
  dashboard,
  now,
  selectedActivityId,
  onOpenActivity,
  filter: given,
}: ActivitiesPageProps) {
  const [own, setOwn] = useState<ActivityFilter>('upcoming');
  const filter = given ?? own;
  const sorted = dashboard.activities.toSorted((one, other) => one.scheduledAt - other.scheduledAt);
  const kept = sorted.filter((activity) => passesFilter(activity, filter, now));
  const owed = sorted.filter((activity) => needsResponse(activity, now)).length;

  return (
    <div className="flex flex-col gap-6">
      {!given && <ActivityFilterControl value={own} owed={owed} onChange={setOwn} />}
      {kept.length === 0 && (
        <NoActivities filter={filter} guildName={dashboard.character.guildName} />
      )}
      {groupByDay(kept, now).map(({ title, activities }) => (
        <Section key={title} title={title}>
          {activities.map((activity) => (
            <ActivityRow
              key={activity.id}
              activity={activity}
              now={now}
              selected={activity.id === selectedActivityId}
              onOpen={onOpenActivity}
            />
          ))}
        </Section>
      ))}
    </div>
  );
}

function NoActivities({ filter, guildName }: { filter: ActivityFilter; guildName: string }) {
  if (filter === 'respond') {
    return (
      <Notice tone="success" icon={<CircleCheck className="size-5" />} title="All caught up">
        Nothing needs your response right now.
      </Notice>
    );
  }
  return (
    <Notice icon={<CalendarX className="size-5" />} title="Nothing here yet">
      {filter === 'attending'
        ? 'Activities you attend with a guild are listed here.'
        : `When ${guildName || 'your guild'} schedules something, it shows up here.`}
    </Notice>
  );
}
