import type {
  AmountEvent,
  ExperimentalCombat,
  ExperimentalEntity,
  ExperimentalEvent,
} from '@/shared/aion2-combat/experimental';

/** "reset" is health set anew within the own party, which counts as nobody's healing. */
export type AmountReading = 'reset' | 'restoration' | 'hostile';

export const HP_RESET_CODES = { first: 190_000_000, last: 190_000_999 } as const;
export const PERIODIC_RESTORATION_TYPES: readonly number[] = [1, 9];

type Kind = ExperimentalEntity['kind'];

const isOwnParty = (kind: Kind) => kind === 'own' || kind === 'party';
const isPlayer = (kind: Kind) => isOwnParty(kind) || kind === 'player';

function entityKinds({ entities }: ExperimentalCombat) {
  const kinds = new Map(entities.map(({ key, kind }) => [key, kind]));
  return (key: string): Kind => kinds.get(key) ?? 'unknown';
}

/** Tells what the amounts of a record stand for: the game sends harm and help alike. */
export function amountReadings(combat: ExperimentalCombat): (event: AmountEvent) => AmountReading {
  const kindOf = entityKinds(combat);
  return ({ source, recipient, skillCode, packetKind, rawFlags }) => {
    const from = kindOf(source);
    const to = kindOf(recipient);
    if (isOwnParty(from) && isOwnParty(to)) {
      const reset = skillCode >= HP_RESET_CODES.first && skillCode <= HP_RESET_CODES.last;
      return reset ? 'reset' : 'restoration';
    }
    const restores = packetKind === 'periodic' && PERIODIC_RESTORATION_TYPES.includes(rawFlags);
    return restores && (source === recipient || from === to) ? 'restoration' : 'hostile';
  };
}

/** The events that a tab of the fight's analysis shows; any unknown tab is the one for PvP. */
export function experimentalObservations(
  combat: ExperimentalCombat,
  tab: string,
): ExperimentalEvent[] {
  const kindOf = entityKinds(combat);
  const reading = amountReadings(combat);
  return combat.events.filter((event) => {
    if (tab === 'support') return event.kind === 'effect';
    const toOwnParty = isOwnParty(kindOf(event.recipient));
    if (event.kind !== 'amount') {
      return tab === 'defense' && toOwnParty && (event.kind === 'hp' || event.kind === 'death');
    }
    if (tab === 'healing') return reading(event) === 'restoration';
    if (tab === 'defense') return toOwnParty;
    const { source, recipient } = event;
    const betweenPlayers = isPlayer(kindOf(source)) && isPlayer(kindOf(recipient));
    return betweenPlayers && source !== recipient && reading(event) === 'hostile';
  });
}
