import { type EncounterSnapshot, PREPARING_ENCOUNTER } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';

export interface ShownFightsOptions {
  ownReading(): EncounterSnapshot | null;
  partyReading(): PartyEncounter | null;
  /** What to show in place of the readings while no capture runs. */
  launchReading(): EncounterSnapshot | null;
  /** Whether the meter leaves a finished party fight on show. */
  keepLastFight(): boolean;
  meterSkipsFight(fight: EncounterSnapshot | PartyEncounter): boolean;
}

/** A fight that is still shown though nobody follows it any longer. */
export function heldFight<Fight extends EncounterSnapshot | PartyEncounter>(fight: Fight): Fight {
  if (fight.state !== 'active') return fight;
  return { ...fight, state: 'finalized', reason: fight.reason ?? 'combat-ended' };
}

/** A reading without figures that still knows whose meter it is. */
export function clearedSegment(snapshot: EncounterSnapshot): EncounterSnapshot {
  const { ownName, ownClassId, ownCombatPower, ownCombatPowerSource } = snapshot;
  return {
    ...PREPARING_ENCOUNTER,
    state: 'waiting',
    ...(ownName !== undefined && { ownName }),
    ...(ownClassId !== undefined && { ownClassId }),
    ...(ownCombatPower !== undefined && { ownCombatPower }),
    ...(ownCombatPowerSource !== undefined && { ownCombatPowerSource }),
  };
}

/** Tells one party from another: the same members give the same text. */
export function partyMembers(party: PartyEncounter) {
  return party.members
    .map((member) => member.name ?? member.key)
    .sort()
    .join('\n');
}

function isNumber(value: number | null | undefined): value is number {
  return typeof value === 'number';
}

/** Whether a fight began after a party's had ended, even if the clock was set back in between. */
function isLater(
  { firstHitAt: begun }: EncounterSnapshot,
  { firstHitAt, lastHitAt }: PartyEncounter,
) {
  if (begun === null || firstHitAt === null || lastHitAt === null) return false;
  return begun > lastHitAt || (lastHitAt > Date.now() && begun < firstHitAt);
}

/** Which fights the meter shows: not those before the last reset, nor those that it passes over. */
export function createShownFights(options: ShownFightsOptions) {
  const { ownReading, partyReading, launchReading, keepLastFight } = options;
  /** When the fights on show at the last reset began. */
  let clearedFights: number[] = [];
  /** Fights that began until then were reset away. */
  let clearedThrough: number | null = null;
  let clearedParty: string | null = null;
  let lastOwn: EncounterSnapshot | null = null;
  let lastParty: PartyEncounter | null = null;
  let keptParty: PartyEncounter | null = null;

  function isSkipped(fight: EncounterSnapshot | PartyEncounter) {
    return fight.firstHitAt !== null && options.meterSkipsFight(fight);
  }

  function isCleared(firstHitAt: number) {
    // After the clock was set back, new fights begin before it.
    if (clearedThrough !== null && clearedThrough > Date.now()) clearedThrough = null;
    if (clearedFights.includes(firstHitAt)) return true;
    return clearedThrough !== null && firstHitAt <= clearedThrough;
  }

  function own(): EncounterSnapshot | null {
    const launch = launchReading();
    if (launch) return launch;
    const reading = ownReading();
    if (!reading || reading.firstHitAt === null) return reading;
    if (isCleared(reading.firstHitAt)) return clearedSegment(reading);
    if (isSkipped(reading)) return lastOwn ? heldFight(lastOwn) : clearedSegment(reading);
    lastOwn = reading;
    return reading;
  }

  /** The party as it counts into the totals. */
  function collectedParty(): PartyEncounter | null {
    const reading = launchReading() ? null : partyReading();
    if (!reading) return null;
    if (reading.firstHitAt === null) {
      if (clearedParty === partyMembers(reading)) return null;
      clearedParty = null;
      return reading;
    }
    if (isCleared(reading.firstHitAt)) return null;
    clearedParty = null;
    if (isSkipped(reading)) return lastParty && heldFight(lastParty);
    lastParty = reading;
    return reading;
  }

  function party(): PartyEncounter | null {
    const collected = collectedParty();
    if (!keepLastFight() || launchReading()) {
      keptParty = null;
      return collected;
    }
    if (collected && collected.firstHitAt !== null) {
      keptParty = collected.state === 'finalized' ? collected : null;
      return collected;
    }
    const fight = ownReading();
    if (fight && keptParty && isLater(fight, keptParty) && !isSkipped(fight)) keptParty = null;
    return keptParty ?? collected;
  }

  function forgetFights() {
    keptParty = null;
    lastOwn = null;
    lastParty = null;
  }

  function forgetReset() {
    clearedFights = [];
    clearedThrough = null;
    clearedParty = null;
  }

  return {
    own,
    collectedParty,
    party,
    forgetReset,

    /** Hides what is shown; the same party shows again when it fights. */
    reset() {
      const [fight, partyFight] = [ownReading(), partyReading()];
      const kept = keptParty;
      const keptShown = kept !== null && party() === kept;
      forgetFights();
      clearedFights = [fight?.firstHitAt, partyFight?.firstHitAt].filter(isNumber);
      const times = [clearedThrough, ...clearedFights].filter(isNumber);
      clearedThrough = times.length > 0 ? Math.max(...times) : null;
      clearedParty = partyFight && !keptShown ? partyMembers(partyFight) : null;
    },

    /** Another account must not find the fights of the one before. */
    forgetAll() {
      forgetReset();
      forgetFights();
    },
  };
}
