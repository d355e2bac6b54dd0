import { History, ListChecks } from 'lucide-react';
import { type ComponentType, type ReactNode, useState } from 'react';
import type { Read } from '@/shared/readers';
import { Awaiting } from '../backend/awaiting';
import { records } from '../backend/functions/characters';
import { useAnswer } from '../backend/use-answer';
import { LootItemImage } from '../loot/loot-item-image';
import { belowTarget } from '../player/attendance';
import { useFollowedCharacter } from '../player/followed-character';
import { attendanceQueryNow } from '../player/use-player-dashboard';
import { cn } from '../ui/cn';
import { ContentRow } from '../ui/content-row';
import { counted } from '../ui/counted';
import { SectionSkeleton, TilesSkeleton } from '../ui/flat/skeleton';
import { LoadFailure } from '../ui/load-failure';
import { LoadMore } from '../ui/load-more';
import { Notice } from '../ui/notice';
import { Section } from '../ui/section';
import { SegmentedControl } from '../ui/segmented-control';
import { StatusBadge } from '../ui/status-badge';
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

type OfCharacter = { characterId: string };

/** A record of the followed character; another one's begins anew. */
function characterRecord<Props extends object>(Record: ComponentType<Props & OfCharacter>) {
  return (props: Props) => {
    const characterId = useFollowedCharacter()?.characterId;
    return characterId && <Record key={characterId} characterId={characterId} {...props} />;
  };
}

type RowsProps = {
  list: ReturnType<typeof useCursorPages>;
  /** What to say when the next page couldn't be read. */
  failure: string;
  children: ReactNode;
};

/** What a list shows. Faint, it isn't the one that was asked for last. */
function Rows({ list, failure, children }: RowsProps) {
  // The next page couldn't be read, which makes those before it no older.
  const older = list.known && list.stale && !list.moreFailed;
  return (
    <div className={cn(PAGE, 'transition-opacity', older && 'opacity-60')}>
      {children}
      <LoadMore
        hasMore={list.hasMore}
        loading={list.loadingMore}
        failure={list.moreFailed && failure}
        onLoadMore={list.loadMore}
      />
    </div>
  );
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

export const AttendancePage = characterRecord(({ characterId }) => {
  const [now] = useState(attendanceQueryNow);
  const [range, setRange] = useState<(typeof ATTENDANCE_RANGES)[number]['value']>('30');
  const list = useCursorPages(records.attendance, { characterId, limit: PAGE_ROWS, now, range });
  const failure = "Couldn't load attendance";
  return (
    <div className={PAGE}>
      <SegmentedControl
        label="Attendance range"
        value={range}
        options={ATTENDANCE_RANGES}
        onChange={setRange}
      />
      {list.known ? (
        <Rows list={list} failure={failure}>
          <Summary {...list.value[0]!.summary} />
          <Section title="Activity outcomes">
            <HistoryEventRows
              events={list.value.flatMap(({ events }) => events)}
              empty="No activities in this range."
            />
          </Section>
        </Rows>
      ) : list.failed ? (
        <LoadFailure title={failure} />
      ) : (
        <div role="status" aria-label="Loading attendance" className={PAGE}>
          <TilesSkeleton />
          <SectionSkeleton rows={5} />
        </div>
      )}
    </div>
  );
});

function Summary(summary: Read<typeof records.attendance.read>['summary']) {
  const { attended, total, noShow, noReply } = summary;
  return (
    <Section title="Summary">
      <dl className="grid grid-cols-2 gap-px bg-border">
        <SummaryTile
          label="Attendance"
          value={attendancePercentage(summary)}
          color={belowTarget(summary) ? 'text-destructive' : undefined}
        />
        <SummaryTile label="Attended" value={`${attended} of ${total}`} />
        <SummaryTile label="No-shows" value={noShow} />
        <SummaryTile label="No reply" value={noReply} />
      </dl>
    </Section>
  );
}

const REWARD_SECTIONS = [2, 5];

type RewardsPageProps = { initialMetricId?: string };

export const RewardsPage = characterRecord<RewardsPageProps>(({ characterId, initialMetricId }) => {
  const [metricId, choose] = useState(initialMetricId ?? 'all');
  const list = useCursorPages(records.rewards, {
    characterId,
    limit: PAGE_ROWS,
    ...(metricId !== 'all' && { metricId }),
  });
  const failure = "Couldn't load rewards";
  if (!list.known) {
    const label = 'Loading rewards';
    return <Awaiting answer={list} label={label} sections={REWARD_SECTIONS} failure={failure} />;
  }
  const metrics = list.value[0]?.metrics ?? [];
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
              label: shortLabel ?? name,
            })),
          ]}
          onChange={choose}
        />
      )}
      <Rows list={list} failure={failure}>
        <Section title="Ledger">
          <HistoryEventRows
            events={list.value.flatMap(({ changes }) => changes)}
            empty="No reward changes yet."
          />
        </Section>
      </Rows>
    </div>
  );
});

const SIX_ROWS = [6];

type HistoryPageProps = { onOpenLoot: OpenLoot };

export const HistoryPage = characterRecord<HistoryPageProps>(({ characterId, onOpenLoot }) => {
  const [filter, setFilter] = useState<(typeof HISTORY_FILTERS)[number]['value']>('all');
  const list = useCursorPages(records.history, { characterId, limit: PAGE_ROWS, filter });
  const events = list.value?.flatMap((page) => page.events) ?? [];
  const failure = "Couldn't load history";
  return (
    <div className={PAGE}>
      <SegmentedControl
        label="History filter"
        value={filter}
        options={HISTORY_FILTERS}
        onChange={setFilter}
      />
      {!list.known ? (
        <Awaiting answer={list} label="Loading history" sections={SIX_ROWS} failure={failure} />
      ) : (
        <Rows list={list} failure={failure}>
          {events.length === 0 ? (
            <Notice icon={<History className="size-5" />} title="Nothing here yet">
              Attendance, rewards and loot will show up here.
            </Notice>
          ) : (
            <Section title="Timeline">
              <HistoryEventRows events={events} empty="" onOpenLoot={onOpenLoot} />
            </Section>
          )}
        </Rows>
      )}
    </div>
  );
});

export const WishlistPage = characterRecord(({ characterId }) => {
  const wishlist = useAnswer(records.wishlist, {
    characterId,
    includePending: true,
    limit: WISHLIST_ROWS,
    page: 1,
    sort: [{ id: 'priority', desc: true }],
  });
  if (!wishlist.known) {
    const [label, failure] = ['Loading wishlist', "Couldn't load your wishlist"];
    return <Awaiting answer={wishlist} label={label} sections={SIX_ROWS} failure={failure} />;
  }
  const { data: entries, pendingApprovals, total } = wishlist.value;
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
});

export function itemCount(total: number): string {
  return counted(total, 'item');
}
