import type { EffectCoverageRow } from '@/lib/aion2-combat/effect-coverage';
import { type CombatInterval, intervalEffect } from '@/lib/aion2-combat/intervals';
import type { ActorDetail } from '@/shared/fights/aion2-combat-detail';

export type EffectWindowRow = EffectCoverageRow & Omit<ReturnType<typeof intervalEffect>, 'damage'>;

/** A part of the fight that isn't over before the fight is, in seconds. */
export function fightWindow({ start, end }: CombatInterval, elapsedMs: number): CombatInterval {
  return { start, end: Math.max(start, Math.min(end, elapsedMs / 1000)) };
}

/** How effects were kept up in a part of the fight. How often they were applied is of all of it. */
export function effectsInWindow(
  rows: readonly EffectCoverageRow[],
  timeline: ActorDetail['timeline'],
  window: CombatInterval,
): EffectWindowRow[] {
  return rows.map((row) => {
    const part = intervalEffect(row, timeline, window);
    return { ...row, ...part, damage: row.onTarget ? null : part.damage };
  });
}
