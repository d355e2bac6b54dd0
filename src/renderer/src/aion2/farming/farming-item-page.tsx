import { ChevronRight } from 'lucide-react';
import { type ReactNode, useCallback } from 'react';
import { monsterMarkers } from '@/lib/aion2-pets/hunting';
import type { MapMarker, MapRelease } from '@/shared/readings/aion2-pet-map';
import { KINA_ITEM_ID } from '@/shared/readings/farming';
import { cn } from '../../ui/cn';
import { localeNumber } from '../../ui/locale';
import { useSecondStep } from '../../ui/ticking-text';
import { AreaTip, TipArea } from '../../ui/tip-area';
import { compactMeterNumber } from '../meter/meter-numbers';
import { SpawnMap } from '../pets/spawn-map';
import { COLUMN_BAND, ItemIcon, LIST, LIST_NOTE, PerHour } from './farming-loot';
import { itemRate, rateWaitHint } from './farming-rates';
import { useFarmingHistory, useFarmingSession } from './farming-session';
import { gatheredItemKey, isGatheredItem } from './gathered-items';
import { useItemDrops, useItemSummary } from './item-catalog';
import { PageHeader } from './page-header';

const TEXT_BUTTON =
  'font-semibold underline decoration-dotted underline-offset-3 hover:decoration-solid disabled:opacity-50';

/** A page over the session's own, with its head. */
export function FarmingPage({
  title,
  onBack,
  actions,
  children,
}: {
  title: string;
  onBack: () => void;
  actions?: ReactNode;
  children: ReactNode;
}) {
  return (
    <TipArea className="flex min-h-0 flex-1 flex-col">
      <PageHeader title={title} onBack={onBack}>
        {actions}
      </PageHeader>
      {children}
    </TipArea>
  );
}

export function Figure({ label, value }: { label: string; value: ReactNode }) {
  return (
    <span className="flex min-w-0 flex-1 flex-col">
      <span className="truncate text-2xs text-faint uppercase tracking-wide">{label}</span>
      <span className="truncate font-bold text-sm tabular-nums">{value}</span>
    </span>
  );
}

interface SourceRowProps {
  name: string;
  level?: number | null;
  detail?: string;
  chance?: string | null;
  onOpen?: () => void;
}

/** Where something comes from; one that opens is shown on the map. */
export function SourceRow({ name, level = null, detail, chance, onOpen }: SourceRowProps) {
  const row = 'flex min-h-7 w-full items-center gap-2 rounded-sm px-2 py-1 text-left text-xs';
  const content = (
    <>
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="truncate">
          <span className="font-medium">{name}</span>{' '}
          {level !== null && <span className="ml-0.5 text-muted">Lv {level}</span>}
        </span>
        {detail && <span className="truncate text-2xs text-muted">{detail}</span>}
      </span>
      {chance && <span className="shrink-0 font-semibold tabular-nums">{chance}</span>}
      {onOpen && <ChevronRight aria-hidden className="size-3.5 shrink-0 text-faint" />}
    </>
  );
  if (!onOpen) return <div className={cn(row, 'pr-7.5')}>{content}</div>;
  return (
    <AreaTip content="Show on the map">
      <button
        type="button"
        className={cn(row, 'transition-colors hover:bg-white/8 focus-visible:-outline-offset-2')}
        onClick={onOpen}
      >
        {content}
      </button>
    </AreaTip>
  );
}

/** Up to two decimals. */
function dropChance(probability: number | null) {
  return probability === null ? null : `${Number((probability * 100).toFixed(2))}%`;
}

/** The session under way, or the past one that began then. */
function useShownSession(pastStartedAt: number | null) {
  const live = useFarmingSession().session;
  const { data: history } = useFarmingHistory();
  if (pastStartedAt === null) return live;
  return history?.find(({ startedAt }) => startedAt === pastStartedAt) ?? null;
}

interface ItemPageProps {
  itemId: number;
  /** Null for the session under way. */
  pastStartedAt: number | null;
  onBack: () => void;
  onDropMap: (monsterId: string, name: string) => void;
  onGatherMap: () => void;
}

