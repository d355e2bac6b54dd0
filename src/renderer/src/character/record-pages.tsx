import { History, ListChecks } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useLiveQuery } from '../backend/use-live-query';
import { LootItemImage } from '../loot/loot-item-image';
import { belowTarget } from '../player/attendance';
import { useFollowedCharacter } from '../player/followed-character';
import { attendanceQueryNow } from '../player/use-player-dashboard';
import { cn } from '../ui/cn';
import { ContentRow } from '../ui/content-row';
import { PageSkeleton, SectionSkeleton, TilesSkeleton } from '../ui/flat/skeleton';
import { LoadFailure } from '../ui/load-failure';
import { LoadMore } from '../ui/load-more';
import { Notice } from '../ui/notice';
import { Section } from '../ui/section';
import { SegmentedControl } from '../ui/segmented-control';
import { StatusBadge } from '../ui/status-badge';
import {
  characterAttendance,
  characterHistory,
  characterRewards,
  characterWishlist,
} from './backend-functions';
import { HistoryEventRows, type OpenLoot } from './history-event-row';
import { attendancePercentage, metricValue } from './metric-format';
import { useCursorPages } from './use-cursor-pages';

const PAGE_ROWS = 20;
const WISHLIST_ROWS = 50;

const ATTENDANCE_RANGES = [
  { value: '30', label: '30 days' },
  { value: '90', label: '90 days' },
  { value: 'all', label: 'All time' },
] as const;

const HISTORY_FILTERS = [
  { value: 'all', label: 'All' },
  { value: 'activities', label: 'Activities' },
  { value: 'rewards', label: 'Rewards' },
  { value: 'loot', label: 'Loot' },
] as const;

const PAGE = 'flex flex-col gap-6';

/** What the pages of a record have in common: whose it is, and how much is read at once. */
function useRecord() {
  const characterId = useFollowedCharacter()?.characterId;
  return {
    enabled: characterId !== undefined,
    args: { characterId: characterId ?? '', limit: PAGE_ROWS },
  };
}

function More({ list }: { list: ReturnType<typeof useCursorPages> }) {
  return <LoadMore hasMore={list.hasMore} loading={list.loadingMore} onLoadMore={list.loadMore} />;
}

type SummaryTileProps = { label: string; value: ReactNode; color?: 'text-destructive' };

function SummaryTile({ label, value, color }: SummaryTileProps) {
  return (
    <div className="min-w-0 bg-card px-4 py-3">
      <dt className="truncate text-faint text-xs">{label}</dt>
      <dd className={cn('truncate font-semibold text-xl tabular-nums', color)}>{value}</dd>
    </div>
  );
}

export function AttendancePage() {
  const { enabled, args } = useRecord();
  const [now] = useState(attendanceQueryNow);
  const [range, setRange] = useState<(typeof ATTENDANCE_RANGES)[number]['value']>('30');
  const list = useCursorPages({
    queryKey: ['character-attendance'],
    query: characterAttendance,
    args: { ...args, now, range },
    enabled,
  });
  const summary = list.pages[0]?.summary;
  return (
    <div className={PAGE}>
      <SegmentedControl
        label="Attendance range"
        value={range}
        options={ATTENDANCE_RANGES}
        onChange={setRange}
      />
      {list.isError ? (
        <LoadFailure title="Couldn't load attendance" />
      ) : summary ? (
        <>
          <Section title="Summary">
            <dl className="grid grid-cols-2 gap-px bg-border">
              <SummaryTile
                label="Attendance"
                value={attendancePercentage(summary)}
                color={belowTarget(summary) ? 'text-destructive' : undefined}
              />
              <SummaryTile label="Attended" value={`${summary.attended} of ${summary.total}`} />
              <SummaryTile label="No-shows" value={summary.noShow} />
              <SummaryTile label="No reply" value={summary.noReply} />
            </dl>
          </Section>
          <Section title="Activity outcomes">
            <HistoryEventRows
              events={list.pages.flatMap(({ events }) => events)}
              empty="No activities in this range."
            />
          </Section>
          <More list={list} />
        </>
      ) : (
        <div role="status" aria-label="Loading attendance" className={PAGE}>
          <TilesSkeleton />
          <SectionSkeleton rows={5} />
        </div>
      )}
    </div>
  );
}

const REWARD_SECTIONS = [2, 5];

