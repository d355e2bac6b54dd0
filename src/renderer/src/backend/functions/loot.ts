import {
  either,
  flag,
  list,
  made,
  maybe,
  maybeWords,
  number,
  oneOf,
  or,
  type Read,
  record,
  text,
} from '@/shared/readers';
import { order, question } from '../door';

/** Auctions and loot rolls as the backend describes them for one character. Times are epoch ms. */

const priorityTier = record({
  id: text,
  name: text,
  /** Any CSS colour. */
  color: or(text, 'gray'),
});
export type PriorityTier = Read<typeof priorityTier>;

const named = record({ name: text });

const participant = record({
  character: record({ id: text, name: text }),
  isOwn: flag,
  tier: maybe(priorityTier),
  valuesHidden: flag,
  value: maybe(number),
});
export type LootParticipant = Read<typeof participant>;

const item = record({
  name: text,
  image: maybeWords,
  quantity: or(number, 1),
  grade: maybeWords,
  trait: maybeWords,
});
export type LootItem = Read<typeof item>;

const fields = {
  id: text,
  lifecycle: text,
  opensAt: number,
  closesAt: number,
  availableAction: or(text, 'view_details'),
  actionDisabledReason: maybeWords,
  item,
  wishlist: maybe(record({ priority: number })),
  participants: list(participant),
  participantsTruncated: flag,
  priorityTiers: list(priorityTier),
  description: maybeWords,
};
/** What the character has bid or rolled. Only an "active" bid can be withdrawn. */
const participation = { status: text, tier: maybe(priorityTier) };

const auction = record({
  ...fields,
  kind: oneOf('auction'),
  myParticipation: maybe(record({ ...participation, bidId: text, amount: number })),
  startingBid: or(number, 0),
  minimumBids: list(record({ tierId: text, amount: number })),
  minBidIncrement: or(number, 0),
  publicValue: maybe(number),
  isHighBidder: flag,
  canUpdateBid: flag,
  winner: maybe(record({ character: named, value: maybe(number) })),
});
export type Auction = Read<typeof auction>;

const roll = record({
  ...fields,
  kind: oneOf('roll'),
  myParticipation: maybe(record({ ...participation, value: maybe(number) })),
  entryFeeExplanation: maybeWords,
  entryFeeAmount: maybe(number),
  allowMultipleWinners: flag,
  maxWinners: maybe(number),
  winners: list(record({ character: named, tier: maybe(priorityTier), value: maybe(number) })),
});
export type LootRoll = Read<typeof roll>;

const lootRecord = either(auction, roll);
export type LootRecord = Read<typeof lootRecord>;
export type LootKind = LootRecord['kind'];

type Member = { guildId: string; characterId: string };

export const loot = {
  feed: question<Member & { scope: string; limit: number }>('nativeLoot:getFeed').answers(
    record({ records: list(lootRecord), hasMore: flag }),
  ),

  detail: question<Member & { kind: LootKind; id: string }>('nativeLoot:getDetail').answers(
    made(record({ kind: text, record: (found) => Object(found) }), ({ kind, record }, at) =>
      lootRecord({ ...record, kind }, at),
    ),
  ),

  /** Takes the first bid and every later one. */
  placeBid: order<Member & { auctionId: string; priorityTierId: string; bidAmount: number }>(
    'auctions:placeBid',
  ),
  withdrawBid: order<Member & { auctionId: string; bidId: string }>('auctions:withdrawAuctionBid'),

  roll: order<Member & { sessionId: string; priorityTierId: string }>(
    'nativeLoot:submitRollOnce',
  ).answers(record({ rollValue: number, priorityTier: named })),
};
