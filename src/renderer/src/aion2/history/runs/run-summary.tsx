import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { type NumberStyle, useMeterPreferences } from '../../../hud/use-meter-preferences';
import { cn } from '../../../ui/cn';
import { counted } from '../../../ui/counted';
import { Tip } from '../../../ui/flat/tooltip';
import { localeNumber } from '../../../ui/locale';
import { calendarDateTime } from '../../../ui/time';
import { type HeadlineMetric, HeadlineNumbers, Rail } from '../../fight/fight-view-pieces';
import { targetLabel } from '../../meter/combat-labels';
import { combatTime } from '../../meter/frames/combat-time';
import { meterFigure, percentText } from '../../meter/meter-numbers';
import { DamageRanking } from '../../meter/ranking/damage-ranking';
import { FightBadge, OutcomeBadge, TargetName } from '../fight-labels';
import {
  type FightRun,
  type RunBoss,
  type RunTotals,
  runBosses,
  runRanking,
  runTotals,
} from './dungeon-runs';
import { RunTimeline } from './run-timeline';

interface BossRowProps {
  boss: RunBoss;
  catalog: CombatCatalog | null;
  onOpen: (fight: MeterFight) => void;
}

function triesLine({ tries, shown, wipes }: RunBoss) {
  const time = combatTime(shown.fight.durationMs);
  if (tries.length < 2) return time;
  const first = shown.outcome === 'kill' ? time : `last try ${time}`;
  const wiped = wipes > 0 ? `, ${counted(wipes, 'wipe')}` : '';
  return `${first} · ${counted(tries.length, 'try', 'tries')}${wiped}`;
}

/** A boss of a run, which opens the try that stands for it. */
export function BossRow({ boss, catalog, onOpen }: BossRowProps) {
  const { numbers } = useMeterPreferences().preferences;
  const { fight, outcome, attempt } = boss.shown;
  const [top] = fight.members.toSorted((one, other) => (other.damage ?? -1) - (one.damage ?? -1));
  return (
    <button
      type="button"
      onClick={() => onOpen(fight)}
      className="flex w-full min-w-0 items-center gap-2 rounded-md px-2 py-1.5 text-left transition-colors hover:bg-control-hover"
    >
      <span className="flex min-w-0 flex-1 flex-col gap-0.5">
        <span className="flex items-center gap-1.5 text-sm">
          <TargetName
            catalog={catalog}
            target={{ templateCode: boss.targetCode }}
            className="font-medium"
            iconSize="size-4"
          />
          <OutcomeBadge outcome={outcome} attempt={attempt} />
        </span>
        <span className="flex gap-1 text-muted text-xs tabular-nums">
          <span className="shrink-0">{triesLine(boss)}</span>
          {top?.name && (
            <span className="truncate">
              · Top{' '}
              <span className={cn((top.own || top.key === 'own') && 'text-accent-foreground')}>
                {top.name}
              </span>
              {top.share !== null && ` ${percentText(top.share)}`}
            </span>
          )}
        </span>
      </span>
      <Tip content={`${fight.scope === 'own' ? 'Your' : 'Party'} DPS on this try`}>
        <span className="shrink-0 font-semibold text-sm tabular-nums">
          {meterFigure(fight.dps, numbers)}
          <span className="font-normal text-muted text-xs">/s</span>
        </span>
      </Tip>
      <ChevronRight aria-hidden className="size-4 shrink-0 text-faint" />
    </button>
  );
}

/** How many of its bosses a run has killed. */
function RunProgress({ bossesKilled, dungeonBosses, bosses }: RunTotals) {
  const toClear = dungeonBosses ?? bosses;
  if (toClear === 0) return null;
  if (bossesKilled >= toClear) {
    return (
      <FightBadge tone="success" tip="Every boss of this dungeon died in this run">
        Cleared
      </FightBadge>
    );
  }
  return (
    <FightBadge tip="Bosses that died in this run, of the dungeon's bosses">
      {bossesKilled} of {counted(toClear, 'boss', 'bosses')}
    </FightBadge>
  );
}

function deathMetric({ count, complete }: RunTotals['deaths']): HeadlineMetric {
  if (count === null) {
    return {
      label: 'deaths',
      value: '—',
      hint: "No player's health was read in this run, so deaths are unknown",
    };
  }
  return {
    label: complete ? 'deaths' : 'recorded deaths',
    value: `${count}`,
    hint: complete
      ? "Every player's health was read in every fight"
      : 'Health was not read for every player in every fight, so there may be more',
  };
}

