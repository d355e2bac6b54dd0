import { ChevronRight } from 'lucide-react';
import { memo, useId, useState } from 'react';
import { cn } from '@/lib/utils';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import type { NumberStyle } from '../../../hud/use-meter-preferences';
import { counted } from '../../../ui/counted';
import { calendarDateTime, timeAgo } from '../../../ui/time';
import { AreaTip } from '../../../ui/tip-area';
import { combatTime } from '../../meter/frames/combat-time';
import { perUpdate } from '../../meter/frames/per-update';
import { meterFigure } from '../../meter/meter-numbers';
import { FightRate, ownPlace } from '../fight-badges';
import { OutcomeBadge, TargetName } from '../fight-labels';
import { LIST_ROW, LIST_ROW_STATE, ListRow } from '../list-row';
import { type FightRun, holdsFight, type RunPull, runTotals } from './dungeon-runs';

interface PullRowProps {
  pull: RunPull;
  catalog: CombatCatalog | null;
  numbers: NumberStyle;
  selected: boolean;
  onSelect: (fight: MeterFight) => void;
}

/** One fight of a run. */
export const PullRow = memo(function PullRow({
  pull,
  catalog,
  numbers,
  selected,
  onSelect,
}: PullRowProps) {
  const { fight, boss, attempt, tries, outcome } = pull;
  const own = ownPlace(fight);
  return (
    <ListRow
      selected={selected}
      onSelect={() => onSelect(fight)}
      className={cn('pl-6', selected && 'shadow-[inset_2px_0_var(--color-primary)]')}
    >
      <span className="flex w-full items-center gap-1">
        <TargetName
          catalog={catalog}
          target={{ templateCode: fight.targetCode }}
          className={boss ? 'font-semibold' : undefined}
        />
        <OutcomeBadge outcome={outcome} attempt={attempt} />
        {outcome && tries !== null && tries > 1 && (
          <span className="shrink-0 text-2xs text-faint">try {attempt}</span>
        )}
      </span>
      <span className="flex w-full items-baseline gap-1.5 text-2xs tabular-nums">
        <span className="text-muted">{combatTime(fight.durationMs)}</span>
        <FightRate dps={fight.dps} numbers={numbers} />
        {own && (
          <AreaTip content="Your DPS and your place in the party">
            <span className="ml-auto truncate text-muted">
              you {meterFigure(own.dps, numbers)} · #{own.rank}
            </span>
          </AreaTip>
        )}
      </span>
    </ListRow>
  );
});

const totalsOf = perUpdate(runTotals);

function runLine(run: FightRun) {
  const { runMs, bosses, bossesKilled, dungeonBosses, wipes } = totalsOf(run);
  return [
    combatTime(runMs),
    bosses > 0
      ? `${bossesKilled}/${counted(dungeonBosses ?? bosses, 'boss', 'bosses')}`
      : counted(run.pulls.length, 'fight'),
    wipes > 0 && counted(wipes, 'wipe'),
  ]
    .filter(Boolean)
    .join(' · ');
}

const CHEVRON = 'shrink-0 text-faint transition-transform motion-reduce:transition-none';

interface RunEntryProps {
  run: FightRun;
  catalog: CombatCatalog | null;
  /** Epoch milliseconds, to the minute. */
  now: number;
  numbers: NumberStyle;
  selectedRun: FightRun | null;
  selected: MeterFight | null;
  onSelectRun: (run: FightRun) => void;
  onSelect: (fight: MeterFight) => void;
}

/** A dungeon run, which shows its fights while it or one of them is selected. */
export const RunEntry = memo(function RunEntry({
  run,
  catalog,
  now,
  numbers,
  selectedRun,
  selected,
  onSelectRun,
  onSelect,
}: RunEntryProps) {
  const [trashOpen, setTrashOpen] = useState(false);
  const trashId = useId();
  const { dungeon, startedAt, pulls } = run;
  const current = selectedRun?.key === run.key;
  /** While a run is open, none of the fights is. */
  const selectedKey = selectedRun ? undefined : selected?.sourceKey;
  const expanded = current || holdsFight(run, selectedKey);

  const latestFirst = pulls.toReversed();
  const trash = latestFirst.filter(({ boss }) => !boss);
  const row = (pull: RunPull) => (
    <li key={pull.fight.sourceKey}>
      <PullRow
        pull={pull}
        catalog={catalog}
        numbers={numbers}
        selected={pull.fight.sourceKey === selectedKey}
        onSelect={onSelect}
      />
    </li>
  );
  return (
    <div className={cn('rounded-md', expanded && 'bg-muted/40')}>
      <button
        type="button"
        aria-expanded={expanded}
        aria-current={current ? 'true' : undefined}
        onClick={() => onSelectRun(run)}
        className={cn(
          LIST_ROW,
          'flex items-start gap-1',
          current ? LIST_ROW_STATE.selected : LIST_ROW_STATE.other,
        )}
      >
        <ChevronRight
          aria-hidden
          className={cn(CHEVRON, 'mt-px size-3.5', expanded && 'rotate-90')}
        />
        <span className="flex min-w-0 flex-1 flex-col gap-0.5">
          <span className="flex items-baseline gap-1.5">
            <AreaTip content={dungeon.name}>
              <span className="truncate font-semibold">{dungeon.name}</span>
            </AreaTip>
            {dungeon.difficulty && (
              <span className="shrink-0 text-2xs text-muted">{dungeon.difficulty}</span>
            )}
            <AreaTip content={calendarDateTime(startedAt)}>
              <span className="ml-auto shrink-0 text-2xs text-faint">
                {timeAgo(startedAt, now)}
              </span>
            </AreaTip>
          </span>
          <span className="truncate text-2xs text-muted tabular-nums">{runLine(run)}</span>
        </span>
      </button>
      {expanded && (
        <ol aria-label={`${dungeon.name} tries`}>
          {latestFirst.filter(({ boss }) => boss).map(row)}
          {trash.length > 0 && (
            <li>
              <button
                type="button"
                aria-expanded={trashOpen}
                aria-controls={trashOpen ? trashId : undefined}
                onClick={() => setTrashOpen(!trashOpen)}
                className={cn(
                  LIST_ROW,
                  LIST_ROW_STATE.other,
                  'flex items-center gap-1 pl-6 text-2xs text-muted',
                )}
              >
                <ChevronRight
                  aria-hidden
                  className={cn(CHEVRON, 'size-3', trashOpen && 'rotate-90')}
                />
                {counted(trash.length, 'trash fight')}
              </button>
              {trashOpen && (
                <ol id={trashId} aria-label="Trash fights">
                  {trash.map(row)}
                </ol>
              )}
            </li>
          )}
        </ol>
      )}
    </div>
  );
});
