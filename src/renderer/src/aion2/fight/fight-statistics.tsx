import type { CombatInterval } from '@/lib/aion2-combat/intervals';
import { labeledTarget } from '@/shared/aion2-combat/fight-subjects';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { TargetDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { Tip } from '../../ui/flat/tooltip';
import { TargetName } from '../history/fight-labels';
import { combatTime } from '../meter/frames/combat-time';
import { meterNumber } from '../meter/meter-numbers';
import { latest } from '../replay/replay-frame';
import { targetHealth } from './detail-readings';
import { DURATION_TITLE, type FightFigure, fightFigures, observedDamage } from './fight-figures';
import { HealthMeter } from './health-meter';

interface FightStatisticsProps {
  fight: MeterFight;
  catalog: CombatCatalog | null;
  interval?: CombatInterval | null;
  /** One line that is always about the whole fight. */
  compact?: boolean;
  /** What a part of the fight is called. */
  rangeNote?: string;
  /** Shows the target's health as it was this many milliseconds into the fight. */
  healthAtMs?: number;
}

export function FightStatistics({
  fight,
  catalog,
  interval,
  compact = false,
  rangeNote = 'Selected range',
  healthAtMs,
}: FightStatisticsProps) {
  const target = fight.detail && labeledTarget(fight.detail, catalog);
  if (compact) return <FightLine fight={fight} catalog={catalog} target={target} />;
  return (
    <section className="@container grid gap-2">
      <dl
        aria-label="Fight statistics"
        className="grid @min-[480px]:grid-cols-4 grid-cols-2 gap-px overflow-hidden rounded-lg border bg-border"
      >
        {fightFigures(fight, catalog, interval, rangeNote).map((figure) => (
          <Figure key={figure.label} figure={figure} />
        ))}
      </dl>
      {target && <TargetBox target={target} catalog={catalog} healthAtMs={healthAtMs} />}
    </section>
  );
}

interface FightLineProps {
  fight: MeterFight;
  catalog: CombatCatalog | null;
  target: TargetDetail | null;
}

function FightLine({ fight, catalog, target }: FightLineProps) {
  const { durationMs, live, scope, dps, damage } = fight;
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-1 text-muted text-xs">
      {target && <TargetName catalog={catalog} target={target} className="text-foreground" />}
      <Tip content={DURATION_TITLE}>
        <span>
          {combatTime(durationMs)}
          {live && ' · in progress'}
        </span>
      </Tip>
      <Tip content={observedDamage(damage)}>
        <span>
          {scope === 'party' ? 'Party DPS' : 'DPS'}{' '}
          <strong className="font-semibold text-foreground">{meterNumber(dps)}</strong>
        </span>
      </Tip>
    </div>
  );
}

function Figure({ figure: { label, value, note, title } }: { figure: FightFigure }) {
  return (
    <Tip content={title}>
      <div
        // biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too.
        tabIndex={0}
        className="flex min-w-0 flex-col bg-card px-3 py-2 -outline-offset-2"
      >
        <dt className="text-muted text-xs">{label}</dt>
        <dd className="font-semibold text-foreground text-lg">{value}</dd>
        <dd className="truncate text-faint text-xs">{note}</dd>
      </div>
    </Tip>
  );
}

interface TargetBoxProps extends Pick<FightStatisticsProps, 'catalog' | 'healthAtMs'> {
  target: TargetDetail;
}

function TargetBox({ target, catalog, healthAtMs }: TargetBoxProps) {
  const { hp, hpMax } = target;
  const health = targetHealth(
    healthAtMs === undefined ? target : { hpMax, hpLast: latest(hp, healthAtMs)?.[1] ?? null },
  );
  return (
    <div className="grid gap-2 rounded-lg border bg-card px-3 py-2 text-xs">
      <div className="flex items-center justify-between gap-3">
        <TargetName catalog={catalog} target={target} className="font-semibold text-sm" />
        <Tip content={observedDamage(target.damage)}>
          <span className="shrink-0 text-muted">{meterNumber(target.damage)} fight damage</span>
        </Tip>
      </div>
      {health && (
        <>
          <div className="flex items-center justify-between gap-3">
            <Tip content="Maximum is the highest health observed. Remaining HP does not confirm the fight outcome.">
              <span className="text-muted">Observed HP</span>
            </Tip>
            <span>
              {meterNumber(health.last)} / {meterNumber(health.max)} · {health.percent}%
            </span>
          </div>
          <HealthMeter
            label={`Last observed target health ${health.percent}%`}
            percent={health.percent}
          />
        </>
      )}
    </div>
  );
}
