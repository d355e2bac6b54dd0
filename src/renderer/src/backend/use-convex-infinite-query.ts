import {
  hashKey,
  type InfiniteData,
  keepPreviousData,
  type QueryFunctionContext,
  type QueryKey,
  type UseInfiniteQueryOptions,
  useInfiniteQuery,
} from '@tanstack/react-query';
import type { Watch } from 'convex/react';
import {
  type DefaultFunctionArgs,
  type FunctionReference,
  makeFunctionReference,
} from 'convex/server';
import { ConvexError, convexToJson, jsonToConvex, type Value } from 'convex/values';
import { useEffect, useRef, useState } from 'react';
import { convexFunctionName } from '@/lib/convex-function-reference';
import { backendClient, queryClient } from './page-clients';

/** Arguments that say how a list is cut, searched, sorted or filtered, but not whose list it is. */
export const presentationArguments = [
  'paginationOpts',
  'page',
  'pageSize',
  'perPage',
  'cursor',
  'search',
  'searchQuery',
  'searchText',
  'queryText',
  'searchTerm',
  'sort',
  'sorting',
  'sortKey',
  'sortDirection',
  'sortBy',
  'sortOrder',
  'status',
  'statuses',
  'category',
  'profession',
  'state',
  'classId',
  'checkInMethod',
  'targetTemplateId',
  'combatScope',
  'favoritesOnly',
  'categories',
  'dateFrom',
  'dateTo',
  'counterparty',
  'actor',
  'actionGroup',
  'activityTypes',
  'actorType',
  'displayStatusNow',
  'endAt',
  'endDate',
  'event',
  'from',
  'gearStatus',
  'isBanned',
  'isLeader',
  'isMandatory',
  'isSystemAdmin',
  'lifecycle',
  'limit',
  'month',
  'now',
  'numItems',
  'officerTasksOnly',
  'rangeDays',
  'region',
  'relevantOnly',
  'scheduledAtOrder',
  'season',
  'startDate',
  'subscriptionTier',
  'teamSize',
  'to',
  'trialStatus',
  'unpaidOnly',
  'visibility',
  'lootSystem',
  'neededRole',
  'openTo',
  'role',
  'ruleset',
  'answerFilter',
  'specKey',
] as const;

const PRESENTATION: ReadonlySet<string> = new Set(presentationArguments);

/** A page that was read is watched for so long, until the list itself watches it. */
const HANDOVER_MS = 1000;

export type Cursor = string | null;

function ownershipArguments(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(ownershipArguments);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value)
      .filter(([name]) => !PRESENTATION.has(name))
      .map(([name, inner]) => [name, ownershipArguments(inner)]),
  );
}

/** Equal for two lists that differ only in how they are presented. */
export function convexFilterScope(functionName: string, args: unknown, scopeKey?: unknown) {
  const owner = [functionName, ownershipArguments(args)];
  return hashKey(scopeKey === undefined ? owner : [...owner, scopeKey]);
}

export function isStaleCursorError(error: unknown) {
  if (error instanceof ConvexError && error.data?.paginationError === 'InvalidCursor') return true;
  return error instanceof Error && error.message.includes('InvalidCursor');
}

interface PageRecovery {
  isFirstPage: boolean;
  /** Makes further reads new to the backend, which remembers where a page once ended. */
  renew(): void;
  /** Reads the list again from its first page. */
  restart(): void;
}

/** The cursor of the first page can't be stale itself, so that page is simply read again. */
export async function pageRestartingStaleCursor<Page>(
  read: () => Promise<Page>,
  { isFirstPage, renew, restart }: PageRecovery,
): Promise<Page> {
  try {
    return await read();
  } catch (error) {
    if (!isStaleCursorError(error)) throw error;
    renew();
    if (isFirstPage) return read();
    // The query cache must have seen this read fail before it can start another.
    setTimeout(restart);
    throw error;
  }
}

const MISSING = 'missing';

/** Two pages with the same contents have the same text. */
export function resultHash(page: unknown) {
  return page === undefined ? MISSING : JSON.stringify(convexToJson(page as Value));
}

type PageWatch = Pick<Watch<unknown>, 'onUpdate' | 'localQueryResult'>;

/** Calls back whenever a watched page is no longer what the query cache holds. */
export function subscribeToConvexInfinitePageChanges(
  watches: PageWatch[],
  cachedPages: unknown[],
  onChange: () => void,
): () => void {
  const seen: (string | null)[] = watches.map((_, index) => resultHash(cachedPages[index]));

  /** Null when the backend failed to answer. */
  function textOf(watch: PageWatch) {
    try {
      return resultHash(watch.localQueryResult());
    } catch {
      return null;
    }
  }

  function isNews(text: string | null, index: number) {
    // What was never read can only fail again.
    if (text === null && seen[index] === MISSING) return false;
    const known = text !== null && text === seen[index];
    seen[index] = text;
    return !known;
  }

  const stops = watches.map((watch, index) =>
    watch.onUpdate(() => {
      if (isNews(textOf(watch), index)) onChange();
    }),
  );
  // An update may have come between the reading of a page and its watch.
  const missed = watches
    .map(textOf)
    .filter((text, index) => text !== MISSING && isNews(text, index));
  if (missed.length > 0) onChange();

  return () => {
    for (const stop of stops) stop();
  };
}

