import type { EncounterSnapshot } from '@/shared/aion2-encounter';
import type { OwnTotal, PartyTotal } from '@/shared/aion2-meter-status';
import { type PartyEncounter, partyDamage } from '@/shared/aion2-party-meter';
import { type RateBasis, rowsOnBasis } from '@/shared/aion2-rate-basis';
import type { RankingMember } from './damage-ranking';
import type { MeterMeasure } from './meter-controls';

export interface RowsInput {
  figures: EncounterSnapshot | OwnTotal | null;
  party: PartyEncounter | PartyTotal | null;
  /** The player's own row in the party. */
  ownKey?: string | null;
  measure: MeterMeasure;
  rateBasis: RateBasis;
}

const OWN_KEY = 'own';

function ownRow(own: EncounterSnapshot | OwnTotal) {
  return {
    key: OWN_KEY,
    name: own.ownName ?? null,
    classId: own.ownClassId ?? null,
    damage: own.damage,
    dps: own.dps,
    healing: own.healing ?? null,
    hps: own.hps ?? null,
    combatPower: own.ownCombatPower,
    combatPowerSource: own.ownCombatPowerSource,
    fightMs: own.elapsedMs,
    active: own.active,
  };
}

/** The party's rows, or else the player's alone, with the highest amount first. */
export function meterRows(input: RowsInput): RankingMember[] {
  const { figures, party, measure, rateBasis } = input;
  const ownKey = party ? input.ownKey : OWN_KEY;
  const rows = party
    ? rowsOnBasis(partyDamage(party).members, rateBasis)
    : rowsOnBasis(figures ? [ownRow(figures)] : [], rateBasis);
  const amounts = new Map(rows.map((row) => [row.key, row[measure] ?? null]));
  const known = [...amounts.values()].map((amount) => amount ?? 0);
  const top = Math.max(0, ...known);
  const total = known.reduce((sum, amount) => sum + amount, 0);
  return rows
    .map((row) => {
      const amount = amounts.get(row.key) ?? null;
      return {
        ...row,
        own: row.key === ownKey,
        share: total > 0 && amount !== null ? (amount * 100) / total : null,
        bar: top > 0 ? ((amount ?? 0) * 100) / top : 0,
      };
    })
    .sort((a, b) => (amounts.get(b.key) ?? -1) - (amounts.get(a.key) ?? -1));
}
