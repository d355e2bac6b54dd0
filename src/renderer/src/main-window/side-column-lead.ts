import type { Aion2ScheduleCategoryId } from '@/lib/aion2-schedules/categories';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import { DAY_MS } from '@/shared/clock';
import {
  type DashboardActivity,
  featuredActivity,
  formatCountdown,
  isCancelled,
  isLiveActivity,
} from '../player/dashboard-utils';
import type { EventTimerChip } from '../timers/event-timer-chip';
import { EVENT_NAMES } from '../timers/event-timer-texts';
import { eventCountdown } from '../today/reset-countdowns';

/** The one thing that comes next. */
export interface Lead {
  eyebrow: string;
  title: string;
  when: string;
  whenLabel: string;
  onOpen?: () => void;
}

/** The events of the game that are worth the top of the column. */
export const LEAD_EVENTS: readonly Aion2ScheduleCategoryId[] = ['bosses', 'rift', 'shugo'];

/** Earliest first; an activity without a start is never to come, and neither is a cancelled one. */
export function laterActivities(activities: readonly DashboardActivity[], now: number) {
  return activities
    .filter((activity) => activity.scheduledAt > now && !isCancelled(activity))
    .toSorted((one, other) => one.scheduledAt - other.scheduledAt);
}

export function nextActivity(
  activities: readonly DashboardActivity[],
  now: number,
): DashboardActivity | null {
  const dated = activities.filter(({ scheduledAt }) => scheduledAt > 0);
  return featuredActivity(dated, now) ?? laterActivities(dated, now)[0] ?? null;
}

/** What runs comes first, then what is about to, then whatever the schedule names first. */
export function soonestEvent(chips: readonly EventTimerChip[]): EventTimerChip | null {
  return chips.find(isRunning) ?? chips.find(({ state }) => state === 'soon') ?? chips[0] ?? null;
}

function isRunning({ state }: EventTimerChip) {
  return state === 'live' || state === 'opened';
}

export function eventLead(chip: EventTimerChip, region: Aion2ScheduleRegion, now: number): Lead {
  const { title } = EVENT_NAMES[chip.event];
  return isRunning(chip)
    ? { eyebrow: 'Happening now', title, when: chip.clock, whenLabel: 'left' }
    : {
        eyebrow: 'Next event',
        title,
        when: eventCountdown(chip, region, now),
        whenLabel: 'until it starts',
      };
}

function activityLead(activity: DashboardActivity, now: number): Lead {
  const title = activity.name;
  return isLiveActivity(activity, now)
    ? { eyebrow: 'Happening now', title, when: 'Live', whenLabel: 'join your party' }
    : {
        eyebrow: 'Next activity',
        title,
        when: formatCountdown(activity.scheduledAt - now),
        whenLabel: 'until it starts',
      };
}

interface LeadInput {
  activity: DashboardActivity | null;
  event: EventTimerChip | null;
  region: Aion2ScheduleRegion;
  now: number;
  onOpenActivity: (activityId: string) => void;
}

/** A guild's activity of the next day goes before any event of the game. */
export function leadOf({ activity, event, region, now, onOpenActivity }: LeadInput): Lead | null {
  if (activity && (!event || activity.scheduledAt - now < DAY_MS)) {
    return { ...activityLead(activity, now), onOpen: () => onOpenActivity(activity.id) };
  }
  return event && eventLead(event, region, now);
}
