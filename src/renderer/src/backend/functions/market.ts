import type { MarketItem, MarketTerms } from '@/lib/guild-market/import';
import { flag, number, oneOf, or, pageOf, type Read, record, text } from '@/shared/readers';
import { order, question } from '../door';

/** A guild's trade board. Prices are in copper, times epoch milliseconds. */

const offer = record({
  _id: text,
  /** The seller. */
  characterName: or(text, ''),
  itemId: number,
  itemName: text,
  itemLink: or(text, ''),
  quantity: or(number, 1),
  kind: oneOf('sale', 'trade', 'gift'),
  /** For the whole stack; 0 unless it is for sale. */
  priceCopper: or(number, 0),
  /** What the seller wants in return, when it is a trade. */
  note: or(text, ''),
  /** An offer that has expired is still "available". */
  status: oneOf('available', 'delivered', 'withdrawn'),
  expiresAt: number,
  /** The viewer wants it. */
  interested: flag,
  interestCount: or(number, 0),
  mine: flag,
  /** The viewer may take it off the board although somebody else offers it. */
  canWithdraw: flag,
});
export type MarketOffer = Read<typeof offer>;

/** Whose offers are listed. */
export type BoardView = 'available' | 'mine';

type Character = { guildId: string; characterId: string };
type Place = { paginationOpts: { cursor: string | null; numItems: number } };
type OfOffer = Character & { listingId: string };

export const market = {
  access: question<Character>('guildMarket/listings:access').answers(
    record({
      /** Only what this character copied can be offered. */
      characterName: or(text, ''),
      canPublish: flag,
    }),
  ),

  offers: question<Character & Place & { search: string; status: BoardView; now: number }>(
    'guildMarket/listings:list',
  ).answers(pageOf(offer)),

  /** Who wants an offer. */
  interests: question<Place & { guildId: string; listingId: string }>(
    'guildMarket/listings:interests',
  ).answers(pageOf(record({ id: text, name: text }))),

  setInterest: order<OfOffer & { interested: boolean }>('guildMarket/listings:setInterest'),
  close: order<OfOffer & { status: 'delivered' | 'withdrawn' }>('guildMarket/listings:close'),

  /** The same request id is the same offer. */
  publish: order<
    Character & MarketItem & MarketTerms & { sourceCharacterName: string; requestId: string }
  >('guildMarket/listings:publish'),
};
