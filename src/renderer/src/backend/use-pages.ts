import type { InfiniteData } from '@tanstack/react-query';
import { ConvexError } from 'convex/values';
import { useMemo, useState } from 'react';
import type { Page } from '@/shared/readers';
import type { Question } from './door';
import type { Answer } from './use-answer';
import { type Cursor, useConvexCursorInfiniteQuery } from './use-convex-infinite-query';
import { useOffline } from './use-offline';

interface Place {
  paginationOpts: { cursor: Cursor; numItems: number };
}

type RowOf<Part> = Part extends Page<infer Row> ? Row : never;

interface PagesOptions<Row> {
  /** Rows on a page. */
  size: number;
  /** Rows on the first page, where it has another number of them. */
  firstSize?: number;
  /** A row that moved while the list was read may come twice. */
  idOf: (row: Row) => string;
  /** Keeps the former rows, as `stale`, whichever of the arguments changes, and also when offline. */
  keepFormer?: boolean;
}

/** Which list it is. An argument `now` is the time: the list goes on with it, and isn't another one. */
const listOf = (args: object | null) =>
  JSON.stringify(args, (name, value) => (name === 'now' ? undefined : value));

/**
 * A long list, page by page, as the backend has it now and from then on. While only its search,
 * order or filter changes, the former rows stay, as `stale`.
 */
export function usePages<Args extends Place, Part extends Page<unknown>>(
  question: Question<Args, Part>,
  args: NoInfer<Omit<Args, keyof Place>> | null,
  { size, firstSize = size, idOf, keepFormer = false }: PagesOptions<RowOf<Part>>,
) {
  const asked = listOf(args);
  const list = useConvexCursorInfiniteQuery({
    query: question.name,
    queryKey: ['pages', question.name, asked],
    enabled: args !== null,
    initialPageParam: null as Cursor,
    getPageArgs: (cursor) => ({
      ...args,
      paginationOpts: { cursor, numItems: cursor === null ? firstSize : size },
    }),
    getNextPageParam: (page: unknown) => question.read(page).next,
    placeholderData: keepFormer ? (former) => former : undefined,
  });
  // Read here and now: a component is only drawn again for what it has read of a query.
  const { data, error, isError, isPlaceholderData, hasNextPage, isFetchingNextPage } = list;
  const { isFetchNextPageError, fetchNextPage, refetch } = list;

  const pages = useMemo(
    () => (data as InfiniteData<unknown> | undefined)?.pages.map((page) => question.read(page)),
    [data, question],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: what a row's id is never changes
  const rows = useMemo(() => {
    const all = pages?.flatMap((page) => page.rows as RowOf<Part>[]);
    return all && [...new Map(all.map((row) => [idOf(row), row])).values()];
  }, [pages]);

  // Until another list is there, the former one stays on screen, and stays what it was.
  const [shown, setShown] = useState(asked);
  if (!isPlaceholderData && shown !== asked) setShown(asked);

  const waiting = data === undefined || isPlaceholderData || isFetchingNextPage;
  const offline = useOffline(args !== null && waiting);
  // Of a former list without rows there is nothing to keep. One that stays for as long as there is no
  // connection would pass for the one that was asked for.
  const outdated = isPlaceholderData && (!rows?.length || (offline && !keepFormer));
  const refused = error instanceof ConvexError;
  const known = args !== null && rows !== undefined && !outdated && !refused;
  const failed = isError || offline;
  const retry = () => void refetch();
  const answer: Answer<RowOf<Part>[]> = known
    ? { known, value: rows, stale: isPlaceholderData || (isError && !isFetchNextPageError) }
    : { known: false, failed, cause: error, retry };
  return {
    ...answer,
    /** Something of the list couldn't be read, which may be only its next page. */
    failed,
    /** Also while the rows stay that were known before a failure. */
    retry,
    /** The first page, which may say more than its rows. */
    first: pages?.[0],
    /** Which list the rows are of, for `useShownEntry`. */
    list: shown,
    /** Another one is on its way. */
    updating: isPlaceholderData && !offline,
    hasMore: hasNextPage && !isPlaceholderData,
    loadingMore: isFetchingNextPage && !offline,
    /** The next page couldn't be read, which makes those before it no older. */
    moreFailed: isFetchNextPageError || (isFetchingNextPage && offline),
    loadMore: () => void fetchNextPage(),
  };
}
