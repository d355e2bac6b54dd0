import {
  type Aion2ScheduleCategory,
  type Aion2ScheduleCategoryId,
  aion2ScheduleCategories,
} from '@/lib/aion2-schedules/categories';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import {
  type Aion2EventId,
  type Aion2EventWindow,
  aion2EventPhase,
  aion2EventWindows,
  RIFT_ENTRY_MS,
} from '@/shared/aion2-schedules/schedule';
import { MINUTE_MS } from '@/shared/clock';
import { countdownParts, EVENT_NAMES, formatTimerDuration, padded } from './event-timer-texts';

export const SOON_MS = 600_000;

/** The nearest event of a category, in few words. */
export interface EventTimerChip {
  category: Aion2ScheduleCategoryId;
  event: Aion2EventId;
  state: 'upcoming' | 'soon' | 'opened' | 'live';
  /** Beside a picture that names the category. */
  clock: string;
  /** The clock with the event's short name. */
  text: string;
  title: string;
}

/** Shorter than the duration text, and with all its digits: 1:05:09. */
export function countdownClock(milliseconds: number): string {
  const { days, hours, minutes, seconds } = countdownParts(milliseconds);
  if (days > 0) return formatTimerDuration(milliseconds);
  if (hours > 0) return `${hours}:${padded(minutes)}:${padded(seconds)}`;
  return `${minutes}:${padded(seconds)}`;
}

/** Of events that start together, the later one in the list says more: a weekly reset is daily too. */
function nearestEvent(
  { events }: Aion2ScheduleCategory,
  region: Aion2ScheduleRegion,
  now: number,
): { event: Aion2EventId; window: Aion2EventWindow } | undefined {
  return events
    .flatMap((event) =>
      aion2EventWindows(region, event, now, 1).map((window) => ({ event, window })),
    )
    .reverse()
    .sort((one, other) => one.window.start - other.window.start)[0];
}

export function eventTimerChip(
  category: Aion2ScheduleCategory,
  region: Aion2ScheduleRegion,
  now: number,
): EventTimerChip | null {
  const nearest = nearestEvent(category, region, now);
  if (!nearest) return null;
  const { event, window } = nearest;
  const { start, end = start } = window;
  const { chip: name, title } = EVENT_NAMES[event];

  function chip(state: EventTimerChip['state'], clock: string, sentence: string): EventTimerChip {
    const text = `${name} ${clock}`;
    return { category: category.id, event, state, clock, text, title: `${title} ${sentence}` };
  }

  switch (aion2EventPhase(event, window, now)) {
    case 'upcoming': {
      const left = start - now;
      const state = left <= SOON_MS ? 'soon' : 'upcoming';
      return chip(state, countdownClock(left), `in ${formatTimerDuration(left)}`);
    }
    case 'portal-open': {
      const minutes = Math.floor((now - start) / MINUTE_MS);
      const opened = `opened ${minutes > 0 ? `${minutes}m ago` : 'now'}`;
      const entry = formatTimerDuration(start + RIFT_ENTRY_MS - now);
      return chip('opened', opened, `${opened}, entry closes in ${entry}`);
    }
    default: {
      const left = countdownClock(end - now);
      return chip('live', left, `live, ${left} left`);
    }
  }
}

/** In the order of the schedule, whatever the order of the ids. */
export function eventTimerChips(
  categories: readonly Aion2ScheduleCategoryId[],
  region: Aion2ScheduleRegion,
  now: number,
): EventTimerChip[] {
  return aion2ScheduleCategories
    .filter(({ id }) => categories.includes(id))
    .flatMap((category) => eventTimerChip(category, region, now) ?? []);
}
