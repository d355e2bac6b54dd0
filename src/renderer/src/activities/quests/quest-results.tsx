import type { UseInfiniteQueryResult } from '@tanstack/react-query';
import { ClipboardCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '../../ui/cn';
import { DataTableSearchField } from '../../ui/data-table-workspace';
import { Button } from '../../ui/flat/button';
import { PageSkeleton } from '../../ui/flat/skeleton';
import { LoadFailure } from '../../ui/load-failure';
import { Notice } from '../../ui/notice';
import { Panel } from '../../ui/section';
import { StatusBadge, type Tone } from '../../ui/status-badge';
import type { QuestStatus } from './quest-api';

export const INITIAL_CURSOR: string | null = null;

export function nextCursor({
  isDone,
  continueCursor,
}: {
  isDone: boolean;
  continueCursor: string;
}) {
  return isDone ? undefined : continueCursor;
}

/** The entries of all pages. One that moved to a later page meanwhile keeps its first place. */
export function loadedEntries<Entry extends { id: string }>(
  pages: readonly { page: readonly Entry[] }[] = [],
): Entry[] {
  const entries = pages.flatMap(({ page }) => page);
  return [...new Map(entries.map((entry) => [entry.id, entry])).values()];
}

export const QUEST_STATUSES: readonly { value: QuestStatus; label: string; tone: Tone }[] = [
  { value: 'pending', label: 'Pending', tone: 'warning' },
  { value: 'approved', label: 'Approved', tone: 'success' },
  { value: 'rejected', label: 'Rejected', tone: 'destructive' },
];

export function CompletionStatus({ status }: { status: string }) {
  const known = QUEST_STATUSES.find(({ value }) => value === status);
  return <StatusBadge tone={known?.tone}>{known?.label ?? status}</StatusBadge>;
}

type FilterSelectProps<Value extends string | number> = {
  label: string;
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
};

export function FilterSelect<Value extends string | number>({
  label,
  value,
  options,
  onChange,
}: FilterSelectProps<Value>) {
  return (
    <select
      aria-label={label}
      className="h-9 min-w-0 rounded-lg border border-input bg-control px-2.5 text-sm transition-colors hover:bg-control-hover"
      value={value}
      onChange={({ target }) => {
        const option = options[target.selectedIndex];
        if (option) onChange(option.value);
      }}
    >
      {options.map((option) => (
        <option key={option.value} value={option.value}>
          {option.label}
        </option>
      ))}
    </select>
  );
}

const STATUS_OPTIONS = [{ value: '', label: 'Any status' } as const, ...QUEST_STATUSES];

type StatusFilterProps = {
  status: QuestStatus | null;
  onChange: (status: QuestStatus | null) => void;
};

export function StatusFilter({ status, onChange }: StatusFilterProps) {
  return (
    <FilterSelect
      label="Approval status"
      value={status ?? ''}
      options={STATUS_OPTIONS}
      onChange={(next) => onChange(next || null)}
    />
  );
}

type QuestFiltersProps = {
  search: string;
  onSearch: (search: string) => void;
  children: ReactNode;
};

export function QuestFilters({ search, onSearch, children }: QuestFiltersProps) {
  return (
    <div className="flex flex-wrap items-center gap-2">
      <DataTableSearchField
        value={search}
        placeholder="Search quests"
        containerClassName="min-w-40 max-w-72 flex-1"
        onValueChange={onSearch}
      />
      {children}
    </div>
  );
}

type PagedList = Pick<
  UseInfiniteQueryResult,
  | 'isPending'
  | 'isError'
  | 'isFetching'
  | 'isFetchingNextPage'
  | 'hasNextPage'
  | 'isPlaceholderData'
  | 'refetch'
  | 'fetchNextPage'
>;

type QuestResultsProps = {
  loadingLabel: string;
  count: number;
  list: PagedList;
  emptyTitle: string;
  emptyText: string | null;
  /** Null when no filter is in force. */
  onReset: (() => void) | null;
  children: ReactNode;
};

const THREE_ROWS = [3];

/** What became of reading a list of quests, around its rows. */
export function QuestResults(props: QuestResultsProps) {
  const { loadingLabel, count, list, children } = props;
  const { isFetching, isPlaceholderData: isStale } = list;

  function body() {
    if (list.isPending) return <PageSkeleton label={loadingLabel} sections={THREE_ROWS} />;
    if (count > 0) {
      return (
        <div className={cn('transition-opacity', isStale && 'opacity-60')}>
          <Panel>{children}</Panel>
        </div>
      );
    }
    return list.isError ? null : <NoQuests {...props} />;
  }

  return (
    <div aria-busy={isFetching} className="flex flex-col gap-4">
      <p role="status" className="sr-only">
        {isStale && 'Updating…'}
      </p>
      {list.isError && (
        <LoadFailure title="Couldn't load quests" onRetry={() => void list.refetch()} />
      )}
      {body()}
      {list.hasNextPage && !isStale && (
        <Button
          size="sm"
          className="self-center"
          disabled={isFetching}
          onClick={() => void list.fetchNextPage()}
        >
          {list.isFetchingNextPage ? 'Loading…' : 'Show more'}
        </Button>
      )}
    </div>
  );
}

function NoQuests({ list, emptyTitle, emptyText, onReset }: QuestResultsProps) {
  const goesOn = list.hasNextPage;
  return (
    <Notice
      icon={<ClipboardCheck className="size-5" />}
      title={goesOn ? 'No matches yet' : emptyTitle}
      action={
        onReset && (
          <Button size="sm" onClick={onReset}>
            Reset filters
          </Button>
        )
      }
    >
      {goesOn ? 'Show more to keep looking.' : emptyText}
    </Notice>
  );
}