function runMetrics(totals: RunTotals, whose: string, numbers: NumberStyle): HeadlineMetric[] {
  const { runMs, combatMs, damage, dps, deaths } = totals;
  return [
    {
      label: 'run time',
      value: combatTime(runMs),
      hint: 'From the first pull to the end of the last',
    },
    {
      label: 'in combat',
      value: combatTime(combatMs),
      hint: "The run's fights added up, without the time between them",
    },
    {
      label: `${whose} damage`,
      value: meterFigure(damage, numbers),
      hint: `${localeNumber(damage)} damage over every fight of the run`,
    },
    {
      label: `${whose} DPS`,
      value: meterFigure(dps, numbers),
      ...(dps !== null && { unit: '/s' }),
      hint: 'Damage over the time in combat',
    },
    deathMetric(deaths),
  ];
}

interface RunSummaryProps {
  run: FightRun;
  catalog: CombatCatalog | null;
  onOpen: (fight: MeterFight) => void;
}

const WHOLE_RUN = 'run';

function RunRanking({ run, catalog, onOpen, bosses }: RunSummaryProps & { bosses: RunBoss[] }) {
  const { numbers } = useMeterPreferences().preferences;
  const [choice, setChoice] = useState({ run: run.key, value: WHOLE_RUN });
  const wanted = choice.run === run.key ? choice.value : WHOLE_RUN;
  const boss = bosses.find(({ targetCode }) => `${targetCode}` === wanted);
  const value = boss ? wanted : WHOLE_RUN;
  const wholeRun = `Every fight, ${combatTime(runTotals(run).combatMs)} in combat`;
  return (
    <section aria-label="Damage ranking" className="flex flex-col gap-2">
      {bosses.length > 0 && (
        <Rail
          label="Ranking"
          value={value}
          options={[
            { value: WHOLE_RUN, label: 'Whole run', title: wholeRun },
            ...bosses.map(({ targetCode, shown }) => ({
              value: `${targetCode}`,
              label: targetLabel(catalog, { templateCode: targetCode }).name,
              title: shown.outcome === 'kill' ? 'The kill' : 'The last try',
            })),
          ]}
          onChange={(next) => setChoice({ run: run.key, value: next })}
        />
      )}
      <DamageRanking
        members={boss ? boss.shown.fight.members : runRanking(run)}
        scope="party"
        basis={`${run.key}:${value}`}
        numbers={numbers}
        onSelect={boss && (() => onOpen(boss.shown.fight))}
      />
    </section>
  );
}

/** A dungeon run as a whole; everything in it leads on to single fights. */
export function RunSummary({ run, catalog, onOpen }: RunSummaryProps) {
  const { numbers } = useMeterPreferences().preferences;
  const totals = runTotals(run);
  const bosses = runBosses(run);
  const { wipes, unknown } = totals;
  const whose = run.pulls.every(({ fight }) => fight.scope === 'own') ? 'your' : 'party';
  const line = [
    wipes > 0 && counted(wipes, 'wipe'),
    wipes === 0 && unknown === 0 && bosses.length > 0 && 'no wipes',
    unknown > 0 && `${counted(unknown, 'try', 'tries')} without a result`,
    calendarDateTime(run.startedAt),
  ];
  return (
    <div className="flex min-w-0 flex-col gap-4">
      <header className="flex flex-col gap-0.5">
        <h2 className="flex items-center gap-2 font-semibold text-base">
          <span className="truncate">{run.dungeon.name}</span>
          {run.dungeon.difficulty && (
            <span className="shrink-0 font-normal text-muted text-sm">
              {run.dungeon.difficulty}
            </span>
          )}
          <RunProgress {...totals} />
        </h2>
        <p className="text-muted text-xs">{line.filter(Boolean).join(' · ')}</p>
      </header>
      <HeadlineNumbers label="Run statistics" metrics={runMetrics(totals, whose, numbers)} />
      <RunTimeline run={run} catalog={catalog} onOpen={onOpen} />
      {bosses.length > 0 && (
        <section aria-label="Bosses" className="flex flex-col gap-1">
          <h3 className="font-semibold text-faint text-xs">Bosses</h3>
          <ol className="-mx-2 flex flex-col">
            {bosses.map((boss) => (
              <li key={boss.targetCode}>
                <BossRow boss={boss} catalog={catalog} onOpen={onOpen} />
              </li>
            ))}
          </ol>
        </section>
      )}
      <RunRanking run={run} catalog={catalog} onOpen={onOpen} bosses={bosses} />
    </div>
  );
}
