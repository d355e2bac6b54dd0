import { Skull } from 'lucide-react';
import { type FightDeath, fightDeaths, survival } from '@/lib/aion2-combat/fight-deaths';
import type { DeathLastHit } from '@/shared/aion2-combat/survival';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { cn } from '../../../ui/cn';
import { Tip } from '../../../ui/flat/tooltip';
import { localeNumber } from '../../../ui/locale';
import { experimentalCombatLabels } from '../../analysis/experimental-combat-labels';
import { skillLabel, targetLabel } from '../../meter/combat-labels';
import { combatTime } from '../../meter/frames/combat-time';
import { meterClass } from '../../meter/meter-classes';
import { fightPlayer } from '../fight-player';
import { EmptyTab } from '../fight-view-pieces';

interface DeathsTabProps {
  fight: MeterFight;
  detail: CombatDetail;
  catalog: CombatCatalog | null;
}

/** Who died, to what, and how long they stayed down. */
export function DeathsTab({ fight, detail, catalog }: DeathsTabProps) {
  const { healthRead, players } = survival(detail);
  if (healthRead === 0) {
    return (
      <EmptyTab title="Deaths were not read">
        No player's health was read in this fight, so deaths are unknown.
      </EmptyTab>
    );
  }
  const { live, durationMs } = fight;
  const deaths = fightDeaths(detail, durationMs);
  const coverage =
    healthRead < players &&
    `Health was read for ${healthRead} of ${players} players; the others' deaths are unknown.`;
  if (deaths.length === 0) {
    return (
      <EmptyTab title={coverage ? 'No recorded deaths' : 'Nobody died'}>
        {coverage || (!live && 'Every player made it through this fight.')}
      </EmptyTab>
    );
  }
  const down = deaths.filter(({ reviveAtMs }) => reviveAtMs === null).length;
  const notes = [down > 0 && !live && `${down} still down at the end`, coverage].filter(Boolean);
  return (
    <div className="grid gap-2">
      {notes.length > 0 && <p className="text-muted text-xs">{notes.join(' · ')}</p>}
      <ol className="divide-y overflow-hidden rounded-lg border bg-card">
        {deaths.map((death) => (
          <Death
            key={`${death.key}-${death.atMs}`}
            death={death}
            player={fightPlayer(fight, death.key)}
            catalog={catalog}
            live={live}
          />
        ))}
      </ol>
    </div>
  );
}

interface DeathProps {
  death: FightDeath;
  player: ReturnType<typeof fightPlayer>;
  catalog: CombatCatalog | null;
  live: boolean;
}

function Death({ death, player: { name, classId, own }, catalog, live }: DeathProps) {
  const { atMs, reviveAtMs, downMs, lastHit } = death;
  const known = meterClass(classId);
  return (
    <li className="grid grid-cols-[2.75rem_minmax(0,1fr)] gap-x-2 px-3 py-2 text-xs">
      <span className="text-muted leading-5">{combatTime(atMs)}</span>
      <div className="grid min-w-0 gap-0.5">
        <div className="flex min-w-0 flex-wrap items-center gap-x-1.5">
          {known && <img src={known.icon} alt={known.label} className="size-4 opacity-80" />}
          <strong className={cn('truncate font-semibold text-sm', own && 'text-accent-foreground')}>
            {name}
          </strong>
          {lastHit ? (
            <LastHit hit={lastHit} catalog={catalog} />
          ) : (
            <span className="text-muted">died</span>
          )}
        </div>
        {reviveAtMs === null ? (
          <span className="flex items-center gap-1 text-warning">
            <Skull aria-hidden="true" className="size-3" />
            {live ? 'Down' : 'Still down when the fight ended'}
          </span>
        ) : (
          <span className="text-faint">Back {Math.round(downMs / 1000)} s later</span>
        )}
      </div>
    </li>
  );
}

function LastHit({ hit, catalog }: { hit: DeathLastHit; catalog: CombatCatalog | null }) {
  const { skillCode, source, amount } = hit;
  const by =
    source.templateCode === null
      ? experimentalCombatLabels[source.kind]
      : targetLabel(catalog, source).name;
  return (
    <Tip
      content={`The last hit seen before the death, ${localeNumber(amount)} damage. Usually the killing blow, not always.`}
    >
      <span className="min-w-0 text-muted">
        last hit <span className="text-foreground">{skillLabel(catalog, skillCode).name}</span> ·{' '}
        {by}
      </span>
    </Tip>
  );
}
