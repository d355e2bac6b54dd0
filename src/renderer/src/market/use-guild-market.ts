import {
  useIsMutating,
  useMutation,
  useQueries,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { useState } from 'react';
import { copiedMarketCode, type MarketImport } from '@/lib/guild-market/import';
import { itemGradeClass } from '@/lib/item-database/item-grades';
import { type ItemImage, itemImagesQuery } from '@/lib/item-database/item-images';
import { useConvexCursorInfiniteQuery } from '../backend/use-convex-infinite-query';
import { useLiveQuery } from '../backend/use-live-query';
import { useMinuteNow } from '../ui/hooks/use-minute-now';
import {
  type BoardView,
  boardAccess,
  closeOffer,
  listInterests,
  listOffers,
  setInterest,
} from './backend-functions';
import {
  importedItem,
  isOpenOffer,
  type MarketOffer,
  offerStatusText,
  offerTimeLeft,
  uniqueRows,
} from './market-offers';

const GAME = 'wow-forever';
const PAGE_SIZE = 30;
const CLIPBOARD_MS = 3000;

export interface CopiedItemCode {
  code: string;
  item: MarketImport;
}

export type OfferOperation = 'interest' | 'delivered' | 'withdrawn';

interface Operation {
  offer: MarketOffer;
  operation: OfferOperation;
}

type Cursor = string | null;
type Pages = { isDone: boolean; continueCursor: string };

const pageOf = (cursor: Cursor) => ({ paginationOpts: { cursor, numItems: PAGE_SIZE } });
const nextCursor = ({ isDone, continueCursor }: Pages) => (isDone ? undefined : continueCursor);

interface Board {
  guildId: string;
  characterId: string;
}

const boardKey = ({ guildId, characterId }: Board) => ['guild-market', { guildId, characterId }];

/** One operation at a time on all of a board, also for a board that is opened anew meanwhile. */
function useOfferAction({ guildId, characterId }: Board) {
  const backend = useConvex();
  const cache = useQueryClient();
  const mutationKey = ['guild-market-operation', guildId, characterId];
  const running = { mutationKey, exact: true };
  const pending = useIsMutating(running) > 0;

  const { mutateAsync, error, variables, reset } = useMutation({
    mutationKey,
    async mutationFn({ offer, operation }: Operation) {
      const call = { guildId, characterId, listingId: offer._id };
      if (operation === 'interest') {
        await backend.mutation(setInterest, { ...call, interested: !offer.interested });
      } else {
        await backend.mutation(closeOffer, { ...call, status: operation });
      }
      // Until the offers are read again, this one looks as if nothing had been done.
      await cache.invalidateQueries({ queryKey: boardKey({ guildId, characterId }) });
    },
  });

  return {
    pending,
    /** With the offer that it is about, which may have left the board. */
    failure: error && variables ? { error, offer: variables.offer } : null,
    /** Tells whether it was done. */
    async run(operation: Operation): Promise<boolean> {
      if (cache.isMutating(running) > 0) return false;
      try {
        await mutateAsync(operation);
        return true;
      } catch {
        return false;
      }
    },
    /** Forgets a failure; what still runs goes on, and may yet fail. */
    reset() {
      if (!pending) reset();
    },
  };
}

/** Two pages with the same items need the same pictures. */
function distinctSets(sets: readonly string[][]) {
  return [...new Map(sets.map((keys) => [[...new Set(keys)].sort().join(), keys])).values()];
}

function mergedImages(answers: { data: ItemImage[] | undefined }[]) {
  const images = answers.flatMap(({ data }) => data ?? []);
  return new Map(images.map((image) => [image.itemKey, image]));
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
  guildId,
  characterId,
  search,
  status,
  detectCopiedCode = false,
  readClipboard,
}: GuildMarketOptions) {
  const board = { guildId, characterId };
  const backend = useConvex();
  const now = useMinuteNow();
  const { data: access } = useLiveQuery(boardAccess, board);
  const characterName = access?.characterName ?? '';

  // The minute is no part of the key: with every new one the list would begin again.
  const offers = useConvexCursorInfiniteQuery({
    query: listOffers,
    queryKey: [...boardKey(board), search, status],
    initialPageParam: null as Cursor,
    getPageArgs: (cursor) => ({ ...board, search, status, now, ...pageOf(cursor) }),
    getNextPageParam: (page) => nextCursor(page),
  });
  const pages = offers.data?.pages ?? [];
  const rows = uniqueRows(pages, ({ _id }) => _id);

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

  const pictured = pages.map(({ page }) => page.map(({ itemId }) => `${itemId}`));
  if (copiedCode) pictured.push([`${copiedCode.item.itemId}`]);
  const images = useQueries({
    queries: distinctSets(pictured).map((itemKeys) => itemImagesQuery(itemKeys, backend, GAME)),
    combine: mergedImages,
  });

  return {
    now,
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

export function useInterestedMembers(guildId: string, listingId: string) {
  const list = useConvexCursorInfiniteQuery({
    query: listInterests,
    queryKey: ['market-interests', guildId, listingId],
    initialPageParam: null as Cursor,
    getPageArgs: (cursor) => ({ guildId, listingId, ...pageOf(cursor) }),
    getNextPageParam: (page) => nextCursor(page),
  });
  return { ...list, members: uniqueRows(list.data?.pages ?? [], ({ id }) => id) };
}
