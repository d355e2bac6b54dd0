import type { ReactNode } from 'react';
import { capitalized } from '@/lib/words';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import { aion2EventWindows } from '@/shared/aion2-schedules/schedule';
import { Fact } from '../activities/dashboard-facts';
import { armoryRegionLabel } from '../character/armory/armory-labels';
import { formatCountdown } from '../player/dashboard-utils';
import { type EventTimerChip, eventTimerChips } from '../timers/event-timer-chip';
import { EVENT_NAMES, localDayLabel, localWindowTime } from '../timers/event-timer-texts';
import { cn } from '../ui/cn';
import { useNow } from '../ui/hooks/use-now';
import { Section } from '../ui/section';
import { StatusBadge } from '../ui/status-badge';

export function nextReset(
  region: Aion2ScheduleRegion,
  period: 'daily-reset' | 'weekly-reset',
  now: number,
): number | null {
  return aion2EventWindows(region, period, now, 1)[0]?.start ?? null;
}

/** The time until a chip's event starts, or the chip's own clock while it runs. */
export function eventCountdown(
  { event, clock }: EventTimerChip,
  region: Aion2ScheduleRegion,
  now: number,
): string {
  const [next] = aion2EventWindows(region, event, now, 1);
  return next && next.start > now ? formatCountdown(next.start - now) : clock;
}

export function chipCountdown(
  chip: EventTimerChip,
  region: Aion2ScheduleRegion,
  now: number,
): string {
  const { state, clock } = chip;
  if (state === 'live') return `${clock} left`;
  if (state === 'opened') return capitalized(clock);
  return `in ${eventCountdown(chip, region, now)}`;
}

const STATE_CLASS: Record<EventTimerChip['state'], string> = {
  upcoming: 'text-muted',
  soon: 'text-accent-foreground',
  opened: 'text-success-text',
  live: 'text-success-text',
};

interface ResetCountdownsProps {
  region: Aion2ScheduleRegion;
  action?: ReactNode;
}

/** When the allowances of a server region start over, and what happens there until then. */
export function ResetCountdowns({ region, action }: ResetCountdownsProps) {
  const now = useNow();
  return (
    <Section
      title="Resets"
      badge={<StatusBadge>{armoryRegionLabel(region)}</StatusBadge>}
      action={action}
    >
      <dl className="flex divide-x divide-border">
        <ResetFact label="Daily reset" resetsAt={nextReset(region, 'daily-reset', now)} now={now} />
        <ResetFact
          label="Weekly reset"
          resetsAt={nextReset(region, 'weekly-reset', now)}
          now={now}
        />
      </dl>
      <div className="@min-[50rem]/section:flex @min-[50rem]/section:divide-x divide-y @min-[50rem]/section:divide-y-0 divide-border">
        {eventTimerChips(['shugo', 'rift', 'bosses'], region, now).map((chip) => (
          <div
            key={chip.category}
            data-timer-chip={chip.category}
            data-timer-state={chip.state}
            className="flex min-w-0 flex-1 items-center justify-between gap-3 px-4 py-2.5 text-sm"
          >
            <span className="truncate">{EVENT_NAMES[chip.event].title}</span>
            <span className={cn('shrink-0 font-medium tabular-nums', STATE_CLASS[chip.state])}>
              {chipCountdown(chip, region, now)}
            </span>
          </div>
        ))}
      </div>
    </Section>
  );
}

type ResetFactProps = { label: string; resetsAt: number | null; now: number };

function ResetFact({ label, resetsAt, now }: ResetFactProps) {
  if (resetsAt === null) return null;
  return (
    <Fact
      label={label}
      value={formatCountdown(resetsAt - now)}
      hint={`${localDayLabel(resetsAt, now)} · ${localWindowTime({ start: resetsAt })}`}
    />
  );
}
