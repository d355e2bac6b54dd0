import type { ActiveTimes, EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { MeterRow } from '@/shared/fights/aion2-fight-entries';
import type { OwnTotal } from '@/shared/fights/aion2-meter-status';
import { isSameCharacter } from '@/shared/fights/aion2-party-meter';
import { type RateMeasure, shownRate } from '@/shared/fights/aion2-rate-basis';
import type { ArmoryReading } from '../../../backend/functions/armory';
import type { CombatPowerSource } from '../meter-numbers';

export interface PartyMeterRow extends MeterRow {
  combatPowerSource?: CombatPowerSource | null;
  /** Stands for everybody outside of the meter. */
  others?: boolean;
}

/** What a field boss lost, by whether the meter's players dealt it. */
export interface FieldBossSplit {
  damage: number;
  listedDamage: number;
}

/** No member's key has a colon. */
export const OTHERS_KEY = ':others';

/** How far the members' damage may be off the boss's and still have gone to it alone. */
export const BOSS_ONLY_SLACK = 0.02;

function mergedTimes(
  row: Partial<ActiveTimes> | undefined,
  own: ActiveTimes | undefined,
  ownDamage: boolean,
  ownHealing: boolean,
) {
  if (!row && !own) return undefined;
  const hits = ownDamage ? own : row;
  const heals = ownHealing ? own : row;
  return {
    firstHitAt: hits?.firstHitAt ?? null,
    lastHitAt: hits?.lastHitAt ?? null,
    firstHealAt: heals?.firstHealAt ?? null,
    lastHealAt: heals?.lastHealAt ?? null,
    ...(hits?.hitMs !== undefined && { hitMs: hits.hitMs }),
    ...(heals?.healMs !== undefined && { healMs: heals.healMs }),
  };
}

/** Fills in what the party's figures lack of the own character. */
function withOwnFigures(
  row: PartyMeterRow,
  figures: EncounterSnapshot | OwnTotal | null,
): Partial<PartyMeterRow> {
  if (!figures || !['active', 'finalized'].includes(figures.state)) return {};
  const { damage, healing = 0, active } = figures;
  const ownDamage = row.damage === null && damage > 0;
  const ownHealing = row.healing == null && healing > 0;
  if (!ownDamage && !ownHealing) return {};
  const rate = (amount: number, measure: RateMeasure) =>
    shownRate(amount, 'edps', row.fightMs ?? 0, undefined, measure);
  const times = mergedTimes(row.active, active, ownDamage, ownHealing);
  return {
    // The party's total doesn't hold this damage.
    ...(ownDamage && { damage, dps: rate(damage, 'damage'), share: null }),
    ...(ownHealing && { healing, hps: rate(healing, 'healing') }),
    ...(times && { active: times }),
  };
}

/** A party's rows in their order, with what else is known of the own character. */
export function partyRanking(
  members: readonly PartyMeterRow[],
  ownName: string | null,
  ownFigures: EncounterSnapshot | OwnTotal | null,
  ownArmory: ArmoryReading | null,
  measure: RateMeasure = 'damage',
) {
  const reading = ownFigures?.ownName === ownName ? ownFigures : null;
  const figures = reading?.state === 'unavailable' ? null : reading;
  const character = { name: ownName, serverId: reading?.ownServerId };
  const rows = members.map((row): PartyMeterRow => {
    const own = isSameCharacter(row, character);
    const powers: [number | null | undefined, CombatPowerSource | null | undefined][] = [
      [row.combatPower, 'roster'],
      [own ? figures?.ownCombatPower : null, figures?.ownCombatPowerSource],
      [own ? ownArmory?.combatPower : null, 'armory'],
    ];
    const [combatPower, source] = powers.find(([power]) => power != null) ?? [];
    return {
      ...row,
      ...(own && withOwnFigures(row, figures)),
      combatPower: combatPower ?? null,
      combatPowerSource: source ?? null,
      itemLevel: row.itemLevel ?? (own ? ownArmory?.itemLevel : null) ?? null,
      own,
    };
  });
  return measureRanking(rows, measure);
}

type Measured = Pick<MeterRow, 'damage' | 'healing' | 'share'>;

/** The rows by what they did, the most first, with bars against the first of them. */
export function measureRanking<Row extends Measured>(
  members: readonly Row[],
  measure: RateMeasure,
): (Row & { bar: number })[] {
  const amountOf = (row: Row) => row[measure] ?? null;
  const ranked = members.toSorted((one, other) => (amountOf(other) ?? -1) - (amountOf(one) ?? -1));
  const most = (ranked[0] && amountOf(ranked[0])) ?? 0;
  const total = ranked.every((row) => amountOf(row) !== null)
    ? ranked.reduce((sum, row) => sum + amountOf(row)!, 0)
    : null;
  return ranked.map((row) => {
    const amount = amountOf(row);
    const bar = most > 0 && amount !== null ? (amount * 100) / most : 0;
    if (measure === 'damage') return { ...row, bar };
    return { ...row, bar, share: total === null ? null : total && (amount! * 100) / total };
  });
}

/** Sets the members against everybody else who hit a field boss. */
export function fieldBossRanking(
  members: PartyMeterRow[],
  { damage, listedDamage }: FieldBossSplit,
): PartyMeterRow[] {
  if (!(damage > 0)) return members;
  const lost = damage + listedDamage;
  const dealt = members.reduce((sum, row) => sum + (row.damage ?? 0), 0);
  const bossOnly = Math.abs(dealt - listedDamage) <= BOSS_ONLY_SLACK * listedDamage;
  const rows: PartyMeterRow[] = members.map((row) => ({
    ...row,
    share: bossOnly && row.damage !== null ? (row.damage * 100) / lost : null,
    others: false,
  }));
  rows.push({
    key: OTHERS_KEY,
    name: 'Others',
    classId: null,
    damage,
    dps: null,
    share: (damage * 100) / lost,
    bar: 0,
    own: false,
    others: true,
  });
  return measureRanking(rows, 'damage');
}
