import { keepPreviousData, useInfiniteQuery } from '@tanstack/react-query';
import { ask, type Question } from '../backend/door';
import { READ_AFTER_ORDERS } from '../backend/order-calls';
import { retryUnlessRefused, useAnswerOf } from '../backend/use-answer';
import { useOffline } from '../backend/use-offline';

type Cursor = string | null;

const RETRY_MS = 30_000;

/**
 * A record read page by page; what was read stays as it was. While another range or filter is read,
 * the former pages stay, as `stale`.
 */
export function useCursorPages<
  Args extends { before?: string },
  Part extends { nextCursor: Cursor },
>(question: Question<Args, Part>, args: NoInfer<Omit<Args, 'before'>>) {
  const offline = useOffline(true);
  const list = useInfiniteQuery({
    queryKey: ['cursor-pages', question.name, args],
    initialPageParam: null as Cursor,
    queryFn: ({ pageParam: before }) =>
      ask(question, { ...args, ...(before !== null && { before }) } as Args),
    getNextPageParam: ({ nextCursor }) => nextCursor,
    select: ({ pages }) => pages,
    // For as long as there is no connection, they would pass for those that were asked for.
    placeholderData: offline ? undefined : keepPreviousData,
    retry: retryUnlessRefused,
    // Nothing else would tell that it can be read again.
    refetchInterval: ({ state }) => state.status === 'error' && RETRY_MS,
    meta: READ_AFTER_ORDERS,
  });
  return {
    ...useAnswerOf(list),
    hasMore: list.hasNextPage && !list.isPlaceholderData,
    loadingMore: list.isFetchingNextPage && !offline,
    moreFailed: list.isFetchNextPageError || (list.isFetchingNextPage && offline),
    loadMore: () => void list.fetchNextPage(),
  };
}
