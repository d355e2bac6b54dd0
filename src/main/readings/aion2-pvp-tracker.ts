import { pvpWorld } from '@/shared/aion2-pvp-worlds';
import { clockSetBack } from '@/shared/clock';
import {
  PVP_DEATHS_MAX,
  PVP_PARTICIPANTS_MAX,
  PVP_TOTAL_MAX,
  type PvpActivity,
  type PvpCombat,
  type PvpContext,
  type PvpEndReason,
  type PvpParticipant,
  type PvpSession,
  sameParticipant,
} from '@/shared/readings/aion2-pvp';

export interface PvpCharacter {
  name: string;
  serverId: number | null;
}

export interface PvpTrackerOptions {
  now(): number;
  newId(): string;
  ended(session: PvpSession): void;
}

const TOTALS = ['sent', 'incoming', 'restoration', 'incomingToYou'] as const;
/** A visit that ended this way may have gone on unseen. */
const CUT_SHORT: readonly PvpEndReason[] = ['capture-ended', 'character-changed', 'app-closed'];

const summed = (one: number, other: number) => Math.min(PVP_TOTAL_MAX, one + other);
const deathsOf = (one: number, other: number) => Math.min(PVP_DEATHS_MAX, one + other);

function newerHealth(held: PvpParticipant['health'], seen: PvpParticipant['health']) {
  return seen && (!held || seen.observedAt >= held.observedAt) ? seen : held;
}

function added(held: PvpParticipant | undefined, seen: PvpParticipant): PvpParticipant {
  if (!held) return seen;
  const next: PvpParticipant = {
    ...seen,
    deaths: deathsOf(held.deaths, seen.deaths),
    health: newerHealth(held.health, seen.health),
  };
  for (const total of TOTALS) next[total] = summed(held[total], seen[total]);
  return next;
}

/** The fight of one session: who took part, and what each of them did. */
function pvpFight() {
  const participants = new Map<string, PvpParticipant>();
  let startedAt = 0;
  let truncated = false;

  function begin(at: number) {
    participants.clear();
    truncated = false;
    startedAt = at;
  }

  function markTruncated() {
    const changed = !truncated;
    truncated = true;
    return changed;
  }

  function forgetHealth() {
    let changed = false;
    for (const [key, participant] of participants) {
      if (!participant.health) continue;
      participants.set(key, { ...participant, health: null });
      changed = true;
    }
    return changed;
  }

  /** A bystander gives way to a member of the party. */
  function makeRoomFor({ relation }: PvpParticipant) {
    if (relation === 'other') return false;
    for (const [key, held] of participants) {
      if (held.relation === 'other') return participants.delete(key);
    }
    return false;
  }

  function observe(seen: PvpParticipant): boolean {
    const held = participants.get(seen.key);
    let changed = false;
    if (!held) {
      if (seen.relation === 'other' && seen.sent === 0 && seen.incoming === 0) return false;
      if (participants.size >= PVP_PARTICIPANTS_MAX) {
        changed = markTruncated();
        if (!makeRoomFor(seen)) return changed;
      }
    }
    const next = added(held, seen);
    if (held && sameParticipant(held, next)) return changed;
    participants.set(seen.key, next);
    return true;
  }

  return {
    begin,
    /** Health that seems to come from the future would outlast all that is seen now. */
    setBack(behind: number) {
      startedAt -= behind;
      forgetHealth();
    },
    combat: (): PvpCombat => ({ startedAt, participants: [...participants.values()], truncated }),
    /** Whether anything came of the reading. */
    activity(reading: PvpActivity): boolean {
      let changed = false;
      if (reading.partyChanged || reading.identityChanged) {
        begin(reading.at);
        changed = true;
      }
      if (reading.healthReset && forgetHealth()) changed = true;
      if (reading.truncated && markTruncated()) changed = true;
      for (const participant of reading.participants ?? []) {
        if (observe(participant)) changed = true;
      }
      return changed;
    },
  };
}

/** Follows the character through the PvP maps; every visit is one session. */
export function pvpTracker({ now, newId, ended }: PvpTrackerOptions) {
  const fight = pvpFight();
  let character: PvpCharacter | null = null;
  let location: PvpContext | null = null;
  let session: PvpSession | null = null;
  /** The map on which the player stopped the session. */
  let stoppedMap: number | null = null;
  let lastEnd = 0;
  const setBack = clockSetBack(now);

  /** Nothing would count until the system's clock has caught up with the session's. */
  function followClock() {
    const behind = setBack();
    if (behind === 0) return;
    lastEnd -= behind;
    fight.setBack(behind);
    if (!session) return;
    const { startedAt, lastObservedAt } = session;
    session = {
      ...session,
      startedAt: startedAt - behind,
      lastObservedAt: lastObservedAt - behind,
    };
  }

  function open(seenAt: number) {
    followClock();
    const mapId = location?.mapId ?? null;
    if (session || !character || character.serverId === null) return;
    if (mapId === null || !pvpWorld(mapId)) return;
    // Sessions never overlap.
    const startedAt = Math.max(lastEnd, Math.min(seenAt, now()));
    stoppedMap = null;
    fight.begin(startedAt);
    session = {
      id: newId(),
      character: { name: character.name, serverId: character.serverId },
      mapId,
      startedAt,
      endedAt: null,
      lastObservedAt: startedAt,
      partial: false,
      endReason: null,
      sent: 0,
      incoming: 0,
      healing: 0,
      deaths: 0,
    };
  }

  function close(endReason: PvpEndReason) {
    followClock();
    if (!session) return;
    const endedAt = Math.max(session.lastObservedAt, now());
    const partial = session.partial || CUT_SHORT.includes(endReason);
    const finished = { ...session, endedAt, endReason, partial };
    session = null;
    lastEnd = endedAt;
    fight.begin(0);
    ended(finished);
  }

  /** The character is somewhere else, where the player hasn't stopped anything yet. */
  function leave(reason: PvpEndReason) {
    close(reason);
    stoppedMap = null;
  }

  return {
    current: () => session,
    combat: () => (session ? fight.combat() : null),
    location: () => location,

    character(next: PvpCharacter | null) {
      const same = character?.name === next?.name && character?.serverId === next?.serverId;
      if (character && !same) {
        leave('character-changed');
        location = null;
      }
      character = next;
    },

    context(next: PvpContext | null) {
      if (next === null || next.mapId === null) leave('capture-ended');
      else if (location && location.mapId !== next.mapId) leave('left-map');
      location = next;
      if (next && next.mapId !== null && next.mapId !== stoppedMap) {
        open(next.mapReadAt ?? next.readAt);
      }
    },

    activity(reading: PvpActivity): boolean {
      followClock();
      if (!session || reading.at < session.startedAt) return false;
      const { at, sent, incoming, healing, deaths } = reading;
      const fought = sent + incoming + healing + deaths > 0;
      if (!fight.activity(reading) && !fought) return false;
      session = {
        ...session,
        lastObservedAt: Math.max(session.lastObservedAt, at),
        sent: summed(session.sent, sent),
        incoming: summed(session.incoming, incoming),
        healing: summed(session.healing, healing),
        deaths: deathsOf(session.deaths, deaths),
      };
      return true;
    },

    start: () => open(now()),

    finish(reason: PvpEndReason) {
      stoppedMap = location?.mapId ?? null;
      close(reason);
    },
  };
}
