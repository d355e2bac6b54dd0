import { ActivityRow } from '../../activities/activity-row';
import type { DashboardActivity } from '../../player/dashboard-utils';
import type { PlayerDashboard } from '../../player/use-player-dashboard';
import { Panel } from '../../ui/section';
import { Empty, HomeSection } from './home-section';

const UP_NEXT_LIMIT = 3;

interface UpNextProps {
  dashboard: PlayerDashboard;
  /** The earliest first. */
  activities: readonly DashboardActivity[];
  now: number;
  className?: string;
  onOpenActivity: (activityId: string) => void;
  onOpenActivities: () => void;
}

export function UpNext({
  dashboard,
  activities,
  now,
  className,
  onOpenActivity,
  onOpenActivities,
}: UpNextProps) {
  const { guildId } = dashboard.character;
  return (
    <HomeSection
      title="Up next"
      onOpen={guildId === null ? undefined : onOpenActivities}
      className={className}
    >
      {guildId === null ? (
        <Empty title="Play with a guild">
          Raid sign-ups, loot rolls and attendance appear here once you are in a guild.
        </Empty>
      ) : activities.length === 0 ? (
        <Empty title="Nothing else scheduled" />
      ) : (
        <Panel>
          {activities.slice(0, UP_NEXT_LIMIT).map((activity) => (
            <ActivityRow
              key={activity.id}
              activity={activity}
              now={now}
              selected={false}
              onOpen={onOpenActivity}
            />
          ))}
        </Panel>
      )}
    </HomeSection>
  );
}
