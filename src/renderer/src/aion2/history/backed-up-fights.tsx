import { useConvex } from 'convex/react';
import { useMemo, useState } from 'react';
import {
  backedUpFight,
  deleteUpload,
  type FightFocus,
  type MeterFight,
  ownBackupInventory,
  ownFightHistory,
  updateFightFavorite,
} from '@/shared/fights/aion2-fight-entries';
import { useConvexCursorInfiniteQuery } from '../../backend/use-convex-infinite-query';
import { useLiveQuery } from '../../backend/use-live-query';
import { Tip } from '../../ui/flat/tooltip';
import { FightDetail } from '../fight/fight-detail-pane';
import { perUpdate } from '../meter/per-update';
import { useCombatCatalog } from '../meter/use-combat-catalog';
import { recordFightOpened, useCombatBridge } from './combat-bridge';
import {
  COMBAT_ACTION_PRIMARY,
  COMBAT_ACTION_QUIET,
  CombatEmptyState,
  FavoriteButton,
  FightNote,
  firstPress,
} from './combat-workspace-parts';
import { FightBrowser } from './fight-browser';
import {
  accountHistoryFilters,
  DEFAULT_FIGHT_FILTERS,
  type FightFilters,
  visibleFights,
} from './fight-filters';
import { useFightFilters, useFightSelection } from './fight-selection';

const PAGE_SIZE = 30;

/** A row that the backend tells again unchanged stays the same fight. */
const fightOfRow = perUpdate(backedUpFight);

function useBackupPages(filters: FightFilters) {
  const wanted = accountHistoryFilters(filters);
  const list = useConvexCursorInfiniteQuery({
    query: ownFightHistory,
    queryKey: ['aion2', 'account-history', wanted],
    getPageArgs: (cursor) => ({ ...wanted, paginationOpts: { cursor, numItems: PAGE_SIZE } }),
    initialPageParam: null,
    getNextPageParam: ({ isDone, continueCursor }) => (isDone ? undefined : continueCursor),
  });
  const pages = list.data?.pages;
  const loaded = useMemo(() => {
    // A page that grew may tell a row that the next one still has.
    const rows = new Map(
      pages?.flatMap(({ page }) => page).map((row) => [row.uploadId, row] as const),
    );
    return [...rows.values()].map(fightOfRow);
  }, [pages]);
  return { list, loaded };
}

type BackupPages = ReturnType<typeof useBackupPages>['list'];

interface BackedUpFightsProps {
  focus?: FightFocus | null;
  sequence: number;
}

