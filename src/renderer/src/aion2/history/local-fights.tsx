import { Activity, type ReactNode, useMemo } from 'react';
import { savesFights } from '@/shared/aion2-combat/fight-kind';
import { LOCAL_FIGHTS } from '@/shared/fights/aion2-combat-summary';
import { type FightFocus, type MeterFight, namedFight } from '@/shared/fights/aion2-fight-entries';
import type { OverlaySettings } from '@/shared/overlay/overlay';
import { type BackupInventory, fights as backups } from '../../backend/functions/fights';
import { useAnswer } from '../../backend/use-answer';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { Tip } from '../../ui/flat/tooltip';
import { FightDetail } from '../fight/fight-detail-pane';
import { useCombatCatalog } from '../meter/use-combat-catalog';
import { ClearHistoryButton } from './clear-history-button';
import { recordFightOpened, useCombatBridge } from './combat-bridge';
import { CombatEmptyState, FightNote, LastReady } from './combat-workspace-parts';
import { FightBrowser } from './fight-browser';
import { historyFightKind } from './fight-filters';
import {
  useFightFilters,
  useFightSelection,
  useRequestState,
  useRunSelection,
} from './fight-selection';
import {
  LocalFightButtons,
  LocalFightEndButtons,
  LocalFightNotes,
  useLocalFightActions,
} from './local-fight-actions';
import { entryFights, type HistoryEntry, runOf, shownEntries } from './runs/dungeon-runs';
import { RunSummary } from './runs/run-summary';
import { useCombatHistory, useSavedFights } from './use-combat-history';
import { stoppedFight, useRunningFight } from './use-running-fight';
import { useWholeFight } from './whole-fight';

interface LocalFightsProps {
  canBackUp: boolean;
  settings?: OverlaySettings;
  focus?: FightFocus | null;
  sequence: number;
}

