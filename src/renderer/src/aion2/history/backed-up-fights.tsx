import { type ComponentProps, useMemo, useState } from 'react';
import type { FightFocus, MeterFight } from '@/shared/fights/aion2-fight-entries';
import { fights } from '../../backend/functions/fights';
import { useAnswer } from '../../backend/use-answer';
import { useOrder } from '../../backend/use-order';
import { usePages } from '../../backend/use-pages';
import { Tip } from '../../ui/flat/tooltip';
import { LiveText } from '../../ui/live-text';
import { FightDetail } from '../fight/fight-detail-pane';
import { useCombatCatalog } from '../meter/use-combat-catalog';
import { recordFightOpened, useCombatBridge } from './combat-bridge';
import {
  COMBAT_ACTION_PRIMARY,
  COMBAT_ACTION_QUIET,
  CombatEmptyState,
  FavoriteButton,
  FightNote,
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
const NONE: never[] = [];

function useBackups(filters: FightFilters) {
  return usePages(fights.backups, accountHistoryFilters(filters), {
    size: PAGE_SIZE,
    idOf: ({ uploadId }) => uploadId!,
    keepFormer: true,
  });
}

type Backups = ReturnType<typeof useBackups>;

interface BackedUpFightsProps {
  focus?: FightFocus | null;
  sequence: number;
}

/** The fights that the account has a copy of. */
export function BackedUpFights({ focus, sequence }: BackedUpFightsProps) {
  const bridge = useCombatBridge();
  const catalog = useCombatCatalog(bridge);
  const { filters, change } = useFightFilters(sequence);
  const backups = useBackups(filters);
  const { known, updating, value: loaded = NONE } = backups;
  const failed = !known && backups.failed;
  const inventory = useAnswer(fights.inventory, {}).value;

  const byDps = filters.sort === 'dps';
  const shown = useMemo(
    () => (byDps ? visibleFights(loaded, { ...DEFAULT_FIGHT_FILTERS, sort: 'dps' }) : loaded),
    [loaded, byDps],
  );
  const { selected, choose } = useFightSelection(shown, loaded, focus, sequence);

  function open(fight: MeterFight) {
    choose(fight);
    recordFightOpened(bridge);
  }

  function emptyText() {
    if (failed) return 'Your backups could not be read.';
    if (!known) return 'Loading backups…';
    if (backups.hasMore) {
      return 'No matches in the loaded pages. Load more to check older backups, or reset filters.';
    }
    return 'No backups match these filters. Reset filters or back up a fight from this PC.';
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
      filtered={known}
      pending={updating || !(known || failed)}
      footer={
        <footer className="flex flex-col items-start gap-1 border-t px-1.5 pt-1.5 text-2xs text-faint">
          <p>
            {loaded.length} loaded matches
            {inventory && ` · ${inventory.count}/${inventory.limit} backups`}
          </p>
          <p>When full, the oldest non-favorite backup is replaced. Favorites are protected.</p>
          <BackupsState backups={backups} />
        </footer>
      }
    >
      {selected ? (
        <BackedUpFight
          fight={selected}
          updating={updating}
          catalog={catalog}
          focus={focus}
          sequence={sequence}
          comparisonFights={loaded}
        />
      ) : (
        <CombatEmptyState warning={failed}>{emptyText()}</CombatEmptyState>
      )}
    </FightBrowser>
  );
}

/** How the reading of the list stands. */
function BackupsState({ backups }: { backups: Backups }) {
  const { known, failed, updating, hasMore, loadingMore } = backups;
  return (
    <>
      <LiveText>
        {failed && (
          <FightNote warning>
            Backups could not refresh.{' '}
            <button type="button" onClick={backups.retry} className={COMBAT_ACTION_QUIET}>
              Try again
            </button>
          </FightNote>
        )}
      </LiveText>
      {!known && !failed && <p role="status">Loading backups…</p>}
      {hasMore && (
        <button
          type="button"
          disabled={loadingMore}
          onClick={backups.loadMore}
          className={COMBAT_ACTION_PRIMARY}
        >
          {loadingMore ? 'Loading…' : 'Load more'}
        </button>
      )}
      {known && !hasMore && !updating && !failed && <p>All matching backups scanned.</p>}
    </>
  );
}

const NOT_CHANGED = 'Could not update this favorite. Try again.';

interface BackedUpFightProps extends ComponentProps<typeof FightDetail> {
  /** The list is about to be another one. */
  updating: boolean;
}

function BackedUpFight({ fight, updating, ...shown }: BackedUpFightProps) {
  const uploadId = fight.uploadId!;
  /** The backup that the backend left as it was, without saying why. */
  const [unchanged, setUnchanged] = useState<string | null>(null);
  const change = useOrder(fights.setFavorite, {
    about: uploadId,
    otherwise: NOT_CHANGED,
    onDone: (answer) => setUnchanged(answer?.updated === false ? uploadId : null),
  });
  const removal = useOrder(fights.remove, {
    about: uploadId,
    otherwise: 'Could not remove this backup. Try again.',
  });
  const favorite = change.running?.favorite ?? fight.favorite ?? false;
  const failure =
    change.failure ?? removal.failure ?? (unchanged === uploadId ? NOT_CHANGED : null);
  return (
    <FightDetail
      {...shown}
      fight={fight}
      actions={
        <FavoriteButton
          favorite={favorite}
          disabled={change.busy || updating}
          title="Keep this backup when your account backups are full"
          onClick={() => void change.run({ uploadId, favorite: !favorite })}
        />
      }
      endActions={
        <Tip content="Delete the account copy. A copy on this PC is kept.">
          <button
            type="button"
            disabled={removal.busy}
            onClick={() => void removal.run({ uploadId })}
            className={COMBAT_ACTION_QUIET}
          >
            {removal.running ? 'Removing…' : 'Remove backup'}
          </button>
        </Tip>
      }
    >
      <LiveText>{failure && <FightNote warning>{failure}</FightNote>}</LiveText>
    </FightDetail>
  );
}
