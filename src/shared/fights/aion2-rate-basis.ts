import type { ActiveTimes } from './aion2-encounter';

/** What a rate divides by: the fight's whole time, or the time that a player was active in it. */
export const RATE_BASES = ['edps', 'adps'] as const;

export type RateBasis = (typeof RATE_BASES)[number];

export type RateMeasure = 'damage' | 'healing';

/** A row of a meter view; rows without `fightMs` bring rates that can't be recomputed. */
export interface RatedRow {
  damage: number | null;
  dps: number | null;
  healing?: number | null;
  hps?: number | null;
  fightMs?: number;
  active?: Partial<ActiveTimes>;
}

function activeSpan(active: Partial<ActiveTimes>, measure: RateMeasure) {
  const damage = measure === 'damage';
  const summed = damage ? active.hitMs : active.healMs;
  if (summed != null) return summed;
  const first = damage ? active.firstHitAt : active.firstHealAt;
  const last = damage ? active.lastHitAt : active.lastHealAt;
  return first == null || last == null ? null : last - first;
}

export function basisSpan(
  basis: RateBasis,
  fightMs: number,
  active: Partial<ActiveTimes> | undefined,
  measure: RateMeasure,
) {
  const span = basis === 'adps' && active ? activeSpan(active, measure) : null;
  return span ?? fightMs;
}

export function shownRate(
  amount: number | null,
  basis: RateBasis,
  fightMs: number,
  active: Partial<ActiveTimes> | undefined,
  measure: RateMeasure,
) {
  if (amount === null) return null;
  const span = basisSpan(basis, fightMs, active, measure);
  return Number.isFinite(span) && span > 0 ? (amount * 1000) / span : null;
}

export function rowsOnBasis<Row extends RatedRow>(rows: readonly Row[], basis: RateBasis): Row[] {
  return rows.map((row) => {
    const { fightMs, active } = row;
    if (fightMs === undefined) return row;
    const rated = { ...row, dps: shownRate(row.damage, basis, fightMs, active, 'damage') };
    if (row.healing !== undefined) {
      rated.hps = shownRate(row.healing, basis, fightMs, active, 'healing');
    }
    return rated;
  });
}
