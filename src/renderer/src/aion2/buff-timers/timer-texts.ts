import { counted } from '../../ui/counted';
import type { TimerTileContent } from './shown-timers';

const MINUTE = 60;
const HOUR = 3600;

const wholeSeconds = (ms: number) => Math.max(Math.ceil(ms / 1000), 0);

/** As short as it can be told: 45, 1:05 or 2h. */
export function clock(ms: number): string {
  const seconds = wholeSeconds(ms);
  if (seconds < MINUTE) return String(seconds);
  if (seconds >= HOUR) return `${Math.floor(seconds / HOUR)}h`;
  return `${Math.floor(seconds / MINUTE)}:${String(seconds % MINUTE).padStart(2, '0')}`;
}

/** The same, for where no icon tells that it is a time. */
export function spokenClock(ms: number): string {
  return wholeSeconds(ms) < MINUTE ? `${clock(ms)} s` : clock(ms);
}

type Timer = Omit<TimerTileContent, 'now' | 'size'>;

export function timeLeft({ until, sample }: Timer, now: number): number | null {
  return sample || until === null ? null : until - now;
}

/** How much of the timer has run out, in percent. */
export function drainedPercent(until: number, lengthMs: number | null, now: number): number {
  if (!lengthMs) return 0;
  return Math.min(Math.max(100 - ((until - now) / lengthMs) * 100, 0), 100);
}

function whenText(timer: Timer, now: number) {
  const left = timeLeft(timer, now);
  if (left === null) return 'Never ends';
  const effect = timer.tone === 'cooldown' ? 'Ready' : 'Ends';
  return `${timer.charges == null ? effect : 'Next charge'} in ${spokenClock(left)}`;
}

function countText({ charges, stacks = 1 }: Timer) {
  if (charges != null) return `, ${counted(charges, 'charge')} left`;
  return stacks > 1 ? `, ${stacks} stacks` : '';
}

export function timerTip(timer: Timer, now: number): string {
  const { name } = timer.label;
  return timer.sample ? `Sample · ${name}` : `${name}\n${whenText(timer, now)}`;
}

/** What a screen reader tells of the icon. */
export function timerName(timer: Timer, now: number): string {
  const { name } = timer.label;
  if (timer.sample) return `Sample ${name}`;
  return `${name}${countText(timer)}, ${whenText(timer, now).toLowerCase()}`;
}

/** The number in the icon's corner. */
export function timerBadge({ charges, stacks = 1 }: Timer): number | null {
  const count = charges ?? (stacks > 1 ? stacks : 0);
  return count > 0 ? count : null;
}
