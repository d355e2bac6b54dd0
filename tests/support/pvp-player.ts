import type { PvpParticipant } from '@/shared/readings/aion2-pvp';

/** A player of the own party who has done nothing yet. */
export function pvpPlayer(name: string, fields: Partial<PvpParticipant>): PvpParticipant {
  return {
    key: name,
    name,
    classId: null,
    relation: 'party',
    sent: 0,
    incoming: 0,
    restoration: 0,
    incomingToYou: 0,
    deaths: 0,
    health: null,
    ...fields,
  };
}
