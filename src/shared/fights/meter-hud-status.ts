import {
  type CombatInspection,
  type CombatOutline,
  combatOutline,
  detailInspection,
} from './aion2-combat-detail';
import type { EncounterFigures } from './aion2-encounter';
import type { MeterStatus } from './aion2-meter-status';

/** Who did what in the meter's fights. */
export interface MeterInspection {
  own: CombatInspection | null;
  party: CombatInspection | null;
}

/** Against whom they are, and who died: all that a meter shows of it without being asked. */
export interface MeterOutline {
  own: CombatOutline | null;
  party: CombatOutline | null;
}

/** The meter's status without the details of its fights, which only the fights window reads. */
export type MeterHudStatus = MeterStatus & { inspection: MeterOutline };

function inspectionOf(figures: EncounterFigures | null) {
  if (figures?.detail) return detailInspection(figures.detail);
  return figures?.inspection ?? null;
}

function withoutDetail<Figures extends EncounterFigures>(figures: Figures | null): Figures | null {
  if (!figures) return null;
  const { detail: _, inspection: __, ...light } = figures;
  return light as Figures;
}

export function meterInspection({ encounter, party }: MeterStatus): MeterInspection {
  return { own: inspectionOf(encounter), party: inspectionOf(party) };
}

function outlineOf(figures: EncounterFigures | null) {
  const seen = figures?.detail ?? figures?.inspection;
  return seen ? combatOutline(seen) : null;
}

export function meterHudStatus(
  status: MeterStatus & { inspection?: MeterOutline },
): MeterHudStatus {
  const { encounter, party, inspection } = status;
  return {
    ...status,
    encounter: withoutDetail(encounter),
    party: withoutDetail(party),
    inspection: inspection ?? { own: outlineOf(encounter), party: outlineOf(party) },
  };
}

export function fightActive({ encounter, party }: Pick<MeterStatus, 'encounter' | 'party'>) {
  return encounter?.state === 'active' || (party?.source === 'capture' && party.state === 'active');
}
