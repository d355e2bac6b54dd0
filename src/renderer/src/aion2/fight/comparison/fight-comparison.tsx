import { useMemo, useState } from 'react';
import { combatStatistics } from '@/lib/aion2-combat/combat-timeline';
import {
  type ComparisonPoint,
  comparisonTimeline,
  metricChange,
} from '@/lib/aion2-combat/comparison';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { useMotionReduced } from '../../../hud/use-overlay-appearance';
import { Tip } from '../../../ui/flat/tooltip';
import { localeNumber } from '../../../ui/locale';
import { CartesianChart } from '../../../ui/raised/chart';
import { calendarDateTime } from '../../../ui/time';
import { COMBAT_ACTION_QUIET, FightNote, LastReady } from '../../history/combat-workspace-parts';
import { useWholeFight } from '../../history/whole-fight';
import { combatTime, secondText } from '../../meter/frames/combat-time';
import { meterNumber } from '../../meter/meter-numbers';
import { EmptyTab } from '../fight-view-pieces';
import { ActorFightComparison } from './actor-fight-comparison';
import { comparableFights, highestDpsFight } from './comparable-fights';
import {
  COMPARISON_COLORS,
  type ComparedRow,
  ComparisonChoice,
  ComparisonTable,
} from './comparison-parts';

interface FightComparisonProps {
  fight: MeterFight;
  /** What the baseline can be chosen from. */
  fights: readonly MeterFight[];
  catalog: CombatCatalog | null;
}

/** One fight beside another one against the same target. */
export function FightComparison({ fight, fights, catalog }: FightComparisonProps) {
  const [chosen, choose] = useState<string | null>(null);
  const candidates = comparableFights(fight, fights);
  const best = highestDpsFight(candidates);
  const selected =
    candidates.find(({ sourceKey }) => sourceKey === chosen) ?? best ?? candidates[0] ?? null;
  const { shown: baseline, state, retry } = useWholeFight(selected);

  if (fight.live) {
    return (
      <EmptyTab title="This fight is still going">
        Finish it, then compare it with another fight against the same target.
      </EmptyTab>
    );
  }
  if (fight.targetCode === null) {
    return (
      <EmptyTab title="No named target to compare on">
        Fights are compared by their target. This one has no target the app could name.
      </EmptyTab>
    );
  }
  if (!baseline) {
    return (
      <EmptyTab title="No earlier fight against this target">
        Compare needs a second saved {fight.scope === 'party' ? 'party' : 'own-damage'} fight
        against the same target. Fight it again, or load more history, and it will show here.
      </EmptyTab>
    );
  }

  // From this PC it is read in a moment, which is no news.
  const reading = state === 'loading' && baseline.inspection !== undefined;
  return (
    <div className="grid gap-4">
      <div className="flex min-w-0 flex-wrap items-center gap-2 text-xs">
        <Tip content="Loaded history with the same observed target and damage scope. Gear and party changes affect DPS. These totals do not confirm a clear or establish a ranking.">
          <span className="text-muted">Compare with</span>
        </Tip>
        <ComparisonChoice
          label="Comparison baseline"
          value={baseline.sourceKey}
          options={candidates.map((candidate) => ({
            value: candidate.sourceKey,
            text: `${candidateText(candidate)}${candidate === best ? ' · best' : ''}`,
          }))}
          onChange={choose}
          className="max-w-full"
        />
      </div>
      {(fight.partial || baseline.partial) && (
        <FightNote warning>One or both fights may be missing damage.</FightNote>
      )}
      {composition(fight) !== composition(baseline) && (
        <FightNote warning>Party or class composition differs between these fights.</FightNote>
      )}
      {state === 'failed' && (
        <FightNote status>
          Baseline detail could not be read.{' '}
          <button type="button" onClick={retry} className={COMBAT_ACTION_QUIET}>
            Retry
          </button>
        </FightNote>
      )}
      {state === 'loading' && !reading && <FightNote status>Loading baseline detail…</FightNote>}
      <LastReady ready={!reading}>
        <Metrics fight={fight} baseline={baseline} />
        <Timeline fight={fight} baseline={baseline} />
        {fight.detail && baseline.detail && (
          <ActorFightComparison
            key={`${fight.sourceKey}:${baseline.sourceKey}`}
            current={fight}
            baseline={baseline}
            currentDetail={fight.detail}
            baselineDetail={baseline.detail}
            catalog={catalog}
          />
        )}
      </LastReady>
    </div>
  );
}

