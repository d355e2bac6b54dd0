import type { EncounterFigures } from '@/shared/fights/aion2-encounter';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';

/** A snapshot whose detail may be an earlier one's, which it then names. */
export type Held<Figures> = Figures & { detailed?: Figures };

function held<Figures extends EncounterFigures>(
  previous: Held<Figures> | null,
  next: Figures | null,
): Held<Figures> | null {
  if (!next?.inspection || next.detail || !previous?.detail) return next;
  if (previous.firstHitAt !== next.firstHitAt) return next;
  return { ...next, detail: previous.detail, detailed: previous.detailed ?? previous };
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
