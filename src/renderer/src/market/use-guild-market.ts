import { useQueries, useQuery } from '@tanstack/react-query';
import { market_actionfailed2 } from 'generated/messages';
import { useState } from 'react';
import { copiedMarketCode, type MarketImport } from '@/lib/guild-market/import';
import { itemGradeClass } from '@/lib/item-database/item-grades';
import { type BoardView, type MarketOffer, market } from '../backend/functions/market';
import { useAnswer } from '../backend/use-answer';
import { useOrder } from '../backend/use-order';
import { usePages } from '../backend/use-pages';
import { useMinuteNow } from '../ui/hooks/use-minute-now';
import { itemImagesQuery } from './item-images';
import { importedItem, isOpenOffer, offerStatusText, offerTimeLeft } from './market-offers';
import { settleOffer } from './offer-draft';

export const GAME = 'wow-forever';
export const PAGE_SIZE = 30;
const CLIPBOARD_MS = 3000;

export interface CopiedItemCode {
  code: string;
  item: MarketImport;
}

interface Operation {
  offer: MarketOffer;
  operation: 'interest' | 'delivered' | 'withdrawn';
}

interface Board {
  guildId: string;
  characterId: string;
}

/** One operation at a time on all of a board. */
function useOfferAction(board: Board) {
  const options = {
    about: `trade board of ${board.characterId}`,
    otherwise: market_actionfailed2(),
  };
  const interest = useOrder(market.setInterest, options);
  const closing = useOrder(market.close, options);
  /** The latest one that was acted on, which may have left the board. */
  const [offer, setOffer] = useState<MarketOffer | null>(null);
  const text = interest.failure ?? closing.failure;

  return {
    pending: interest.busy,
    failure: offer && text ? { text, offer } : null,
    /** Tells whether it was done. */
    run({ offer: next, operation }: Operation): Promise<boolean> {
      setOffer(next);
      const call = { ...board, listingId: next._id };
      if (operation === 'interest') {
        return interest.run({ ...call, interested: !next.interested });
      }
      settleOffer(next);
      return closing.run({ ...call, status: operation });
    },
    /** Forgets a failure; what still runs goes on, and may yet fail. */
    reset() {
      if (!interest.busy) setOffer(null);
    },
  };
}

interface GuildMarketOptions extends Board {
  search: string;
  status: BoardView;
  /** Looks out for item codes on the clipboard. */
  detectCopiedCode?: boolean;
  readClipboard: () => Promise<string>;
}

export type TradeBoardModel = ReturnType<typeof useGuildMarket>;

/** A guild's trade board as one of its characters sees it. */
export function useGuildMarket({
  search,
  status,
  detectCopiedCode = false,
  readClipboard,
  ...board
}: GuildMarketOptions) {
  const now = useMinuteNow();
  const access = useAnswer(market.access, board).value;
  const characterName = access?.characterName ?? '';
  const offers = usePages(
    market.offers,
    { ...board, search, status, now },
    { size: PAGE_SIZE, idOf: ({ _id }) => _id },
  );
  const rows = offers.value ?? [];

  const [dismissed, setDismissed] = useState<readonly string[]>([]);
  const watching = detectCopiedCode && access?.canPublish === true;
  const clipboard = useQuery({
    queryKey: ['guild-market-copied-code', characterName],
    enabled: watching,
    refetchInterval: CLIPBOARD_MS,
    refetchOnWindowFocus: 'always',
    retry: false,
    async queryFn(): Promise<CopiedItemCode | null> {
      try {
        const text = await readClipboard();
        const item = importedItem(text, characterName);
        return { code: copiedMarketCode(text) ?? text, item };
      } catch {
        return null;
      }
    },
  });
  const copied = (watching && clipboard.data) || null;
  const isKnown = ({ code, item }: CopiedItemCode) =>
    dismissed.includes(code) ||
    rows.some((row) => row.mine && row.status === 'available' && row.itemLink === item.itemLink);
  const copiedCode = copied && !isKnown(copied) ? copied : null;

  const pictured = Array.from({ length: Math.ceil(rows.length / PAGE_SIZE) }, (_, page) =>
    rows.slice(page * PAGE_SIZE, (page + 1) * PAGE_SIZE).map(({ itemId }) => itemId),
  );
  if (copiedCode) pictured.push([copiedCode.item.itemId]);
  const pictures = pictured.map((itemIds) => itemImagesQuery(itemIds, GAME));
  const images = useQueries({
    // Two pages with the same items need the same pictures.
    queries: [...new Map(pictures.map((query) => [`${query.queryKey}`, query])).values()],
    combine: (answers) =>
      new Map(answers.flatMap(({ data }) => data ?? []).map((image) => [image.itemKey, image])),
  });

  return {
    access,
    characterName,
    offers,
    rows,
    copiedCode,
    action: useOfferAction(board),
    dismissCode: (code: string) => setDismissed((codes) => [...codes, code]),
    itemIcon: (itemId: number) => images.get(`${itemId}`)?.icon,
    rarityClass: (itemId: number) => itemGradeClass(images.get(`${itemId}`)?.rarity, GAME),
    isOpen: (offer: MarketOffer) => isOpenOffer(offer, now),
    timeLeft: (offer: MarketOffer) => offerTimeLeft(offer, now),
    statusText: (offer: MarketOffer) => offerStatusText(offer, now),
  };
}