function candidateText({ startedAt, durationMs, dps }: MeterFight) {
  const started = startedAt === null ? 'Time unknown' : calendarDateTime(startedAt);
  return `${started} · ${combatTime(durationMs)} · ${meterNumber(dps)} DPS`;
}

/** Equal for two fights of the same classes. */
function composition({ members }: MeterFight) {
  return members
    .map(({ classId }) => classId ?? 'unknown')
    .sort()
    .join();
}

interface Pair {
  fight: MeterFight;
  baseline: MeterFight;
}

function statistics({ detail }: MeterFight) {
  return detail?.actors.some(({ timeline }) => timeline.length > 0)
    ? combatStatistics(detail)
    : null;
}

interface Metric {
  label: string;
  value: (fight: MeterFight, seconds: ReturnType<typeof statistics>) => number | null;
  /** In milliseconds. */
  duration?: true;
}

const METRICS: readonly Metric[] = [
  { label: 'Duration', value: ({ durationMs }) => durationMs, duration: true },
  { label: 'Damage', value: ({ damage }) => damage },
  { label: 'Whole-fight DPS', value: ({ dps }) => dps },
  { label: 'Peak DPS (5 s)', value: (_, seconds) => seconds?.peak ?? null },
  {
    label: 'Active damage buckets',
    value: (_, seconds) => seconds && seconds.activeSeconds * 1000,
    duration: true,
  },
  { label: 'Active DPS', value: (_, seconds) => seconds?.activeDps ?? null },
];

function changeText(change: number | null) {
  return change === null ? '—' : `${change > 0 ? '+' : ''}${change.toFixed(1)}%`;
}

function Metrics({ fight, baseline }: Pair) {
  const current = useMemo(() => statistics(fight), [fight]);
  const other = useMemo(() => statistics(baseline), [baseline]);
  const rows = METRICS.map(({ label, value, duration }): ComparedRow => {
    const cell = (amount: number | null) => {
      if (amount === null) return { text: '—' };
      return {
        text: duration ? combatTime(amount) : meterNumber(amount),
        tip: localeNumber(amount),
      };
    };
    const shown = value(fight, current);
    const against = value(baseline, other);
    return {
      key: label,
      head: label,
      current: cell(shown),
      baseline: cell(against),
      change: changeText(metricChange(shown, against)),
    };
  });
  return (
    <ComparisonTable
      label="Fight comparison statistics"
      columns={['Metric', 'This fight', 'Baseline', 'Change']}
      rows={rows}
    />
  );
}

const SERIES = [
  { key: 'current', value: ({ current }: ComparisonPoint) => current },
  { key: 'baseline', value: ({ baseline }: ComparisonPoint) => baseline, dashed: true },
];

const LEGEND = {
  current: { label: 'This fight', color: COMPARISON_COLORS.current },
  baseline: { label: 'Baseline', color: COMPARISON_COLORS.baseline },
};

function Timeline({ fight: { detail }, baseline: { detail: other } }: Pair) {
  const still = useMotionReduced();
  const points = useMemo(
    () => (detail && other ? comparisonTimeline(detail, other) : []),
    [detail, other],
  );
  const [first] = points;
  if (!first) {
    return <FightNote>Both fights need saved timing detail to compare their timelines.</FightNote>;
  }
  return (
    <figure className="grid gap-1">
      <CartesianChart<ComparisonPoint>
        data={points}
        x={({ second }) => second}
        continuous
        xFormat={(second) => secondText(Number(second))}
        tooltipTitle={({ second }) => secondText(second)}
        series={SERIES}
        config={LEGEND}
        axes={{ y: { label: 'DPS', format: (dps) => meterNumber(dps) } }}
        valueFormat={(dps) => localeNumber(Math.round(dps))}
        legend
        height={260}
        animated={!still}
        ariaLabel="This fight and baseline damage per second aligned to their first hits"
      />
      <Tip
        content={`Rates use up to ${first.seconds}s averaging windows. The shorter timeline ends when its observations end.`}
      >
        <figcaption className="w-fit text-faint text-xs">Aligned to the first hit</figcaption>
      </Tip>
    </figure>
  );
}