export function RewardsPage({ initialMetricId }: { initialMetricId?: string }) {
  const { enabled, args } = useRecord();
  const { characterId } = args;
  const [chosen, choose] = useState({ characterId, metricId: initialMetricId ?? 'all' });
  // Another character's guild has metrics of its own.
  const metricId = chosen.characterId === characterId ? chosen.metricId : 'all';
  const list = useCursorPages({
    queryKey: ['character-rewards'],
    query: characterRewards,
    args: { ...args, ...(metricId !== 'all' && { metricId }) },
    enabled,
  });
  const metrics = list.pages[0]?.metrics;
  if (list.isError) return <LoadFailure title="Couldn't load rewards" />;
  if (!metrics) return <PageSkeleton sections={REWARD_SECTIONS} label="Loading rewards" />;
  return (
    <div className={PAGE}>
      {metrics.length > 0 && (
        <Section title="Balances">
          <dl className="divide-y divide-border">
            {metrics.map((metric) => (
              <div key={metric.id} className="flex items-center justify-between gap-4 px-4 py-3">
                <dt className="min-w-0 truncate text-sm">{metric.name}</dt>
                <dd className="shrink-0 font-semibold text-sm tabular-nums">
                  {metricValue(metric, metric.balance)}
                </dd>
              </div>
            ))}
          </dl>
        </Section>
      )}
      {metrics.length > 1 && (
        <SegmentedControl
          label="Reward metric"
          value={metricId}
          options={[
            { value: 'all', label: 'All' },
            ...metrics.map(({ id, shortLabel, name }) => ({
              value: id,
              label: shortLabel || name,
            })),
          ]}
          onChange={(value) => choose({ characterId, metricId: value })}
        />
      )}
      <Section title="Ledger">
        <HistoryEventRows
          events={list.pages.flatMap(({ changes }) => changes)}
          empty="No reward changes yet."
        />
      </Section>
      <More list={list} />
    </div>
  );
}

const SIX_ROWS = [6];

export function HistoryPage({ onOpenLoot }: { onOpenLoot: OpenLoot }) {
  const { enabled, args } = useRecord();
  const [filter, setFilter] = useState<(typeof HISTORY_FILTERS)[number]['value']>('all');
  const list = useCursorPages({
    queryKey: ['character-history'],
    query: characterHistory,
    args: { ...args, filter },
    enabled,
  });
  const events = list.pages.flatMap((page) => page.events);
  return (
    <div className={PAGE}>
      <SegmentedControl
        label="History filter"
        value={filter}
        options={HISTORY_FILTERS}
        onChange={setFilter}
      />
      {list.isError ? (
        <LoadFailure title="Couldn't load history" />
      ) : list.isLoading ? (
        <PageSkeleton sections={SIX_ROWS} label="Loading history" />
      ) : events.length === 0 ? (
        <Notice icon={<History className="size-5" />} title="Nothing here yet">
          Attendance, rewards and loot will show up here.
        </Notice>
      ) : (
        <>
          <Section title="Timeline">
            <HistoryEventRows events={events} empty="" onOpenLoot={onOpenLoot} />
          </Section>
          <More list={list} />
        </>
      )}
    </div>
  );
}

export function WishlistPage() {
  const characterId = useFollowedCharacter()?.characterId;
  const { data: wishlist, isError } = useLiveQuery(
    characterWishlist,
    characterId
      ? {
          characterId,
          includePending: true,
          limit: WISHLIST_ROWS,
          page: 1,
          sort: [{ id: 'priority', desc: true }],
        }
      : null,
  );
  if (isError) return <LoadFailure title="Couldn't load your wishlist" />;
  if (!wishlist) return <PageSkeleton sections={SIX_ROWS} label="Loading wishlist" />;
  const { data: entries = [], pendingApprovals = [], pagination } = wishlist;
  const total = pagination?.total ?? entries.length;
  if (entries.length === 0 && pendingApprovals.length === 0) {
    return (
      <Notice icon={<ListChecks className="size-5" />} title="No wishlist yet">
        Add items to your wishlist on Brevane.
      </Notice>
    );
  }
  return (
    <div className={PAGE}>
      {pendingApprovals.length > 0 && (
        <Section title="Awaiting approval">
          {pendingApprovals.map(({ id, item, requestedPriority }) => (
            <ContentRow
              key={id}
              tone="warning"
              icon={<LootItemImage item={{ name: item.name, image: item.icon }} />}
              badge={<StatusBadge tone="warning">Pending</StatusBadge>}
              title={item.name}
              detail={`Requested priority ${requestedPriority}`}
            />
          ))}
        </Section>
      )}
      {entries.length > 0 && (
        <Section title={itemCount(total)}>
          {entries.map(({ id, item, priority, notes }) => (
            <ContentRow
              key={id}
              tone="primary"
              icon={<LootItemImage item={{ name: item.name, image: item.icon }} />}
              eyebrow={item.category}
              badge={<StatusBadge tone="primary">#{priority}</StatusBadge>}
              title={item.name}
              detail={notes}
            />
          ))}
        </Section>
      )}
      <p className="text-faint text-xs">Add or reorder items on Brevane.</p>
    </div>
  );
}

export function itemCount(total: number): string {
  return `${total} ${total === 1 ? 'item' : 'items'}`;
}
