import type { GameFeatures } from '@/shared/overlay/overlay';
import { activityDayAndTime, type DashboardActivity } from '../player/dashboard-utils';
import type { PlayerDashboard } from '../player/use-player-dashboard';
import { eventTimerChips } from '../timers/event-timer-chip';
import { useAllowanceBoard } from '../today/allowance-board';
import { ResetCountdowns } from '../today/reset-countdowns';
import { cn } from '../ui/cn';
import { useNow } from '../ui/hooks/use-now';
import { Section } from '../ui/section';
import aion2Art from './art/aion-2.svg';
import wowForeverArt from './art/wow-forever.svg';
import {
  LEAD_EVENTS,
  type Lead,
  laterActivities,
  leadOf,
  nextActivity,
  soonestEvent,
} from './side-column-lead';

export const GAME_ART: Readonly<Partial<Record<string, string>>> = {
  'aion-2': aion2Art,
  'wow-forever': wowForeverArt,
};

const LIFTED = 'bv-card overflow-hidden rounded-2xl';
const COMING_UP_LIMIT = 4;

interface SideColumnProps {
  /** The followed one, known before its dashboard. */
  character: PlayerDashboard['character'] | null;
  dashboard: PlayerDashboard | null;
  /** All that the guild has ahead. */
  ahead: readonly DashboardActivity[];
  features: Pick<GameFeatures, 'allowances' | 'eventTimers'>;
  /** False where the place itself shows the reset countdowns. */
  timersShown: boolean;
  /** The home page invites to the guild already. */
  guildPrompted: boolean;
  onOpenActivity: (activityId: string) => void;
}

export function SideColumn({
  character,
  dashboard,
  ahead,
  features,
  timersShown,
  guildPrompted,
  onOpenActivity,
}: SideColumnProps) {
  const now = useNow();
  const { region } = useAllowanceBoard(features.allowances);

  const activities = dashboard?.activities ?? [];
  // The few of the dashboard may all be called off, and the guild still have more.
  const activity = nextActivity(activities, now) ?? (dashboard && nextActivity(ahead, now));
  const event = features.eventTimers
    ? soonestEvent(eventTimerChips(LEAD_EVENTS, region, now))
    : null;
  const comingUp = laterActivities(activities, now).filter(({ id }) => id !== activity?.id);

  /** Nothing for as long as nobody can tell. */
  function fallback() {
    if (character && !character.guildId && !guildPrompted) {
      return 'Guild activities show up here once you are in a guild.';
    }
    return dashboard && 'Nothing is scheduled.';
  }

  return (
    <aside
      aria-label="What's next"
      className="flex w-[432px] shrink-0 flex-col gap-4 overflow-y-auto px-4 pt-6 pb-6 [scrollbar-width:none]"
    >
      <FeaturePanel
        art={GAME_ART[character?.gameSlug ?? ''] ?? null}
        lead={leadOf({ activity, event, region, now, onOpenActivity })}
        fallback={fallback()}
      />
      {features.eventTimers && timersShown && <ResetCountdowns region={region} />}
      {!features.eventTimers && comingUp.length > 0 && (
        <ComingUp
          activities={comingUp.slice(0, COMING_UP_LIMIT)}
          now={now}
          onOpenActivity={onOpenActivity}
        />
      )}
    </aside>
  );
}

interface FeaturePanelProps {
  art: string | null;
  lead: Lead | null;
  /** Without a lead. */
  fallback: string | null;
}

export function FeaturePanel({ art, lead, fallback }: FeaturePanelProps) {
  if (!art && !lead && !fallback) return null;
  const content = (
    <>
      {art && (
        <span
          aria-hidden
          className="block aspect-16/10 w-full bg-center bg-cover brightness-90 saturate-90"
          style={{ backgroundImage: `url("${art}")` }}
        />
      )}
      {lead && <Caption lead={lead} />}
      {!lead && fallback && <span className="block p-4 text-muted">{fallback}</span>}
    </>
  );
  if (!lead?.onOpen) return <div className={cn(LIFTED, 'shrink-0')}>{content}</div>;
  return (
    <button
      type="button"
      className={cn(
        LIFTED,
        'block w-full shrink-0 text-left transition-[filter] hover:brightness-110',
      )}
      onClick={lead.onOpen}
    >
      {content}
    </button>
  );
}

function Caption({ lead: { eyebrow, title, when, whenLabel } }: { lead: Lead }) {
  return (
    <span className="flex items-center gap-4 p-4">
      <span className="min-w-0 flex-1">
        <span className="block truncate text-faint text-xs">{eyebrow}</span>
        <span className="block truncate font-semibold text-lg">{title}</span>
      </span>
      <span className="shrink-0 text-right">
        <span className="block font-semibold text-xl tabular-nums">{when}</span>
        <span className="block text-faint text-xs">{whenLabel}</span>
      </span>
    </span>
  );
}

interface ComingUpProps {
  activities: readonly DashboardActivity[];
  now: number;
  onOpenActivity: (activityId: string) => void;
}

export function ComingUp({ activities, now, onOpenActivity }: ComingUpProps) {
  return (
    <Section title="Coming up">
      {activities.map(({ id, name, scheduledAt }) => (
        <button
          key={id}
          type="button"
          className="flex w-full items-center justify-between gap-3 px-4 py-2.5 text-left -outline-offset-2 transition-colors hover:bg-control-hover/60"
          onClick={() => onOpenActivity(id)}
        >
          <span className="truncate font-medium">{name}</span>
          <span className="shrink-0 text-muted text-xs tabular-nums">
            {activityDayAndTime(scheduledAt, now)}
          </span>
        </button>
      ))}
    </Section>
  );
}