export function ItemPage({ itemId, pastStartedAt, onBack, onDropMap, onGatherMap }: ItemPageProps) {
  const session = useShownSession(pastStartedAt);
  const { data: known } = useItemSummary(itemId);
  const name = known?.name ?? `Item ${itemId}`;
  const item = session?.items.find((looted) => looted.itemId === itemId);
  const amount = item?.amount ?? (itemId === KINA_ITEM_ID ? 0 : null);
  const waiting = useSecondStep(
    (now) => itemRate(amount, session, now).kind === 'waiting',
    session?.clock.state === 'running',
  );
  return (
    <FarmingPage title={name} onBack={onBack}>
      <div className="flex shrink-0 items-center gap-3 px-2 py-1.5">
        <ItemIcon icon={known?.icon} name={name} className="size-9" />
        <Figure label="Total" value={item ? compactMeterNumber(item.amount) : '—'} />
        <AreaTip content={waiting && session ? rateWaitHint(session) : undefined}>
          <div className="flex min-w-0 flex-1">
            <Figure label="Per hour" value={<PerHour amount={amount} session={session} />} />
          </div>
        </AreaTip>
        <Figure label="Pickups" value={item ? localeNumber(item.pickups) : '—'} />
      </div>
      <h4 className={cn(COLUMN_BAND, 'flex')}>Where it drops</h4>
      <Sources itemId={itemId} onDropMap={onDropMap} onGatherMap={onGatherMap} />
    </FarmingPage>
  );
}

function Sources({
  itemId,
  onDropMap,
  onGatherMap,
}: Pick<ItemPageProps, 'itemId' | 'onDropMap' | 'onGatherMap'>) {
  const pages = useItemDrops(itemId);
  const gathered = isGatheredItem(`${itemId}`);
  const drops = pages.data?.pages.flatMap((page) => page.drops) ?? [];
  const note = 'px-2 py-1.5 text-muted text-xs';
  return (
    <ul aria-label="Where it drops" className={LIST}>
      {gathered && (
        <li>
          <SourceRow name="Gathering spots" detail="Nodes on the map" onOpen={onGatherMap} />
        </li>
      )}
      {drops.map(({ id, name, level, monster, probability }, place) => (
        <li key={`${place} ${id}`}>
          <SourceRow
            name={name}
            level={level}
            chance={dropChance(probability)}
            onOpen={monster ? () => onDropMap(id, name) : undefined}
          />
        </li>
      ))}
      {pages.isPending && (
        <li role="status" className={note}>
          Loading drops…
        </li>
      )}
      {pages.isError && (
        <li role="alert" className={note}>
          Drops unavailable.{' '}
          <button
            type="button"
            className={TEXT_BUTTON}
            disabled={pages.isFetching}
            onClick={() => void (pages.data ? pages.fetchNextPage() : pages.refetch())}
          >
            Retry
          </button>
        </li>
      )}
      {pages.isSuccess && drops.length === 0 && !gathered && (
        <li className={LIST_NOTE}>No monster drops listed for this item.</li>
      )}
      {pages.hasNextPage && !pages.isError && (
        <li className={note}>
          <button
            type="button"
            className={TEXT_BUTTON}
            disabled={pages.isFetchingNextPage}
            onClick={() => void pages.fetchNextPage()}
          >
            More drops
          </button>
        </li>
      )}
    </ul>
  );
}

interface MapPageProps {
  title: string;
  onBack: () => void;
  /** Stays the same for as long as the same is shown. */
  markers: (release: MapRelease) => MapMarker[];
}

export function MapPage({ title, onBack, markers }: MapPageProps) {
  return (
    <FarmingPage title={title} onBack={onBack}>
      <div className="flex min-h-0 flex-1 flex-col overflow-y-auto p-2 pt-1">
        <SpawnMap label={title} markers={markers} />
      </div>
    </FarmingPage>
  );
}

interface DropMapProps {
  monsterId: string;
  name: string;
  onBack: () => void;
}

export function DropMap({ monsterId, name, onBack }: DropMapProps) {
  const markers = useCallback(
    (release: MapRelease) => monsterMarkers(release, monsterId),
    [monsterId],
  );
  return <MapPage title={name} onBack={onBack} markers={markers} />;
}

export function GatherMap({ itemId, onBack }: { itemId: number; onBack: () => void }) {
  const markers = useCallback(
    (release: MapRelease) =>
      release.markers.filter((marker) => gatheredItemKey(marker) === `${itemId}`),
    [itemId],
  );
  return <MapPage title="Gathering spots" onBack={onBack} markers={markers} />;
}
