import { type ReactNode, useDeferredValue, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { FightFocus, MeterFight } from '@/shared/fights/aion2-fight-entries';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { cn } from '../../ui/cn';
import { useLocalMinute } from '../../ui/hooks/use-now';
import { createNearWatch, LazyItem } from '../../ui/lazy-item';
import { TipArea } from '../../ui/tip-area';
import { FightFilterBar } from './fight-filter-bar';
import type { FightFilters } from './fight-filters';
import { FightRow } from './fight-row';
import { HistoryPicker } from './history-picker';
import { type FightRun, type HistoryEntry, holdsFight } from './runs/dungeon-runs';
import { RunEntry } from './runs/run-entry';

/** More than fit into the tallest window. */
const EAGER_ROWS = 24;

interface FightBrowserProps {
  /** The list's name. */
  label: string;
  /** What the filters let through, in order. */
  fights: readonly MeterFight[];
  /** Every fight that there is. */
  all: readonly MeterFight[];
  /** Shown in place of `fights`, with runs among them. */
  entries?: readonly HistoryEntry[];
  filters: FightFilters;
  onFilter: (change: Partial<FightFilters>) => void;
  catalog: CombatCatalog | null;
  selected: MeterFight | null;
  onSelect: (fight: MeterFight) => void;
  selectedRun?: FightRun | null;
  onSelectRun?: (run: FightRun) => void;
  focus?: FightFocus | null;
  /** Another number brings the selected fight to the front again. */
  sequence?: number;
  /** The selected fight or run. */
  children?: ReactNode;
  footer?: ReactNode;
  clearHistory?: ReactNode;
  paginated?: boolean;
  /** An empty list is the filters' doing. */
  filtered?: boolean;
  /** The whole list is being read anew. */
  pending?: boolean;
}

/** A list of fights beside the one that is open; where it is narrow, one of the two. */
export function FightBrowser({
  label,
  fights,
  all,
  entries,
  filters,
  onFilter,
  catalog,
  selected,
  onSelect,
  selectedRun = null,
  onSelectRun,
  focus,
  sequence = 0,
  children,
  footer,
  clearHistory,
  paginated = false,
  filtered = true,
  pending = false,
}: FightBrowserProps) {
  const { numbers } = useMeterPreferences().preferences;
  // A new minute changes the age of every row, which can wait for what the user does.
  const now = useDeferredValue(useLocalMinute());
  const [watch] = useState(createNearWatch);

  const opensInFront = Boolean(focus || selected);
  const [pane, setPane] = useState({ sequence, inFront: opensInFront });
  if (pane.sequence !== sequence) setPane({ sequence, inFront: opensInFront });
  const showPane = (inFront: boolean) => setPane((before) => ({ ...before, inFront }));

  // The filters and the rows of a long list are drawn again only when they change, so their
  // handlers never do.
  const host = useRef({ onFilter, onSelect, onSelectRun });
  useLayoutEffect(() => {
    host.current = { onFilter, onSelect, onSelectRun };
  });
  const [choose] = useState(() => ({
    filter: (change: Partial<FightFilters>) => host.current.onFilter(change),
    fight: (fight: MeterFight) => openPane(() => host.current.onSelect(fight)),
    run: (run: FightRun) => openPane(() => host.current.onSelectRun?.(run)),
  }));

  const column = useRef<HTMLDivElement>(null);
  const section = useRef<HTMLElement>(null);
  /** Where it takes the list's place, the pressed row is gone, and the focus goes to the picker. */
  function openPane(open: () => void) {
    flushSync(() => {
      showPane(true);
      open();
    });
    if (!column.current?.checkVisibility()) section.current?.querySelector('button')?.focus();
  }
  /** The picker would leave the focus to the list's last button, which clears the history. */
  function browse() {
    flushSync(() => showPane(false));
    const find = (selector: string) => column.current?.querySelector<HTMLElement>(selector);
    (find('[aria-current]') ?? find('input'))?.focus();
  }

  const shown = entries ?? fights.map((fight): HistoryEntry => ({ kind: 'fight', fight }));
  const row = (entry: HistoryEntry) =>
    entry.kind === 'run' ? (
      <RunEntry
        run={entry.run}
        catalog={catalog}
        now={now}
        numbers={numbers}
        selectedRun={selectedRun}
        selected={holdsFight(entry.run, selected?.sourceKey) ? selected : null}
        onSelectRun={choose.run}
        onSelect={choose.fight}
      />
    ) : (
      <FightRow
        fight={entry.fight}
        now={now}
        catalog={catalog}
        numbers={numbers}
        selected={!selectedRun && entry.fight.sourceKey === selected?.sourceKey}
        onSelect={choose.fight}
      />
    );

  return (
    <div className="@container/fights flex min-h-0 min-w-0 flex-1">
      <div
        ref={column}
        className={cn(
          'min-h-0 w-full shrink-0 flex-col gap-1.5 overflow-y-auto [scrollbar-width:thin] @min-[760px]/fights:flex @min-[760px]/fights:w-[15rem] @min-[760px]/fights:border-r @min-[760px]/fights:pr-2',
          pane.inFront ? 'hidden' : 'flex',
        )}
      >
        <FightFilterBar
          all={all}
          filters={filters}
          onFilter={choose.filter}
          catalog={catalog}
          paginated={paginated}
        />
        {pending && (
          <p role="status" className="px-1.5 text-2xs text-faint">
            Updating fights…
          </p>
        )}
        <TipArea className="flex min-h-28 flex-1 flex-col">
          <ol
            aria-label={label}
            aria-busy={pending || undefined}
            className="flex min-h-0 flex-1 flex-col gap-px overflow-y-auto overscroll-contain [scrollbar-width:thin]"
          >
            {fights.length === 0 ? (
              // While the list loads, nobody knows that yet.
              <li hidden={pending || !filtered} className="px-1.5 py-3 text-muted text-xs">
                No fights match these filters.
              </li>
            ) : (
              shown.map((entry, place) => (
                <LazyItem
                  key={
                    entry.kind === 'run'
                      ? `run:${entry.run.key}`
                      : (entry.fight.uploadId ?? entry.fight.sourceKey)
                  }
                  watch={watch}
                  eager={place < EAGER_ROWS}
                  placeholderClassName="h-14 shrink-0"
                >
                  {row(entry)}
                </LazyItem>
              ))
            )}
          </ol>
        </TipArea>
        {footer}
      </div>
      <section
        ref={section}
        aria-label="Fight"
        className={cn(
          'min-h-0 min-w-0 flex-1 flex-col gap-2 overflow-y-auto overscroll-contain px-2 pt-1 [scrollbar-gutter:stable] @min-[760px]/fights:flex @min-[760px]/fights:pl-3',
          pane.inFront ? 'flex' : 'hidden',
        )}
      >
        <div className="flex shrink-0 @min-[760px]/fights:hidden">
          <HistoryPicker
            fights={all}
            selected={selected}
            selectedRun={selectedRun}
            catalog={catalog}
            now={now}
            numbers={numbers}
            clearHistory={clearHistory}
            onSelect={onSelect}
            onBrowse={browse}
          />
        </div>
        {children}
      </section>
    </div>
  );
}