/** The fights that the account has a copy of. */
export function BackedUpFights({ focus, sequence }: BackedUpFightsProps) {
  const bridge = useCombatBridge();
  const catalog = useCombatCatalog(bridge);
  const { filters, change } = useFightFilters(sequence);
  const { list, loaded } = useBackupPages(filters);
  const { data: inventory } = useLiveQuery(ownBackupInventory, {});

  const byDps = filters.sort === 'dps';
  const shown = useMemo(
    () => (byDps ? visibleFights(loaded, { ...DEFAULT_FIGHT_FILTERS, sort: 'dps' }) : loaded),
    [loaded, byDps],
  );
  const { selected, choose } = useFightSelection(shown, loaded, focus, sequence);
  const changes = useBackupChanges();

  function open(fight: MeterFight) {
    choose(fight);
    recordFightOpened(bridge);
  }

  function emptyText() {
    if (list.isPending) return 'Loading backups…';
    if (list.hasNextPage) {
      return 'No matches in the loaded pages. Load more to check older backups, or reset filters.';
    }
    return 'No backups match these filters. Reset filters or back up a fight from this PC.';
  }

  const failed = !list.data && list.isError;

  function pane() {
    if (!selected) {
      if (failed) {
        return <CombatEmptyState warning>Your backups could not be read.</CombatEmptyState>;
      }
      return <CombatEmptyState>{emptyText()}</CombatEmptyState>;
    }
    const { uploadId } = selected;
    const common = { fight: selected, catalog, focus, sequence, comparisonFights: loaded };
    if (uploadId === null) return <FightDetail {...common} />;
    return (
      <FightDetail
        {...common}
        actions={
          <FavoriteButton
            favorite={selected.favorite ?? false}
            disabled={changes.running.favorite || changes.running.remove || list.isPlaceholderData}
            title="Keep this backup when your account backups are full"
            onClick={() => void changes.favorite(uploadId, !selected.favorite)}
          />
        }
        endActions={
          <Tip content="Delete the account copy. A copy on this PC is kept.">
            <button
              type="button"
              disabled={changes.running.remove}
              onClick={firstPress(() => void changes.remove(uploadId))}
              className={COMBAT_ACTION_QUIET}
            >
              {changes.running.remove ? 'Removing…' : 'Remove backup'}
            </button>
          </Tip>
        }
      >
        {changes.failed.favorite === uploadId && (
          <FightNote status warning>
            Could not update this favorite. Try again.
          </FightNote>
        )}
        {changes.failed.remove === uploadId && (
          <FightNote status warning>
            Could not remove this backup. Try again.
          </FightNote>
        )}
      </FightDetail>
    );
  }

  return (
    <FightBrowser
      label="Fights in your account"
      fights={shown}
      all={loaded}
      filters={filters}
      onFilter={change}
      catalog={catalog}
      selected={selected}
      onSelect={open}
      focus={focus}
      sequence={sequence}
      paginated
      filtered={!failed}
      pending={list.isFetching && !list.isFetchingNextPage}
      footer={
        <footer className="flex flex-col items-start gap-1 border-t px-1.5 pt-1.5 text-2xs text-faint">
          <p>
            {loaded.length} loaded matches
            {inventory && ` · ${inventory.count}/${inventory.limit} backups`}
          </p>
          <p>When full, the oldest non-favorite backup is replaced. Favorites are protected.</p>
          <PagesState list={list} />
        </footer>
      }
    >
      {pane()}
    </FightBrowser>
  );
}

function PagesState({ list }: { list: BackupPages }) {
  const { isPending, isError, isFetching, isFetchingNextPage, isPlaceholderData } = list;
  return (
    <>
      {isError && (
        <FightNote status warning>
          Backups could not refresh.{' '}
          <button type="button" onClick={() => void list.refetch()} className={COMBAT_ACTION_QUIET}>
            Try again
          </button>
        </FightNote>
      )}
      {isPending && <p role="status">Loading backups…</p>}
      {list.hasNextPage && (
        <button
          type="button"
          disabled={isFetching || isPlaceholderData}
          onClick={() => void list.fetchNextPage()}
          className={COMBAT_ACTION_PRIMARY}
        >
          {isFetchingNextPage ? 'Loading…' : 'Load more'}
        </button>
      )}
      {!list.hasNextPage && !isPending && !isPlaceholderData && !isError && (
        <p>All matching backups scanned.</p>
      )}
    </>
  );
}

type BackupChange = 'favorite' | 'remove';

/** Changes backups in the account, whose list follows by itself. */
function useBackupChanges() {
  const backend = useConvex();
  const [running, setRunning] = useState<Record<BackupChange, boolean>>({
    favorite: false,
    remove: false,
  });
  /** The upload that each kind of change failed for last. */
  const [failed, setFailed] = useState<Record<BackupChange, string | null>>({
    favorite: null,
    remove: null,
  });

  async function run(change: BackupChange, uploadId: string, work: () => Promise<boolean>) {
    setRunning((before) => ({ ...before, [change]: true }));
    setFailed((before) => ({ ...before, [change]: null }));
    const done = await work().catch(() => false);
    if (!done) setFailed((before) => ({ ...before, [change]: uploadId }));
    setRunning((before) => ({ ...before, [change]: false }));
  }

  return {
    running,
    failed,
    favorite: (uploadId: string, favorite: boolean) =>
      run('favorite', uploadId, async () => {
        const { updated } = await backend.mutation(updateFightFavorite, { uploadId, favorite });
        return updated;
      }),
    remove: (uploadId: string) =>
      run('remove', uploadId, async () => {
        await backend.mutation(deleteUpload, { uploadId });
        return true;
      }),
  };
}
