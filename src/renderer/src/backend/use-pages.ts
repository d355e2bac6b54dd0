import type { InfiniteData } from '@tanstack/react-query';
import { ConvexError } from 'convex/values';
import { useMemo } from 'react';
import type { Question } from './door';
import type { Page } from './readers';
import type { Answer } from './use-answer';
import { type Cursor, useConvexCursorInfiniteQuery } from './use-convex-infinite-query';

interface Place {
  paginationOpts: { cursor: Cursor; numItems: number };
}

interface PagesOptions<Row> {
  /** Rows on a page. */
  size: number;
  /** A row that moved while the list was read may come twice. */
  idOf: (row: Row) => string;
}

/**
 * A long list, page by page, as the backend has it now and from then on. While only its search,
 * order or filter changes, the former rows stay, as `stale`.
 */
export function usePages<Args extends Place, Row>(
  question: Question<Args, Page<Row>>,
  args: NoInfer<Omit<Args, keyof Place>> | null,
  { size, idOf }: PagesOptions<Row>,
) {
  const list = useConvexCursorInfiniteQuery({
    query: question.name,
    queryKey: ['pages', question.name, args],
    enabled: args !== null,
    initialPageParam: null as Cursor,
    getPageArgs: (cursor) => ({ ...args, paginationOpts: { cursor, numItems: size } }),
    getNextPageParam: (page: unknown) => question.read(page).next,
  });
  // Read here and now: a component is only drawn again for what it has read of a query.
  const { data, error, isError, isPlaceholderData, hasNextPage, isFetchingNextPage } = list;
  const { fetchNextPage, refetch } = list;

  // biome-ignore lint/correctness/useExhaustiveDependencies: what a row's id is never changes
  const rows = useMemo(() => {
    const pages = (data as InfiniteData<unknown> | undefined)?.pages;
    const all = pages?.flatMap((page) => question.read(page).rows);
    return all && [...new Map(all.map((row) => [idOf(row), row])).values()];
  }, [data, question]);

  const known = args !== null && rows !== undefined && !(error instanceof ConvexError);
  const answer: Answer<Row[]> = known
    ? { known, value: rows, stale: isError || isPlaceholderData }
    : { known: false, failed: isError, cause: error, retry: () => void refetch() };
  return {
    ...answer,
    hasMore: hasNextPage && !isPlaceholderData,
    loadingMore: isFetchingNextPage,
    loadMore: () => void fetchNextPage(),
  };
}
