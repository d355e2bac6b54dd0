/*
 * Turns one window of an event and the present time into the tone and texts of a countdown. The
 * phase decides which moment is counted down to: the start, the end of entry or the end of the
 * window.
 */
import {
  type Aion2EventId,
  type Aion2EventWindow,
  aion2EventPhase,
  RIFT_ENTRY_MS,
} from '@/shared/aion2-schedules/schedule';
import { countdownClock } from './event-timer-chip';
import { formatTimerDuration } from './event-timer-texts';
import type { TimerTone } from './timer-parts';

export interface OccurrenceCountdown {
  tone: TimerTone;
  status: string;
  caption: string;
  clock: string;
  /** The same in the row of a list. */
  label: string;
}

export function occurrenceCountdown(
  event: Aion2EventId,
  window: Aion2EventWindow,
  now: number,
): OccurrenceCountdown {
  // A window without an end is taken to end at its start.
  const { start, end = start } = window;
  // Clock and label come from the same `left`, so they can't disagree.
  function until(moment: number, tone: TimerTone, status: string, caption: string, verb: string) {
    const left = moment - now;
    const label = `${verb} ${formatTimerDuration(left)}`;
    return { tone, status, caption, clock: countdownClock(left), label };
  }
  switch (aion2EventPhase(event, window, now)) {
    case 'upcoming':
      return until(start, 'upcoming', 'Next up', 'Starts in', 'in');
    case 'portal-open':
      return until(start + RIFT_ENTRY_MS, 'live', 'Open now', 'Entry closes in', 'entry closes in');
    case 'active':
      return until(end, 'live', 'Live now', 'Ends in', 'ends in');
    case 'portal-closed':
      return until(end, 'closed', 'Entry closed', 'Ends in', 'ends in');
  }
}
