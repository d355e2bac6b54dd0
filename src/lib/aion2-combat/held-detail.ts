import type { EncounterFigures } from '@/shared/fights/aion2-encounter';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';

function held<Figures extends EncounterFigures>(
  previous: Figures | null,
  next: Figures | null,
): Figures | null {
  if (!next?.inspection || next.detail || !previous?.detail) return next;
  return previous.firstHitAt === next.firstHitAt ? { ...next, detail: previous.detail } : next;
}

/**
 * A running fight brings its full detail only now and then: until the next one comes, the last one
 * of the same fight stays.
 */
export function withHeldDetail(previous: MeterStatus, next: MeterStatus): MeterStatus {
  const encounter = held(previous.encounter, next.encounter);
  const party = held(previous.party, next.party);
  if (encounter === next.encounter && party === next.party) return next;
  return { ...next, encounter, party };
}
