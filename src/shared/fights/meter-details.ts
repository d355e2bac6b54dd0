import type { CombatDetail } from './aion2-combat-detail';
import { type EncounterFigures, type EncounterSnapshot, inspected } from './aion2-encounter';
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
    isNew: (figures: EncounterFigures | null) =>
      figures?.detail !== undefined && figures.detail !== known,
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

/**
 * Packs each status for one page, which has to get every one of them. The figures of a fight go
 * ahead of its detail: sending that takes longer than a meter may need. `sendAgain` is called right
 * after, to send the latest status whole.
 */
export function meterSender(sendAgain: () => void) {
  const own = fightSender();
  const party = fightSender();
  let detailsWait = false;
  let detailsDue = false;

  function sendDetails() {
    detailsWait = false;
    detailsDue = true;
    sendAgain();
    detailsDue = false;
  }

  return {
    pack({ encounter, party: group, ...rest }: MeterStatus): SentMeterStatus {
      const ahead = !detailsDue && (own.isNew(encounter) || party.isNew(group));
      if (ahead && !detailsWait) setTimeout(sendDetails);
      detailsWait ||= ahead;
      return {
        ...rest,
        encounter: own.pack(ahead && encounter ? inspected(encounter) : encounter),
        party: party.pack(ahead && group ? inspected(group) : group),
      };
    },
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
