import { Star } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import type { NumberStyle } from '../../hud/use-meter-preferences';
import { timeAgo } from '../../ui/time';
import { targetLabel } from '../meter/combat-labels';
import { combatTime } from '../meter/frames/combat-time';
import { FightRate, KindBadge } from './fight-badges';
import { COMPARE, fightsWithinParty, historyFightKind } from './fight-filters';
import { RecentPicker } from './recent-picker';
import type { FightRun } from './runs/dungeon-runs';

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
    <RecentPicker
      title={label}
      details={details}
      label="Recent fights"
      focusesFirst={selected === null}
      browse="All fights and filters"
      onBrowse={onBrowse}
      action={clearHistory}
      entries={recentFights(fights, selected).map((fight) => ({
        key: fight.uploadId ?? fight.sourceKey,
        chosen: fight.sourceKey === selected?.sourceKey,
        title: (
          <>
            {fight.favorite && (
              <Star
                role="img"
                aria-label="Favorite"
                className="size-3 shrink-0 fill-current text-warning"
              />
            )}
            <span className="truncate">{nameOf(fight)}</span>
            {fight.targetCode !== null && <KindBadge kind={historyFightKind(fight, catalog)} />}
          </>
        ),
        figure: <FightRate dps={fight.dps} numbers={numbers} />,
        details: timesOf(fight),
        onSelect: () => onSelect(fight),
      }))}
    />
  );
}
