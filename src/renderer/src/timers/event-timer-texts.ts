import type { Aion2ScheduleCategoryId } from '@/lib/aion2-schedules/categories';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import type { Aion2EventId, Aion2EventWindow } from '@/shared/aion2-schedules/schedule';
import { daysFromToday } from '../player/dashboard-utils';
import { localFormat } from '../ui/time';

interface EventName {
  /** Where there is little room. */
  chip: string;
  title: string;
}

export const EVENT_NAMES: Readonly<Record<Aion2EventId, EventName>> = {
  'shugo-festival': { chip: 'Shugo', title: 'Shugo Festival' },
  'spacetime-rift': { chip: 'Rift', title: 'Spacetime Rift' },
  'watcher-kaira': { chip: 'Kaira', title: 'Watcher Kaira' },
  'argo-spirit-king': { chip: 'Argo', title: 'Argo, the Spirit King' },
  'artifact-siege': { chip: 'Siege', title: 'Artifact Siege' },
  'siege-bosses': { chip: 'Siege bosses', title: 'Siege Bosses' },
  'guardian-lord-nahma': { chip: 'Nahma', title: 'Guardian Lord Nahma' },
  'daily-reset': { chip: 'Daily', title: 'Daily reset' },
  'weekly-reset': { chip: 'Weekly', title: 'Weekly reset' },
};

export const CATEGORY_LABELS: Readonly<Record<Aion2ScheduleCategoryId, string>> = {
  shugo: 'Shugo',
  rift: 'Rift',
  bosses: 'Bosses',
  resets: 'Resets',
};

export const REGION_LABELS: Readonly<Record<Aion2ScheduleRegion, string>> = {
  nae: 'NA East',
  naw: 'NA West',
  eu: 'Europe',
  la: 'Latin America',
  as: 'Asia',
  kr: 'Korea',
  tw: 'Taiwan',
};

const SECOND_MS = 1000;

export const padded = (part: number) => `${part}`.padStart(2, '0');

/** Never below zero, and rounded up: a countdown reaches zero when the time has come. */
export function countdownParts(milliseconds: number) {
  const total = Math.max(0, Math.ceil(milliseconds / SECOND_MS));
  return {
    days: Math.floor(total / 86_400),
    hours: Math.floor(total / 3600) % 24,
    minutes: Math.floor(total / 60) % 60,
    seconds: total % 60,
  };
}

export function formatTimerDuration(milliseconds: number): string {
  const { days, hours, minutes, seconds } = countdownParts(milliseconds);
  if (days > 0) return `${days}d ${hours}h`;
  if (hours > 0) return `${hours}h ${padded(minutes)}m`;
  return minutes > 0 ? `${minutes}m ${padded(seconds)}s` : `${seconds}s`;
}

const CLOCK = localFormat(undefined, { hour: '2-digit', minute: '2-digit' });
const DAY = localFormat(undefined, {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
});

export function localClockTime(instant: number): string {
  return CLOCK.format(instant);
}

export function localWindowTime({ start, end }: Aion2EventWindow): string {
  return end === undefined
    ? localClockTime(start)
    : `${localClockTime(start)} – ${localClockTime(end)}`;
}

export function localDayLabel(instant: number, now: number): string {
  const days = daysFromToday(instant, now);
  if (days === 0) return 'Today';
  return days === 1 ? 'Tomorrow' : DAY.format(instant);
}
