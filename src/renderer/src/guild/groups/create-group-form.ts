import { ownEntry } from '@/lib/own-entry';
import { capitalized } from '@/lib/words';
import { HOUR_MS, MINUTE_MS } from '@/shared/clock';
import type { LfgActivity, LfgRole } from '../../backend/functions/guild-panel';
import { fieldTime } from '../../ui/field-time';

export const MIN_SIZE = 2;
export const MAX_SIZE = 40;
const USUAL_SIZE = 5;

const HALF_HOUR_MS = HOUR_MS / 2;
/** How far ahead a group may start. */
export const MAX_AHEAD_MS = 30 * 24 * HOUR_MS;

const CATEGORY_LABELS: Readonly<Record<string, string>> = {
  dungeons: 'Dungeons',
  raids: 'Raids',
  pvp: 'PvP',
  adventuring: 'Adventuring',
};

export const STARTS = [
  { value: 'now', label: 'Now' },
  { value: '30', label: '30 min' },
  { value: '60', label: '1 hour' },
  { value: 'later', label: 'Later' },
] as const;

type Start = (typeof STARTS)[number]['value'];

/** How many of each role a group wants. */
export type RoleSplit = Readonly<Record<string, number>>;

export interface GroupDraft {
  activityId: string | null;
  title: string;
  note: string;
  /** Null while it follows the activity. */
  size: number | null;
  /** Null while it follows the size. */
  split: RoleSplit | null;
  start: Start;
  /** The value of a date-and-time field. */
  later: string;
}

export function categoryLabel(category: string): string {
  return ownEntry(CATEGORY_LABELS, category) ?? capitalized(category);
}

/** In the order in which the categories first appear. */
export function activitiesByCategory(
  activities: readonly LfgActivity[],
): [category: string, activities: LfgActivity[]][] {
  const groups = new Map<string, LfgActivity[]>();
  for (const activity of activities) {
    groups.set(activity.category, [...(groups.get(activity.category) ?? []), activity]);
  }
  return [...groups];
}

export function defaultRoles(size: number, roles: readonly LfgRole[]): RoleSplit {
  const tanks = Math.min(size, Math.max(1, Math.round(size / 10)));
  const healers = Math.min(size - tanks, Math.max(1, Math.floor(size / 4)));
  const fixed = new Map([
    ['tank', tanks],
    ['healer', healers],
  ]);
  const taken = roles.reduce((sum, { key }) => sum + (fixed.get(key) ?? 0), 0);
  fixed.set('dps', Math.max(0, size - taken));
  return Object.fromEntries(roles.map(({ key }) => [key, fixed.get(key) ?? 0]));
}

/** This evening at eight, or in some two hours when that is too soon. */
export function defaultLater(now: number): number {
  const tonight = new Date(now).setHours(20, 0, 0, 0);
  if (tonight - now >= HOUR_MS) return tonight;
  return Math.ceil((now + 2 * HOUR_MS) / HALF_HOUR_MS) * HALF_HOUR_MS;
}

/** What a draft comes to on the board as it is now, and what still keeps it from being posted. */
export function readDraft(
  { activityId, size: chosenSize, split: chosenSplit, start, later }: GroupDraft,
  { activities, roles }: { activities: readonly LfgActivity[]; roles: readonly LfgRole[] },
  now: number,
) {
  const activity = activities.find(({ id }) => id === activityId) ?? null;
  const size = chosenSize ?? activity?.size ?? USUAL_SIZE;
  const sizeFits = Number.isInteger(size) && size >= MIN_SIZE && size <= MAX_SIZE;
  const split = chosenSplit ?? defaultRoles(sizeFits ? size : USUAL_SIZE, roles);
  const seats = Object.values(split).reduce((sum, count) => sum + count, 0);
  const laterTime = fieldTime(later);

  function problem() {
    if (!activity) return 'Pick an activity.';
    if (!sizeFits) return `Pick a group size from ${MIN_SIZE} to ${MAX_SIZE}.`;
    if (seats > size) return `Roles add up to ${seats} of ${size} seats.`;
    const reachable = laterTime !== null && laterTime >= now && laterTime <= now + MAX_AHEAD_MS;
    return start === 'later' && !reachable ? 'Pick a start time in the next 30 days.' : null;
  }

  /** When the group starts if it is posted at a time; nothing for right away. */
  function startTime(posted: number) {
    if (start === 'now') return undefined;
    return start === 'later' ? (laterTime ?? undefined) : posted + Number(start) * MINUTE_MS;
  }
  return { activity, size, split, seats, problem: problem(), startTime };
}
