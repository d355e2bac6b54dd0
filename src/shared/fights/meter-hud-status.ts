import { type CombatInspection, detailInspection } from './aion2-combat-detail';
import type { EncounterFigures } from './aion2-encounter';
import type { MeterStatus } from './aion2-meter-status';

export interface MeterInspection {
  own: CombatInspection | null;
  party: CombatInspection | null;
}

/** The meter's status without the details of its fights, which only the fights window reads. */
export type MeterHudStatus = MeterStatus & { inspection: MeterInspection };

function inspectionOf(figures: EncounterFigures | null) {
  if (figures?.detail) return detailInspection(figures.detail);
  return figures?.inspection ?? null;
}

function withoutDetail<Figures extends EncounterFigures>(figures: Figures | null): Figures | null {
  if (!figures) return null;
  const { detail: _, inspection: __, ...light } = figures;
  return light as Figures;
}

export function meterHudStatus(
  status: MeterStatus & { inspection?: MeterInspection },
): MeterHudStatus {
  return {
    ...status,
    encounter: withoutDetail(status.encounter),
    party: withoutDetail(status.party),
    inspection: status.inspection ?? {
      own: inspectionOf(status.encounter),
      party: inspectionOf(status.party),
    },
  };
}

export function fightActive({ encounter, party }: Pick<MeterStatus, 'encounter' | 'party'>) {
  return encounter?.state === 'active' || (party?.source === 'capture' && party.state === 'active');
}
