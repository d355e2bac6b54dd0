import { ChevronDown, Star } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import type { NumberStyle } from '../../hud/use-meter-preferences';
import { cn } from '../../ui/cn';
import { Popover, PopoverContent, PopoverTrigger } from '../../ui/raised/popover';
import { timeAgo } from '../../ui/time';
import { targetLabel } from '../meter/combat-labels';
import { combatTime } from '../meter/combat-time';
import type { FightRun } from './dungeon-runs';
import { FightRate, KindBadge } from './fight-badges';
import { COMPARE, fightsWithinParty, historyFightKind } from './fight-filters';
import { HISTORY_PICKER, movePickerFocus } from './history-picker-parts';

export const PICKER_FIGHTS = 5;

interface HistoryPickerProps {
  fights: readonly MeterFight[];
  selected: MeterFight | null;
  selectedRun?: FightRun | null;
  catalog: CombatCatalog | null;
  /** Epoch milliseconds, to the minute. */
  now: number;
  numbers: NumberStyle;
  /** Stands at the end of the popup. */
  clearHistory?: ReactNode;
  onSelect: (fight: MeterFight) => void;
  onBrowse: () => void;
}

/** Each told once, as in the list; the selected one whatever it is. */
function recentFights(fights: readonly MeterFight[], selected: MeterFight | null) {
  const retold = fightsWithinParty(fights);
  return fights
    .filter((fight) => !retold.has(fight) || fight.sourceKey === selected?.sourceKey)
    .toSorted((one, other) => Number(other.live) - Number(one.live) || COMPARE.newest(one, other))
    .slice(0, PICKER_FIGHTS);
}

function fightAge({ live, startedAt }: MeterFight, now: number) {
  if (live) return 'Live';
  return startedAt === null ? 'Time unknown' : timeAgo(startedAt, now);
}

/** Chooses among the latest fights where there is no room for the whole list. */
export function HistoryPicker({
  fights,
  selected,
  selectedRun = null,
  catalog,
  now,
  numbers,
  clearHistory,
  onSelect,
  onBrowse,
}: HistoryPickerProps) {
  const [open, setOpen] = useState(false);
  const list = useRef<HTMLDivElement>(null);
  const nameOf = ({ targetCode }: MeterFight) =>
    targetLabel(catalog, { templateCode: targetCode }).name;
  const timesOf = (fight: MeterFight) =>
    `${combatTime(fight.durationMs)} · ${fightAge(fight, now)}`;

  let label = 'Choose a fight';
  let details: string | null = null;
  if (selectedRun) {
    label = `${selectedRun.dungeon.name} run`;
    details = timeAgo(selectedRun.startedAt, now);
  } else if (selected) {
    label = nameOf(selected);
    details = timesOf(selected);
  }

  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger className={HISTORY_PICKER.trigger}>
        <span className="truncate">{label}</span>
        {details && <span className="shrink-0 font-normal text-faint">· {details}</span>}
        <ChevronDown aria-hidden />
      </PopoverTrigger>
      <PopoverContent
        data-dense-type=""
        align="start"
        className={HISTORY_PICKER.popup}
        initialFocus={() =>
          list.current?.querySelector(selected ? '[aria-selected="true"]' : '[role="option"]')
        }
      >
        <div
          ref={list}
          role="listbox"
          tabIndex={-1}
          aria-label="Recent fights"
          onKeyDown={movePickerFocus}
        >
          {recentFights(fights, selected).map((fight) => {
            const chosen = fight.sourceKey === selected?.sourceKey;
            return (
              <button
                key={fight.uploadId ?? fight.sourceKey}
                type="button"
                role="option"
                aria-selected={chosen}
                onClick={() => {
                  onSelect(fight);
                  setOpen(false);
                }}
                className={cn(HISTORY_PICKER.option, chosen && 'bg-muted/60')}
              >
                <span className="flex min-w-0 items-center gap-1">
                  {fight.favorite && (
                    <Star
                      role="img"
                      aria-label="Favorite"
                      className="size-3 shrink-0 fill-current text-warning"
                    />
                  )}
                  <span className="truncate">{nameOf(fight)}</span>
                  {fight.targetCode !== null && (
                    <KindBadge kind={historyFightKind(fight, catalog)} />
                  )}
                </span>
                <FightRate dps={fight.dps} numbers={numbers} />
                <span className="col-span-2 text-faint text-xs">{timesOf(fight)}</span>
              </button>
            );
          })}
        </div>
        <div className={HISTORY_PICKER.footer}>
          <button
            type="button"
            onClick={() => {
              setOpen(false);
              onBrowse();
            }}
            className="h-6 rounded-md px-1.5 font-medium transition-colors hover:bg-control-hover"
          >
            All fights and filters
          </button>
          {clearHistory}
        </div>
      </PopoverContent>
    </Popover>
  );
}
