import type { ActorDetail, CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { type EffectCoverageRow, effectCoverage } from './effect-coverage';
import { intervalStatistics, observedSeconds } from './intervals';
import { type FlagReading, type SkillFigures, skillBreakdown } from './skill-breakdown';

/** As many as a chart can show side by side. */
export const MOST_BUCKETS = 600;

export interface ComparisonPoint {
  second: number;
  /** Damage per second; null once the fight is over. */
  current: number | null;
  baseline: number | null;
  /** How many seconds the point stands for. */
  seconds: number;
}

interface Pair<Row> {
  current: Row | null;
  baseline: Row | null;
}

export interface SkillComparisonRow extends Pair<SkillFigures> {
  key: string;
  skillCode: number;
  dot: boolean;
}

export interface EffectComparisonRow extends Pair<EffectCoverageRow> {
  code: number;
}

/** In percent of the baseline. */
export function metricChange(value: number | null, baseline: number | null) {
  if (value === null || baseline === null || !(baseline > 0)) return null;
  return ((value - baseline) * 100) / baseline;
}

export function comparisonTimeline(
  current: CombatDetail,
  baseline: CombatDetail,
): ComparisonPoint[] {
  const currentSeconds = observedSeconds(current);
  const baselineSeconds = observedSeconds(baseline);
  const longer = Math.max(currentSeconds, baselineSeconds);
  const seconds = Math.max(1, Math.ceil(longer / MOST_BUCKETS));
  function dps(detail: CombatDetail, observed: number, start: number) {
    if (start >= observed) return null;
    const end = Math.min(observed, start + seconds);
    return intervalStatistics(detail, { start, end }).damage / (end - start);
  }
  return Array.from({ length: Math.ceil(longer / seconds) }, (_, i) => {
    const second = i * seconds;
    return {
      second,
      current: dps(current, currentSeconds, second),
      baseline: dps(baseline, baselineSeconds, second),
      seconds,
    };
  });
}

/** Rows that have the same key side by side, by the larger of their two figures. */
function paired<Row, Key>(
  current: readonly Row[],
  baseline: readonly Row[],
  keyOf: (row: Row) => Key,
  figure: (row: Row) => number,
) {
  const pairs = new Map<Key, Pair<Row>>();
  for (const row of current) pairs.set(keyOf(row), { current: row, baseline: null });
  for (const row of baseline) {
    const key = keyOf(row);
    pairs.set(key, { current: pairs.get(key)?.current ?? null, baseline: row });
  }
  const larger = ({ current, baseline }: Pair<Row>) =>
    Math.max(current ? figure(current) : 0, baseline ? figure(baseline) : 0);
  return [...pairs].sort(([, one], [, other]) => larger(other) - larger(one));
}

export function skillComparison(
  current: ActorDetail,
  baseline: ActorDetail,
  currentMs: number,
  baselineMs: number,
  readings: { current: FlagReading; baseline: FlagReading },
): SkillComparisonRow[] {
  return paired(
    skillBreakdown(current, currentMs, readings.current).rows,
    skillBreakdown(baseline, baselineMs, readings.baseline).rows,
    ({ skillCode, dot }) => `${skillCode}:${dot}`,
    ({ damage }) => damage,
  ).map(([key, pair]) => {
    const { skillCode, dot } = (pair.current ?? pair.baseline)!;
    return { key, skillCode, dot, ...pair };
  });
}

export function effectComparison(
  current: CombatDetail,
  baseline: CombatDetail,
  currentActorKey: string,
  baselineActorKey: string,
  currentMs: number,
  baselineMs: number,
): EffectComparisonRow[] {
  const ownEffects = (detail: CombatDetail, actorKey: string, fightMs: number) =>
    effectCoverage(detail, actorKey, fightMs).filter(({ onTarget }) => !onTarget);
  return paired(
    ownEffects(current, currentActorKey, currentMs),
    ownEffects(baseline, baselineActorKey, baselineMs),
    ({ code }) => code,
    ({ uptime }) => uptime,
  ).map(([code, pair]) => ({ code, ...pair }));
}
