import type { ActorDetail, CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { damageBetween, longestTimeline } from './damage-sums';
import { damageDuring, type EffectCoverageRow, mergedSpans, spansLength } from './effect-coverage';

/** Seconds from the start of the fight. */
export interface CombatInterval {
  start: number;
  end: number;
}

type Observed = Pick<CombatDetail, 'actors' | 'experimental'>;

/** The length of what was seen of a fight. */
export function observedSeconds({ actors, experimental }: Observed) {
  const last = experimental?.events.at(-1);
  return Math.max(longestTimeline(actors), last ? Math.max(1, Math.ceil(last.atMs / 1000)) : 0);
}

/** Whole seconds of the fight, in the right order. */
export function combatInterval(
  detail: Observed,
  { start, end }: Readonly<CombatInterval>,
): CombatInterval {
  const seconds = observedSeconds(detail);
  const within = (value: number) =>
    Number.isFinite(value) ? Math.min(Math.max(Math.floor(value), 0), seconds) : 0;
  const one = within(start);
  const other = within(end);
  return { start: Math.min(one, other), end: Math.max(one, other) };
}

/** What the players did in a part of the fight; null for those whose damage has no times. */
export function intervalStatistics(detail: Observed, interval: Readonly<CombatInterval>) {
  const { start, end } = combatInterval(detail, interval);
  const seconds = end - start;
  const perSecond = (damage: number | null) =>
    damage !== null && seconds > 0 ? damage / seconds : null;
  const dealt = detail.actors.map(({ timeline }) =>
    timeline.length > 0 ? damageBetween(timeline, start, end) : null,
  );
  const damage = dealt.reduce<number>((sum, amount) => sum + (amount ?? 0), 0);
  return {
    damage,
    dps: dealt.some((amount) => amount !== null) ? perSecond(damage) : null,
    actors: detail.actors.map(({ key }, i) => {
      const own = dealt[i] ?? null;
      const share = own !== null && damage > 0 ? (own * 100) / damage : null;
      return { key, damage: own, dps: perSecond(own), share };
    }),
  };
}

/** How an effect was kept up in a part of the fight. */
export function intervalEffect(
  { spans: allSpans }: Pick<EffectCoverageRow, 'spans'>,
  timeline: ActorDetail['timeline'],
  { start, end }: Readonly<CombatInterval>,
) {
  const from = Math.min(start, end) * 1000;
  const until = Math.max(start, end) * 1000;
  const windowMs = until - from;
  const spans = mergedSpans(
    allSpans.map(([startMs, endMs]) => [Math.max(from, startMs), Math.min(until, endMs)]),
  );
  const activeMs = spansLength(spans);
  const gaps = [...spans, [until, until]].map(
    ([startMs], i) => startMs! - (spans[i - 1]?.[1] ?? from),
  );
  return {
    spans,
    activeMs,
    gapMs: Math.max(0, windowMs - activeMs),
    longestGapMs: Math.max(...gaps),
    longestActiveMs: Math.max(0, ...spans.map(([startMs, endMs]) => endMs - startMs)),
    firstObservedMs: spans[0] ? spans[0][0] - from : null,
    uptime: windowMs > 0 ? activeMs / windowMs : 0,
    damage: damageDuring(timeline, spans),
  };
}
