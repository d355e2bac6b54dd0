import type { CombatDetail, EffectInterval } from '@/shared/fights/aion2-combat-detail';
import { damageBetween } from './damage-sums';

/** Milliseconds from the start of the fight. */
export type Span = [startMs: number, endMs: number];

type Interval = Pick<EffectInterval, 'startMs' | 'endMs'>;

/** How long one effect was up on a player or a target, and what the player did meanwhile. */
export interface EffectCoverageRow {
  code: number;
  onTarget: boolean;
  self: boolean;
  targetKey: string | null;
  /** From 0 to 1. */
  uptime: number;
  activeMs: number;
  /** How often it was applied. */
  count: number;
  /** Null for an effect on a target. */
  damage: number | null;
  spans: Span[];
}

/** The spans without those that are empty, in order of time and joined where they touch. */
export function mergedSpans(spans: readonly Span[]): Span[] {
  const merged: Span[] = [];
  const filled = spans.filter(([start, end]) => end > start);
  for (const [start, end] of filled.sort(([one], [other]) => one - other)) {
    const last = merged.at(-1);
    if (last && start <= last[1]) last[1] = Math.max(last[1], end);
    else merged.push([start, end]);
  }
  return merged;
}

export function spansLength(spans: readonly Span[]) {
  return spans.reduce((sum, [start, end]) => sum + end - start, 0);
}

export function activeSpans(intervals: readonly Interval[], fightMs: number): Span[] {
  return mergedSpans(
    intervals.map(({ startMs, endMs }) => [
      Math.max(0, startMs),
      Math.min(fightMs, endMs ?? fightMs),
    ]),
  );
}

/** The damage of the seconds that begin within the spans. */
export function damageDuring(timeline: readonly number[], spans: readonly Span[]) {
  return spans.reduce(
    (sum, [start, end]) =>
      sum + damageBetween(timeline, Math.ceil(start / 1000), Math.ceil(end / 1000)),
    0,
  );
}

function byCode(effects: readonly EffectInterval[]) {
  const groups = new Map<number, EffectInterval[]>();
  for (const effect of effects) {
    const group = groups.get(effect.code);
    if (group) group.push(effect);
    else groups.set(effect.code, [effect]);
  }
  return groups;
}

/** The effects on a player and on all targets, the longest up first. */
export function effectCoverage(
  { actors, targets }: Pick<CombatDetail, 'actors' | 'targets'>,
  actorKey: string,
  fightMs: number,
): EffectCoverageRow[] {
  const actor = actors.find(({ key }) => key === actorKey);
  if (!actor) return [];
  const places = [{ key: null, effects: actor.effects }, ...targets];
  const rows = places.flatMap(({ key, effects }) =>
    [...byCode(effects)].map(([code, intervals]): EffectCoverageRow => {
      const spans = activeSpans(intervals, fightMs);
      const activeMs = spansLength(spans);
      return {
        code,
        onTarget: key !== null,
        self: intervals.every(({ self }) => self),
        targetKey: key,
        uptime: fightMs > 0 ? activeMs / fightMs : 0,
        activeMs,
        count: intervals.length,
        damage: key === null ? damageDuring(actor.timeline, spans) : null,
        spans,
      };
    }),
  );
  return rows.sort(
    (one, other) =>
      other.uptime - one.uptime || (other.damage ?? 0) - (one.damage ?? 0) || one.code - other.code,
  );
}