/** Keeps the loaded pages of a cached list live. Without arguments of pages it watches nothing. */
export function useConvexInfiniteSubscriptions(
  functionName: string,
  queryKey: QueryKey,
  argsOfPages: DefaultFunctionArgs[],
) {
  const queryHash = hashKey(queryKey);
  const wanted = resultHash(argsOfPages);

  useEffect(() => {
    const cached = queryClient.getQueryCache().get<InfiniteData<unknown>>(queryHash);
    const pages = jsonToConvex(JSON.parse(wanted)) as DefaultFunctionArgs[];
    if (!cached || pages.length === 0) return;
    const reference = makeFunctionReference<'query'>(functionName);
    async function readAgain() {
      if (!cached) return;
      const filters = { queryKey: cached.queryKey, exact: true };
      // Nobody would ask a second time for the page that is on its way.
      if (cached.state.fetchMeta?.fetchMore) {
        await queryClient.refetchQueries(filters, { cancelRefetch: false });
      }
      await queryClient.invalidateQueries(filters);
    }
    const stop = subscribeToConvexInfinitePageChanges(
      pages.map((args) => backendClient.watchQuery(reference, args)),
      cached.state.data?.pages ?? [],
      () => void readAgain(),
    );
    // The next watches open first, so that the backend client keeps the pages they share.
    return () => queueMicrotask(stop);
  }, [functionName, queryHash, wanted]);
}

type CachedListOptions<Page, Data> = Omit<
  UseInfiniteQueryOptions<Page, Error, Data, QueryKey, Cursor>,
  'enabled' | 'queryFn' | 'getNextPageParam'
>;

interface ConvexInfiniteQueryOptions<PageArgs extends DefaultFunctionArgs, Page, Data>
  extends CachedListOptions<Page, Data> {
  query: FunctionReference<'query', 'public', PageArgs, Page> | string;
  getPageArgs(cursor: Cursor): NoInfer<PageArgs>;
  getNextPageParam(lastPage: Page, pages: Page[]): Cursor | undefined;
  enabled?: boolean;
  /** Reads a page in place of the backend, until a cursor turns out to be stale. */
  queryFn?(context: QueryFunctionContext<QueryKey, Cursor>): Promise<Page>;
  /** False for a list that is read once and not kept live. */
  reactive?: boolean;
  /** Tells lists apart that have the same arguments. */
  scopeKey?: unknown;
}

/**
 * A long list of the backend, read page by page and kept live. While only its search, order or
 * filter changes, the rows so far stay on screen.
 */
export function useConvexCursorInfiniteQuery<
  PageArgs extends DefaultFunctionArgs,
  Page,
  Data = InfiniteData<Page, Cursor>,
>({
  query,
  getPageArgs,
  enabled = true,
  placeholderData,
  meta,
  queryFn,
  reactive = true,
  scopeKey,
  ...options
}: ConvexInfiniteQueryOptions<PageArgs, Page, Data>) {
  const { initialPageParam, queryKey } = options;
  const functionName = convexFunctionName(query);
  const scope = enabled
    ? convexFilterScope(functionName, getPageArgs(initialPageParam), scopeKey)
    : null;

  // Readers under way must see a new id at once, and the watches with the next rendering.
  const latestId = useRef(0);
  const [paginationId, setPaginationId] = useState(0);

  function argsOf(cursor: Cursor, id: number): DefaultFunctionArgs {
    const args: DefaultFunctionArgs = getPageArgs(cursor);
    const { paginationOpts } = args;
    if (id === 0 || typeof paginationOpts !== 'object') return args;
    return { ...args, paginationOpts: { ...paginationOpts, id } };
  }

  async function readPage(context: QueryFunctionContext<QueryKey, Cursor>): Promise<Page> {
    const id = latestId.current;
    const reference = makeFunctionReference<'query'>(functionName);
    const args = argsOf(context.pageParam, id);
    const read = () =>
      queryFn && id === 0 ? queryFn(context) : backendClient.query(reference, args);
    if (!reactive) return read();
    const stop = backendClient.watchQuery(reference, args).onUpdate(() => {});
    try {
      const page = await read();
      // Found out any later, a page that can't be read would leave the list loading for good.
      options.getNextPageParam(page, [page]);
      setTimeout(stop, HANDOVER_MS);
      return page;
    } catch (cause) {
      // As long as it is watched, the backend's client answers every further try with this failure.
      stop();
      throw cause;
    }
  }

  const list = useInfiniteQuery(
    {
      // The backend means what it refuses; a stale cursor has its own way to start again.
      retry: (failures, cause) => failures === 0 && isStaleCursorError(cause),
      ...(reactive && { staleTime: Number.POSITIVE_INFINITY }),
      ...options,
      enabled,
      meta: { ...meta, convexFilterScope: scope },
      placeholderData:
        placeholderData && placeholderData !== keepPreviousData
          ? placeholderData
          : (previous, previousQuery) =>
              scope !== null && previousQuery?.meta?.convexFilterScope === scope
                ? previous
                : undefined,
      queryFn: (context) =>
        pageRestartingStaleCursor(() => readPage(context), {
          isFirstPage: context.pageParam === initialPageParam,
          renew() {
            latestId.current += 1;
            setPaginationId(latestId.current);
          },
          restart: () => void queryClient.invalidateQueries({ queryKey, exact: true }),
        }),
    },
    queryClient,
  );

  // A selector may have given `data` another form, so the cursors come from the cache. They are
  // new with every reading, also with one whose rows are the same.
  const isLive = reactive && enabled && !list.isPlaceholderData && list.dataUpdatedAt > 0;
  const loaded = isLive
    ? queryClient.getQueryData<InfiniteData<Page, Cursor>>(queryKey)
    : undefined;
  const watched = (loaded?.pageParams ?? []).map((cursor) => argsOf(cursor, paginationId));
  // A list that failed comes as soon as it can be read. It is watched under an id of its own, or every
  // further try would be answered with the failure that is known.
  const failed = list.isFetched && list.dataUpdatedAt === 0;
  if (reactive && enabled && failed) watched.push(argsOf(initialPageParam, paginationId + 1));
  useConvexInfiniteSubscriptions(functionName, queryKey, watched);
  return list;
}
