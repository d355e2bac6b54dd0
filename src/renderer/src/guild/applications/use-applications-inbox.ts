import { useInfiniteQuery } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { useState } from 'react';
import { isRecord } from '@/shared/value-rules';
import { useLiveQuery } from '../../backend/use-live-query';
import {
  APPLICATION_STATUS,
  type ApplicationStatus,
  applicationsPage,
} from './application-records';
import { guildApplicationsPage, guildModuleCatalog } from './backend-functions';

const PAGE_SIZE = 25;

const FILTERED = ['pending', 'under_review', 'waitlisted', 'approved', 'rejected'] as const;

export type StatusFilter = Extract<ApplicationStatus, (typeof FILTERED)[number]> | 'all';

export const STATUS_FILTERS: readonly { value: StatusFilter; label: string }[] = [
  ...FILTERED.map((value) => ({ value, label: APPLICATION_STATUS[value].label })),
  { value: 'all', label: 'All' },
];

/**
 * Whether the guild takes applications at all; nothing while that isn't known. A guild that never
 * chose its modules has them all.
 */
export function useRecruitmentModule(guildId: string): boolean | undefined {
  const { data, isError } = useLiveQuery(guildModuleCatalog, { guildId });
  if (!isRecord(data)) return isError ? true : undefined;
  const { availability, hasSelection, enabled } = data;
  if (isRecord(availability) && availability.recruitment === 'unavailable') return false;
  return hasSelection !== true || (Array.isArray(enabled) && enabled.includes('recruitment'));
}

export type Inbox = ReturnType<typeof useInbox>;

/** The newest applications, live, and behind them the older ones that were asked for. */
export function useInbox(guildId: string, filter: StatusFilter, search: string) {
  const backend = useConvex();
  const [wantsOlder, setWantsOlder] = useState(false);

  const pageArgs = (cursor: string | null) => ({
    guildId,
    ...(filter !== 'all' && { status: filter }),
    ...(search && { search }),
    sortBy: 'submittedAt' as const,
    sortOrder: 'desc' as const,
    paginationOpts: { numItems: PAGE_SIZE, cursor },
  });

  const { data, error, isPlaceholderData } = useLiveQuery(guildApplicationsPage, pageArgs(null), {
    keepPrevious: true,
  });
  const newest = data === undefined ? null : applicationsPage(data);
  const start = newest && !newest.isDone && !isPlaceholderData ? newest.continueCursor : null;

  const older = useInfiniteQuery({
    queryKey: ['vantor', 'applications-older', guildId, filter, search, start],
    enabled: wantsOlder && start !== null,
    initialPageParam: start,
    async queryFn({ pageParam }) {
      const page = applicationsPage(
        await backend.query(guildApplicationsPage, pageArgs(pageParam)),
      );
      if (!page) throw new Error('Unexpected applications page');
      return page;
    },
    getNextPageParam: (last) => (last.isDone ? undefined : last.continueCursor),
    refetchOnWindowFocus: false,
    retry: false,
  });

  const olderPages = (wantsOlder && start !== null && older.data?.pages) || [];
  const listed = new Set<string>();
  const applications = [newest, ...olderPages]
    .flatMap((page) => page?.applications ?? [])
    .filter(({ id }) => !listed.has(id) && listed.add(id));
  // A failed page leaves its button, so that the list never passes for a whole one.
  const olderLeft = older.data ? older.hasNextPage : older.isError;

  return {
    applications,
    /** Of all pages; null before the first one. */
    totalCount: newest?.totalCount ?? null,
    error,
    malformed: data !== undefined && !newest,
    loading: data === undefined,
    /** What is shown still answers the former filter or search. */
    updating: isPlaceholderData,
    hasMore: start !== null && (!wantsOlder || olderLeft),
    loadingMore: older.isFetching,
    loadMore() {
      if (!wantsOlder) setWantsOlder(true);
      else if (older.data) void older.fetchNextPage();
      else void older.refetch();
    },
    /** Reads the older pages again; the newest follows by itself. */
    refresh() {
      if (wantsOlder) void older.refetch();
    },
    resetPaging: () => setWantsOlder(false),
  };
}
