import { Star } from 'lucide-react';
import { memo } from 'react';
import { bossDungeon, bossDungeonLabel } from '@/shared/aion2-combat/dungeons';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import type { NumberStyle } from '../../hud/use-meter-preferences';
import { localeNumber } from '../../ui/locale';
import { calendarDateTime, timeAgo } from '../../ui/time';
import { AreaTip } from '../../ui/tip-area';
import { combatTime } from '../meter/frames/combat-time';
import { meterFigure } from '../meter/meter-numbers';
import { ClassIcons, FightRate, KindBadge, ScopeBadge } from './fight-badges';
import { historyFightKind } from './fight-filters';
import { OutcomeBadge, TargetName } from './fight-labels';
import { ListRow } from './list-row';
import { fightOutcome } from './runs/dungeon-runs';

interface FightRowProps {
  fight: MeterFight;
  /** Epoch milliseconds, to the minute. */
  now: number;
  catalog: CombatCatalog | null;
  numbers: NumberStyle;
  selected: boolean;
  onSelect: (fight: MeterFight) => void;
}

function ResultBadge({ fight, catalog }: Pick<FightRowProps, 'fight' | 'catalog'>) {
  const outcome = fightOutcome(fight, catalog);
  if (outcome) return <OutcomeBadge outcome={outcome} />;
  if (fight.targetCode === null) return null;
  return <KindBadge kind={historyFightKind(fight, catalog)} />;
}

function FightAge({ fight: { startedAt }, now }: Pick<FightRowProps, 'fight' | 'now'>) {
  const tip =
    startedAt === null ? 'When this fight started is unknown' : calendarDateTime(startedAt);
  return (
    <AreaTip content={tip}>
      <span className="shrink-0 text-2xs text-faint">
        {startedAt === null ? 'Time unknown' : timeAgo(startedAt, now)}
      </span>
    </AreaTip>
  );
}

/** One fight of a list. */
export const FightRow = memo(function FightRow({
  fight,
  now,
  catalog,
  numbers,
  selected,
  onSelect,
}: FightRowProps) {
  const { targetCode, damage } = fight;
  const dungeon = bossDungeon(targetCode);
  return (
    <ListRow selected={selected} onSelect={() => onSelect(fight)}>
      <span className="flex w-full items-center gap-1">
        <ScopeBadge fight={fight} />
        <ResultBadge fight={fight} catalog={catalog} />
        {fight.favorite && (
          <Star
            role="img"
            aria-label="Favorited"
            className="size-3 shrink-0 fill-current text-warning"
          />
        )}
        <TargetName
          catalog={catalog}
          target={{ templateCode: targetCode }}
          className="flex-1 font-medium"
        />
        <FightAge fight={fight} now={now} />
        {fight.partial && (
          <AreaTip content="Some damage may be missing">
            <span
              role="img"
              aria-label="Damage may be partial"
              className="size-1.5 shrink-0 rounded-full bg-warning"
            />
          </AreaTip>
        )}
      </span>
      {dungeon && (
        <span className="w-full truncate text-2xs text-muted">{bossDungeonLabel(dungeon)}</span>
      )}
      <span className="flex w-full items-center gap-1.5 text-2xs tabular-nums">
        <span className="shrink-0 text-muted">{combatTime(fight.durationMs)}</span>
        <AreaTip
          content={damage === null ? 'Damage unavailable' : `${localeNumber(damage)} total damage`}
        >
          <span className="shrink-0">{meterFigure(damage, numbers)}</span>
        </AreaTip>
        <ClassIcons fight={fight} />
        <span className="ml-auto text-xs">
          <FightRate dps={fight.dps} numbers={numbers} />
        </span>
      </span>
    </ListRow>
  );
});
