import { gradeTones, itemGradeClass } from '@/lib/item-database/item-grades';
import { ownEntry } from '@/lib/own-entry';
import { wordLabel } from '@/lib/words';
import type { Auction, LootItem, LootKind, LootRecord } from '../backend/functions/loot';
import type { Tone } from '../ui/status-badge';
import { calendarDateTime } from '../ui/time';

export const KIND_LABELS: Readonly<Record<LootKind, string>> = {
  auction: 'Auction',
  roll: 'Loot roll',
};

type Badge = Readonly<{ tone: Tone; label: string }>;

export const LIFECYCLE_BADGES: Readonly<Record<string, Badge>> = {
  upcoming: { tone: 'info', label: 'Upcoming' },
  live: { tone: 'success', label: 'Live' },
  resolving: { tone: 'warning', label: 'Resolving' },
  awaiting_distribution: { tone: 'info', label: 'Awaiting distribution' },
  distributed: { tone: 'neutral', label: 'Distributed' },
  cancelled: { tone: 'destructive', label: 'Cancelled' },
  no_winner: { tone: 'neutral', label: 'No winner' },
  terminal: { tone: 'neutral', label: 'Closed' },
};

export const ACTION_LABELS: Readonly<Record<string, string>> = {
  place_bid: 'Place a bid',
  manage_bid: 'Manage your bid',
  submit_roll: 'Roll',
  view_details: 'View details',
  view_result: 'View result',
};

export const participationLabel = wordLabel;

/** A word that the app doesn't know yet stands for itself. */
export function lifecycleBadge(lifecycle: string): Badge {
  const label = participationLabel(lifecycle);
  return ownEntry(LIFECYCLE_BADGES, lifecycle) ?? { tone: 'neutral', label };
}

export function actionLabel(action: string): string {
  return ownEntry(ACTION_LABELS, action) ?? participationLabel(action);
}

/** The colour in which players know an item of this grade from their game. */
export function gradeClass({ grade }: Pick<LootItem, 'grade'>, game: string | null | undefined) {
  const known = Object.values(gradeTones).find(({ label }) => game === 'aion-2' && label === grade);
  return known?.text ?? itemGradeClass(grade?.toLowerCase(), game);
}

type Window = Pick<LootRecord, 'lifecycle' | 'opensAt' | 'closesAt'>;

/** The backend may still call a record live when its time is over. */
export function isOpenForActing({ lifecycle, opensAt, closesAt }: Window, now: number): boolean {
  return lifecycle === 'live' && opensAt <= now && now < closesAt;
}

/** When it closes or did; null for what has ended before its time. */
export function closingText({ lifecycle, closesAt }: Window, now: number): string | null {
  if (closesAt <= now) return `Closed ${calendarDateTime(closesAt)}`;
  return lifecycle === 'live' ? `Closes ${calendarDateTime(closesAt)}` : null;
}

export function minimumBid(
  { minimumBids, startingBid }: Pick<Auction, 'minimumBids' | 'startingBid'>,
  tierId: string | null,
): number {
  return minimumBids.find((minimum) => minimum.tierId === tierId)?.amount ?? startingBid;
}
