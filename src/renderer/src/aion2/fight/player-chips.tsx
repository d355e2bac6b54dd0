import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import type { FightActor } from '../history/fight-actors';
import { ClassIcon } from '../meter/class-icon';
import { meterClass } from '../meter/meter-classes';
import { meterRate } from '../meter/meter-numbers';

interface PlayerChipsProps {
  fight: Pick<MeterFight, 'members'>;
  actors: readonly FightActor[];
  selected: string | null;
  onSelect: (key: string) => void;
}

/** The choice of the player whose figures are shown. */
export function PlayerChips({ fight, actors, selected, onSelect }: PlayerChipsProps) {
  const { numbers } = useMeterPreferences().preferences;
  return (
    <ul aria-label="Player" className="flex flex-wrap gap-1">
      {actors.map(({ key, name, classId }) => {
        const known = meterClass(classId);
        const dps = fight.members.find((member) => member.key === key)?.dps;
        return (
          <li key={key} className="min-w-0">
            <Tip content={known ? `${name} · ${known.label}` : name}>
              <button
                type="button"
                aria-pressed={key === selected}
                onClick={() => onSelect(key)}
                className={cn(
                  'flex h-7 max-w-48 items-center gap-1.5 rounded-md border px-2 text-xs transition-colors',
                  key === selected
                    ? 'border-transparent bg-active text-foreground'
                    : 'text-muted hover:bg-control-hover hover:text-foreground',
                )}
              >
                <ClassIcon classId={classId} className="size-3.5" />
                <span className="truncate font-medium">{name}</span>
                {dps != null && (
                  <span className="shrink-0 text-muted">{meterRate(dps, numbers)}</span>
                )}
              </button>
            </Tip>
          </li>
        );
      })}
    </ul>
  );
}
