import { ClipboardCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { Awaiting } from '../../backend/awaiting';
import type { QuestStatus } from '../../backend/functions/quests';
import type { Answer } from '../../backend/use-answer';
import { cn } from '../../ui/cn';
import { DataTableSearchField } from '../../ui/data-table-workspace';
import { Button } from '../../ui/flat/button';
import { LiveText } from '../../ui/live-text';
import { LoadFailure } from '../../ui/load-failure';
import { LoadMore } from '../../ui/load-more';
import { Notice } from '../../ui/notice';
import { Panel } from '../../ui/section';
import { StatusBadge, type Tone } from '../../ui/status-badge';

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

type QuestResultsProps<Quest> = {
  list: Answer<Quest[]> & {
    updating: boolean;
    hasMore: boolean;
    loadingMore: boolean;
    failed: boolean;
    loadMore: () => void;
    retry: () => void;
  };
  loadingLabel: string;
  emptyTitle: string;
  emptyText: string | null;
  /** Null when no filter is in force. */
  onReset: (() => void) | null;
  /** A quest's row, with its key. */
  row: (quest: Quest) => ReactNode;
};

const THREE_ROWS = [3];

/** What became of reading a list of quests, around its rows. */
export function QuestResults<Quest>({
  list,
  loadingLabel,
  row,
  ...empty
}: QuestResultsProps<Quest>) {
  const failure = "Couldn't load quests";
  if (!list.known) {
    return (
      <Awaiting answer={list} label={loadingLabel} sections={THREE_ROWS} failure={failure} again />
    );
  }
  const { value, stale, failed, updating, hasMore, loadingMore, loadMore } = list;
  return (
    <div aria-busy={updating || loadingMore} className="flex flex-col gap-4">
      <p role="status" className="sr-only">
        {updating && 'Updating…'}
      </p>
      <LiveText>{failed && <LoadFailure title={failure} onRetry={list.retry} />}</LiveText>
      {value.length > 0 ? (
        <div className={cn('@container/section transition-opacity', stale && 'opacity-60')}>
          <Panel>{value.map(row)}</Panel>
        </div>
      ) : (
        !failed && <NoQuests goesOn={hasMore} {...empty} />
      )}
      <LoadMore hasMore={hasMore} loading={loadingMore} onLoadMore={loadMore} />
    </div>
  );
}

type NoQuestsProps = Pick<QuestResultsProps<never>, 'emptyTitle' | 'emptyText' | 'onReset'> & {
  goesOn: boolean;
};

function NoQuests({ goesOn, emptyTitle, emptyText, onReset }: NoQuestsProps) {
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
