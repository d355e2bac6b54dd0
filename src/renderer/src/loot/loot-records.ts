import { makeFunctionReference } from 'convex/server';
import type { Tone } from '../ui/status-badge';

/** Auctions and loot rolls as the backend describes them for one character. Times are epoch ms. */

export type LootKind = 'auction' | 'roll';

export interface PriorityTier {
  id: string;
  name: string;
  /** Any CSS colour. */
  color: string;
}

export interface LootParticipant {
  character: { id: string; name: string };
  isOwn: boolean;
  tier: PriorityTier | null;
  valuesHidden: boolean;
  value: number | null;
}

export interface LootItem {
  name: string;
  image?: string | null;
  quantity: number;
  grade?: string | null;
  trait?: string | null;
}

interface Participation {
  /** A word of the backend's. Only an "active" bid can be withdrawn. */
  status: string;
  tier: PriorityTier | null;
}

interface LootFields {
  id: string;
  lifecycle: string;
  opensAt: number;
  closesAt: number;
  availableAction: string;
  actionDisabledReason: string | null;
  item: LootItem;
  wishlist: { priority: number } | null;
  participants: LootParticipant[];
  participantsTruncated: boolean;
  priorityTiers: PriorityTier[];
  description?: string | null;
}

export interface Auction extends LootFields {
  myParticipation: (Participation & { bidId: string; amount: number }) | null;
  startingBid: number;
  minimumBids?: { tierId: string; amount: number }[];
  minBidIncrement?: number;
  publicValue: number | null;
  isHighBidder: boolean;
  canUpdateBid: boolean;
  winner: { character: { name: string } | null; value: number | null } | null;
}

export interface LootRoll extends LootFields {
  myParticipation: (Participation & { value: number | null }) | null;
  entryFeeExplanation: string | null;
  entryFeeAmount?: number | null;
  allowMultipleWinners: boolean;
  maxWinners: number | null;
  winners: { character: { name: string }; tier: PriorityTier | null; value: number | null }[];
}

export type LootRecord = ({ kind: 'auction' } & Auction) | ({ kind: 'roll' } & LootRoll);

export type LootDetailAnswer =
  { kind: 'auction'; record: Auction } | { kind: 'roll'; record: LootRoll };

type Member = { guildId: string; characterId: string };

export const getFeed = makeFunctionReference<
  'query',
  Member & { scope: string; limit: number },
  { records: LootRecord[]; hasMore: boolean }
>('nativeLoot:getFeed');

export const getDetail = makeFunctionReference<
  'query',
  Member & { kind: LootKind; id: string },
  LootDetailAnswer
>('nativeLoot:getDetail');

/** Takes the first bid and every later one. */
export const placeBid = makeFunctionReference<
  'mutation',
  Member & { auctionId: string; priorityTierId: string; bidAmount: number }
>('auctions:placeBid');

export const withdrawAuctionBid = makeFunctionReference<
  'mutation',
  Member & { auctionId: string; bidId: string }
>('auctions:withdrawAuctionBid');

export const submitRollOnce = makeFunctionReference<
  'mutation',
  Member & { sessionId: string; priorityTierId: string },
  { rollValue: number; priorityTier: { name: string } }
>('nativeLoot:submitRollOnce');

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

/** A word of the backend's as a text: "outbid_twice" becomes "Outbid twice". */
export function participationLabel(status: string): string {
  const text = status.replaceAll('_', ' ');
  return text.charAt(0).toUpperCase() + text.slice(1);
}

function known<Value>(table: Readonly<Record<string, Value>>, word: string): Value | undefined {
  return Object.hasOwn(table, word) ? table[word] : undefined;
}

/** A word that the app doesn't know yet stands for itself. */
export function lifecycleBadge(lifecycle: string): Badge {
  const label = participationLabel(lifecycle);
  return known(LIFECYCLE_BADGES, lifecycle) ?? { tone: 'neutral', label };
}

export function actionLabel(action: string): string {
  return known(ACTION_LABELS, action) ?? participationLabel(action);
}

type Window = Pick<LootFields, 'lifecycle' | 'opensAt' | 'closesAt'>;

/** The backend may still call a record live when its time is over. */
export function isOpenForActing({ lifecycle, opensAt, closesAt }: Window, now: number): boolean {
  return lifecycle === 'live' && opensAt <= now && now < closesAt;
}

export function minimumBid(
  { minimumBids, startingBid }: Pick<Auction, 'minimumBids' | 'startingBid'>,
  tierId: string | null,
): number {
  return minimumBids?.find((minimum) => minimum.tierId === tierId)?.amount ?? startingBid;
}