/** The running fight and those that are saved on this PC. */
export function LocalFights({ canBackUp, settings, focus, sequence }: LocalFightsProps) {
  const bridge = useCombatBridge();
  const catalog = useCombatCatalog(bridge);
  const { rateBasis } = useMeterPreferences().preferences;
  const told = useRunningFight(bridge, rateBasis);
  const answered = told !== undefined;
  const running = told?.live ? told : null;
  const { history, failed, settled, reread } = useCombatHistory(bridge, running);
  const inventory = useAnswer(backups.inventory, canBackUp ? {} : null).value;

  const saved = useSavedFights(history, rateBasis);
  const fights = useMemo(() => {
    // The list opens on its first fight, which may be the running one.
    if (!answered) return [];
    return running ? [running, ...saved] : saved;
  }, [answered, running, saved]);

  const { filters, change } = useFightFilters(sequence);
  const others = useMemo(() => shownEntries(saved, filters, catalog), [saved, filters, catalog]);
  const entries = useMemo((): HistoryEntry[] => {
    if (!answered) return [];
    return running ? [{ kind: 'fight', fight: running }, ...others] : others;
  }, [answered, running, others]);
  const shown = useMemo(() => entryFights(entries), [entries]);
  const { selected, ended, unknown, choose } = useFightSelection(shown, fights, focus, sequence);
  const { selectedRun, openRun, closeRun } = useRunSelection(entries, focus, sequence);
  const { state } = useWholeFight(selectedRun ? null : selected);
  const [lastSelected, setLastSelected] = useRequestState<MeterFight | null>(sequence, null);
  let last = selected ?? lastSelected;
  // Its last figures stay until its saved copy is here, which knows how it ended, or for good.
  if (ended && last) last = stoppedFight((told && namedFight([told], last)) ?? last);
  if (last !== lastSelected) setLastSelected(last);

  const actions = useLocalFightActions({
    canBackUp,
    publications: history?.publications ?? {},
    saved,
    inventory,
    reread,
    onDeleted(fight) {
      const place = shown.findIndex(({ sourceKey }) => sourceKey === fight.sourceKey);
      choose(shown[place + 1] ?? shown[place - 1] ?? null, fight);
    },
  });

  async function clear() {
    actions.clearNotice();
    await bridge.clearAion2Combats();
    await reread();
    if (selected && !selected.live && !selected.favorite) choose(null, selected);
  }

  function open(fight: MeterFight) {
    closeRun();
    choose(fight);
    recordFightOpened(bridge);
  }

  if (failed) {
    return (
      <CombatEmptyState warning>
        Your fights could not be read. The saved file is kept.
      </CombatEmptyState>
    );
  }
  if (!history || !answered) return <CombatEmptyState>Loading fights…</CombatEmptyState>;

  const note = history.error && (
    <FightNote status warning>
      {history.error}
    </FightNote>
  );
  if (fights.length === 0 && !ended) {
    return (
      <>
        {note}
        <CombatEmptyState>
          {settings?.damageMeter === false
            ? "Capture is off, so fights aren't measured."
            : 'No fights yet. They appear here as you play.'}
        </CombatEmptyState>
      </>
    );
  }

  const clearHistory = (
    <ClearHistoryButton
      count={saved.filter(({ favorite }) => !favorite).length}
      // While older fights are still to come, the count is too low.
      disabled={actions.busy || history.partial}
      onClear={clear}
    />
  );

  function emptyText() {
    if (history?.partial) return 'Loading fights…';
    return unknown
      ? "This fight isn't in your history yet. A fight that isn't saved, like a non-boss fight with Save fights on Bosses only, can't be reopened."
      : 'No fights match these filters.';
  }

  function detail(fight: MeterFight) {
    const common = {
      fight,
      catalog,
      focus,
      sequence,
      comparisonFights: saved,
      run: runOf(entries, fight.sourceKey),
      onOpenRun: openRun,
    };
    if (fight.sourceKey === 'live') {
      const kind = historyFightKind(fight, catalog);
      const kept = !settings || savesFights(kind, settings);
      return (
        <FightDetail {...common}>
          {fight.live && kept && (
            <FightNote>Still fighting. It is saved here when the combat ends.</FightNote>
          )}
          {ended && settled.includes(fight.startedAt) && (
            <FightNote status>This fight wasn't saved.</FightNote>
          )}
        </FightDetail>
      );
    }
    return (
      <FightDetail
        {...common}
        actions={<LocalFightButtons fight={fight} actions={actions} />}
        endActions={<LocalFightEndButtons fight={fight} actions={actions} />}
      >
        <LocalFightNotes fight={fight} actions={actions} />
      </FightDetail>
    );
  }

  function pane() {
    if (selectedRun) return <RunSummary run={selectedRun} catalog={catalog} onOpen={open} />;
    // While filters hide every fight, the last one keeps its open tab and player.
    const visible = selected !== null || ended;
    return (
      <>
        {!visible && <CombatEmptyState>{emptyText()}</CombatEmptyState>}
        {last && <Activity mode={visible ? 'visible' : 'hidden'}>{detail(last)}</Activity>}
      </>
    );
  }

  return (
    <>
      {note}
      <FightBrowser
        label="Fights on this PC"
        fights={shown}
        entries={entries}
        all={fights}
        filters={filters}
        onFilter={change}
        filtered={fights.length > 0}
        catalog={catalog}
        selected={selected}
        onSelect={open}
        selectedRun={selectedRun}
        onSelectRun={openRun}
        focus={focus}
        sequence={sequence}
        clearHistory={clearHistory}
        footer={
          <HistoryFooter saved={saved.length} inventory={inventory}>
            {clearHistory}
          </HistoryFooter>
        }
      >
        <LastReady ready={state !== 'loading'}>{pane()}</LastReady>
      </FightBrowser>
    </>
  );
}

/** One line, since the fights need the room; the rest is in its tip. */
function Limit({ children }: { children: string }) {
  return (
    <Tip content={children}>
      <p className="truncate px-1.5">{children}</p>
    </Tip>
  );
}

interface HistoryFooterProps {
  saved: number;
  inventory: BackupInventory | undefined;
  children: ReactNode;
}

function HistoryFooter({ saved, inventory, children }: HistoryFooterProps) {
  return (
    <footer className="flex flex-col gap-1 border-t pt-1.5 text-2xs text-faint">
      <Limit>
        {`${saved}/${LOCAL_FIGHTS} local fights · oldest non-favorite replaced as you play.`}
      </Limit>
      {inventory && (
        <Limit>
          {`${inventory.count}/${inventory.limit} account backups · oldest non-favorite replaced when full.`}
        </Limit>
      )}
      {children}
    </footer>
  );
}
