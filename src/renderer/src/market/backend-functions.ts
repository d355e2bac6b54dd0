import { makeFunctionReference } from 'convex/server';
import type { z } from 'zod';
import type { marketItem, marketTerms } from '@/lib/guild-market/import';
import type { InterestedMember, MarketOffer } from './market-offers';

type Character = { guildId: string; characterId: string };
type PageArgs = { paginationOpts: { cursor: string | null; numItems: number } };
type Page<Row> = { page: Row[]; isDone: boolean; continueCursor: string };

export interface TradeBoardAccess {
  /** Only what this character copied can be offered. */
  characterName: string;
  canPublish: boolean;
}

/** Whose offers are listed. */
export type BoardView = 'available' | 'mine';

export const boardAccess = makeFunctionReference<'query', Character, TradeBoardAccess>(
  'guildMarket/listings:access',
);

export const listOffers = makeFunctionReference<
  'query',
  Character & PageArgs & { search: string; status: BoardView; now: number },
  Page<MarketOffer>
>('guildMarket/listings:list');

export const listInterests = makeFunctionReference<
  'query',
  PageArgs & { guildId: string; listingId: string },
  Page<InterestedMember>
>('guildMarket/listings:interests');

type OfferCall = Character & { listingId: string };

export const setInterest = makeFunctionReference<'mutation', OfferCall & { interested: boolean }>(
  'guildMarket/listings:setInterest',
);

export const closeOffer = makeFunctionReference<
  'mutation',
  OfferCall & { status: 'delivered' | 'withdrawn' }
>('guildMarket/listings:close');

export const publishOffer = makeFunctionReference<
  'mutation',
  Character &
    z.output<typeof marketItem> &
    z.output<typeof marketTerms> & { sourceCharacterName: string; requestId: string }
>('guildMarket/listings:publish');
