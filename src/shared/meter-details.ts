import type { CombatDetail } from './aion2-combat-detail';
import type { EncounterFigures, EncounterSnapshot } from './aion2-encounter';
import type { MeterStatus } from './aion2-meter-status';
import type { PartyEncounter } from './aion2-party-meter';

type Sent<Figures extends EncounterFigures> = Omit<Figures, 'detail'> & {
  /** "unchanged" stands for the detail that the message before carried. */
  detail?: CombatDetail | 'unchanged';
};

/**
 * The meter's status on its way to a page. The detail of a finished fight is a hundred times as
 * long as everything else, and stays the same while the figures around it go on changing.
 */
export interface SentMeterStatus extends Omit<MeterStatus, 'encounter' | 'party'> {
  encounter: Sent<EncounterSnapshot> | null;
  party: Sent<PartyEncounter> | null;
}

function fightSender() {
  let known: CombatDetail | undefined;
  return {
    forget() {
      known = undefined;
    },
    pack<Figures extends EncounterFigures>(figures: Figures | null): Sent<Figures> | null {
      const before = known;
      known = figures?.detail;
      return figures && known && known === before ? { ...figures, detail: 'unchanged' } : figures;
    },
  };
}

function fightReceiver() {
  let known: CombatDetail | undefined;
  return <Figures extends EncounterFigures>(sent: Sent<Figures> | null) => {
    if (sent?.detail !== 'unchanged') {
      known = sent?.detail;
      return sent as Figures | null;
    }
    const { detail: _, ...figures } = sent;
    return (known ? { ...figures, detail: known } : figures) as Figures;
  };
}

/** Packs each status for one page, which has to get every one of them. */
export function meterSender() {
  const own = fightSender();
  const party = fightSender();
  return {
    pack: (status: MeterStatus): SentMeterStatus => ({
      ...status,
      encounter: own.pack(status.encounter),
      party: party.pack(status.party),
    }),
    /** The page may be another one now: it gets the next status whole. */
    forget() {
      own.forget();
      party.forget();
    },
  };
}

/** Unpacks what a sender packed; the same message may come more than once. */
export function meterReceiver() {
  const own = fightReceiver();
  const party = fightReceiver();
  return (sent: SentMeterStatus): MeterStatus => ({
    ...sent,
    encounter: own<EncounterSnapshot>(sent.encounter),
    party: party<PartyEncounter>(sent.party),
  });
}
