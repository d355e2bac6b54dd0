import { useMemo, useState } from 'react';
import { ClearHistoryButton } from '@/renderer/src/aion2/history/clear-history-button';
import { FightBrowser } from '@/renderer/src/aion2/history/fight-browser';
import {
  DEFAULT_FIGHT_FILTERS,
  type FightFilters,
} from '@/renderer/src/aion2/history/fight-filters';
import {
  entryFights,
  type FightRun,
  shownEntries,
} from '@/renderer/src/aion2/history/runs/dungeon-runs';
import { RunSummary } from '@/renderer/src/aion2/history/runs/run-summary';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { CATALOG } from './saved-fights';

interface FightListProps {
  fights: readonly MeterFight[];
  paginated?: boolean;
  sequence?: number;
  onClear?: () => Promise<unknown>;
}

/** A list of saved fights as the windows put it together. */
export function FightList({
  fights,
  paginated,
  sequence,
  onClear = async () => {},
}: FightListProps) {
  const [filters, setFilters] = useState<FightFilters>(DEFAULT_FIGHT_FILTERS);
  const [selected, setSelected] = useState<MeterFight | null>(null);
  const [run, setRun] = useState<FightRun | null>(null);

  const entries = useMemo(() => shownEntries(fights, filters, CATALOG), [fights, filters]);

  function open(fight: MeterFight) {
    setRun(null);
    setSelected(fight);
  }

  const clear = (
    <ClearHistoryButton
      count={fights.filter((fight) => !fight.favorite).length}
      onClear={onClear}
    />
  );
  return (
    <FightBrowser
      label="Fights on this PC"
      fights={entryFights(entries)}
      all={fights}
      entries={paginated ? undefined : entries}
      filters={filters}
      onFilter={(change) => setFilters({ ...filters, ...change })}
      catalog={CATALOG}
      selected={selected}
      onSelect={open}
      selectedRun={run}
      onSelectRun={setRun}
      sequence={sequence}
      footer={<footer className="border-t pt-1">{clear}</footer>}
      clearHistory={clear}
      paginated={paginated}
    >
      {run ? (
        <RunSummary run={run} catalog={CATALOG} onOpen={open} />
      ) : (
        <p className="text-muted text-sm">{selected ? selected.sourceKey.slice(-4) : 'No fight'}</p>
      )}
    </FightBrowser>
  );
}
