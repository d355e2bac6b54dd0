import { useInfiniteQuery } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import type { DefaultFunctionArgs, FunctionReference } from 'convex/server';

type Cursor = string | null;

interface CursorPagesOptions<Args extends DefaultFunctionArgs, Page> {
  queryKey: readonly unknown[];
  query: FunctionReference<'query', 'public', Args & { before?: string }, Page>;
  args: Args;
  enabled?: boolean;
}

/** A record read page by page. What was read stays as it was. */
export function useCursorPages<
  Args extends DefaultFunctionArgs,
  Page extends { nextCursor?: Cursor },
>({ queryKey, query, args, enabled = true }: CursorPagesOptions<Args, Page>) {
  const backend = useConvex();
  const { data, isLoading, isError, hasNextPage, isFetchingNextPage, fetchNextPage } =
    useInfiniteQuery({
      queryKey: ['vantor', 'cursor-pages', ...queryKey, args],
      enabled,
      initialPageParam: null as Cursor,
      queryFn: ({ pageParam }): Promise<Page> =>
        backend.query(
          query as FunctionReference<'query', 'public', DefaultFunctionArgs, Page>,
          pageParam === null ? args : { ...args, before: pageParam },
        ),
      getNextPageParam: ({ nextCursor }) => nextCursor ?? null,
    });
  return {
    pages: data?.pages ?? [],
    isLoading,
    isError,
    hasMore: hasNextPage,
    loadingMore: isFetchingNextPage,
    loadMore: () => void fetchNextPage(),
  };
}
