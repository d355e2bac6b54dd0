import type {
  ActiveTimes,
  EncounterIssue,
  EncounterReason,
  EncounterSnapshot,
} from '@/shared/fights/aion2-encounter';
import type { MeterTotals, OwnTotal, PartyTotal } from '@/shared/fights/aion2-meter-status';
import type { PartyEncounter, PartyMember } from '@/shared/fights/aion2-party-meter';

export const MAX_TOTAL_MEMBERS = 32;

/** How long somebody dealt damage and healed, in milliseconds. */
export interface ActiveSpans {
  hitMs: number | null;
  healMs: number | null;
}

export const NO_SPANS: ActiveSpans = { hitMs: null, healMs: null };

type OwnReading = EncounterSnapshot | null;
type PartyReading = PartyEncounter | null;

/** After one of these the game may go on as somebody else. */
const INTERRUPTIONS: (EncounterReason | null)[] = [
  'process-changed',
  'connection-changed',
  'process-exit',
];

function span(first: number | null, last: number | null, countedThrough: number | null) {
  if (first === null || last === null) return null;
  if (countedThrough === null) return last - first;
  return last > countedThrough ? last - Math.max(first, countedThrough) : null;
}

/** The active time of a reading, as far as it lies after a baseline of the same fight. */
export function activeSpans(
  active: ActiveTimes | undefined,
  baseline: ActiveTimes | undefined,
): ActiveSpans | null {
  if (!active) return null;
  return {
    hitMs: span(active.firstHitAt, active.lastHitAt, baseline?.lastHitAt ?? null),
    healMs: span(active.firstHealAt, active.lastHealAt, baseline?.lastHealAt ?? null),
  };
}

function addSpan(a: number | null, b: number | null) {
  return a === null || b === null ? (a ?? b) : a + b;
}

export function addSpans(a: ActiveSpans | null, b: ActiveSpans | null): ActiveSpans | null {
  return a && b && { hitMs: addSpan(a.hitMs, b.hitMs), healMs: addSpan(a.healMs, b.healMs) };
}

export function summedActive(spans: ActiveSpans | null): { active?: ActiveTimes } {
  if (!spans) return {};
  const times = { firstHitAt: null, lastHitAt: null, firstHealAt: null, lastHealAt: null };
  return { active: { ...times, ...spans } };
}

export function carriedSpans(active: ActiveTimes | undefined): ActiveSpans | null {
  const { hitMs, healMs } = active ?? {};
  return hitMs === undefined || healMs === undefined ? null : { hitMs, healMs };
}

function after(amount: number, baseline: number | null | undefined) {
  return Math.max(0, amount - (baseline ?? 0));
}

function exact(sum: number | null) {
  return Number.isSafeInteger(sum) ? sum : null;
}

function perSecond(amount: number, elapsedMs: number) {
  return elapsedMs > 0 ? (amount * 1000) / elapsedMs : null;
}

function characterOf({ ownName = null, ownClassId = null }: EncounterSnapshot) {
  return JSON.stringify([ownName, ownClassId]);
}

/** What makes a member the same one in the next fight; without a name nothing does. */
function identityOf({ key, name, serverId = null, classId }: PartyMember) {
  return JSON.stringify(name === null ? [key] : [name, serverId, classId]);
}

/** A reading that belongs to the held fight or to a later one. */
function isCounted(reading: OwnReading | PartyReading, held: OwnReading | PartyReading) {
  if (!reading || reading.firstHitAt === null || reading.events === 0) return false;
  const heldSince = held?.firstHitAt ?? 0;
  // After the clock was set back, later fights begin before the held one.
  return reading.firstHitAt >= heldSince || heldSince > Date.now();
}

/** The sums of the finished fights, and the fight that may still change. */
function noFights() {
  return {
    own: null as OwnReading,
    group: null as PartyReading,
    ownBaseline: null as OwnReading,
    partyBaseline: null as PartyReading,
    damage: 0,
    healing: 0,
    elapsedMs: 0,
    rejectedMessages: 0,
    ownActive: NO_SPANS as ActiveSpans | null,
    incomplete: false,
    issues: new Set<EncounterIssue>(),
    members: new Map<string, PartyMember>(),
    groupElapsed: 0,
    groupIncomplete: false,
  };
}

/** Sums the figures of all fights since the last reset. */
export function createMeterTotals() {
  let identity: string | null = null;
  let revision = 0;
  let sums = noFights();

  function startOver() {
    sums = noFights();
    revision++;
  }

  function ownAmounts(reading: EncounterSnapshot) {
    const same = sums.ownBaseline?.firstHitAt === reading.firstHitAt;
    const baseline = same ? sums.ownBaseline : null;
    return {
      damage: after(reading.damage, baseline?.damage),
      healing: after(reading.healing ?? 0, baseline?.healing),
      elapsedMs: after(reading.elapsedMs, baseline?.elapsedMs),
      active: activeSpans(reading.active, baseline?.active),
      rejectedMessages: after(reading.rejectedMessages, baseline?.rejectedMessages),
    };
  }

  function partyBaselineOf(reading: PartyEncounter) {
    return sums.partyBaseline?.firstHitAt === reading.firstHitAt ? sums.partyBaseline : null;
  }

  function partyElapsed(reading: PartyEncounter) {
    return after(reading.elapsedMs, partyBaselineOf(reading)?.elapsedMs);
  }

  /** Adds a fight to the members' sums and answers whether something of it is missing there. */
  function accumulateParty(members: Map<string, PartyMember>, reading: PartyEncounter) {
    let partial = reading.quality === 'incomplete';
    const baselines = new Map(
      partyBaselineOf(reading)?.members.map((member) => [member.key, member]),
    );
    for (const member of reading.members) {
      const id = identityOf(member);
      const previous = members.get(id);
      if (!previous && members.size >= MAX_TOTAL_MEMBERS) {
        partial = true;
        continue;
      }
      const baseline = baselines.get(member.key);
      const add = (
        sum: number | null | undefined,
        amount: number | null,
        counted: number | null | undefined,
      ) => (amount === null ? (sum ?? null) : (sum ?? 0) + after(amount, counted));
      const damage = exact(add(previous?.damage, member.damage, baseline?.damage));
      const healed = member.healing === undefined ? 0 : member.healing;
      const healing = exact(add(previous?.healing, healed, baseline?.healing));
      if (member.damage === null || damage === null) partial = true;

      const { active, ...rest } = member;
      const before = previous ? carriedSpans(previous.active) : NO_SPANS;
      members.set(id, {
        ...rest,
        ...summedActive(addSpans(before, activeSpans(active, baseline?.active))),
        key: previous?.key ?? `total-${members.size}`,
        damage,
        healing,
      });
    }
    return partial;
  }

  function finishOwn(fight: EncounterSnapshot) {
    const amounts = ownAmounts(fight);
    sums.damage += amounts.damage;
    sums.healing += amounts.healing;
    sums.elapsedMs += amounts.elapsedMs;
    sums.rejectedMessages += amounts.rejectedMessages;
    sums.ownActive = addSpans(sums.ownActive, amounts.active);
    if (fight.quality === 'incomplete') sums.incomplete = true;
    for (const issue of fight.issues) sums.issues.add(issue);
    sums.ownBaseline = null;
  }

  function finishParty(fight: PartyEncounter) {
    sums.groupElapsed += partyElapsed(fight);
    if (accumulateParty(sums.members, fight)) sums.groupIncomplete = true;
    sums.partyBaseline = null;
  }

  function ownTotal(current: EncounterSnapshot): OwnTotal {
    const { own } = sums;
    const live = own && ownAmounts(own);
    const damage = sums.damage + (live?.damage ?? 0);
    const healing = Math.min(sums.healing + (live?.healing ?? 0), Number.MAX_SAFE_INTEGER);
    const elapsedMs = sums.elapsedMs + (live?.elapsedMs ?? 0);
    const overflow = !Number.isSafeInteger(damage);
    const shown = overflow ? Number.MAX_SAFE_INTEGER : damage;
    const issues = new Set([...sums.issues, ...(own?.issues ?? [])]);
    if (overflow) issues.add('damage-limit');
    const incomplete = sums.incomplete || own?.quality === 'incomplete' || overflow;
    const { ownName, ownClassId, ownCombatPower, ownCombatPowerSource, state, reason } = current;
    return {
      ownName,
      ownClassId,
      ...(ownCombatPower !== undefined && { ownCombatPower }),
      ...(ownCombatPowerSource !== undefined && { ownCombatPowerSource }),
      state,
      reason,
      quality: incomplete ? 'incomplete' : 'pilot',
      damage: shown,
      elapsedMs,
      ...summedActive(addSpans(sums.ownActive, live ? live.active : NO_SPANS)),
      dps: perSecond(shown, elapsedMs),
      healing,
      hps: perSecond(healing, elapsedMs),
      rejectedMessages: sums.rejectedMessages + (live?.rejectedMessages ?? 0),
      issues: [...issues],
    };
  }

  function partyTotal(): PartyTotal | null {
    const { group } = sums;
    if (!group) return null;
    const members = new Map(sums.members);
    const partial = accumulateParty(members, group);
    return {
      source: 'capture',
      state: group.state,
      quality: partial || sums.groupIncomplete ? 'incomplete' : 'pilot',
      elapsedMs: sums.groupElapsed + partyElapsed(group),
      members: [...members.values()],
    };
  }

  function clear() {
    if (identity !== null || sums.own || sums.group) startOver();
    identity = null;
  }

  return {
    /** Forgets everything, the character included. */
    clear,

    /** Starts over in the middle of things: what the readings show by now no longer counts. */
    reset(current: OwnReading, party: PartyReading) {
      startOver();
      identity = current && characterOf(current);
      sums.ownBaseline = current;
      sums.partyBaseline = party;
    },

    observe(current: OwnReading, party: PartyReading): MeterTotals {
      if (!current || current.state === 'unavailable' || INTERRUPTIONS.includes(current.reason)) {
        clear();
        return { revision, own: null, party: null };
      }
      const character = characterOf(current);
      if (character !== identity) {
        startOver();
        identity = character;
      }
      if (isCounted(current, sums.own)) {
        if (sums.own && sums.own.firstHitAt !== current.firstHitAt) finishOwn(sums.own);
        sums.own = current;
      }
      if (party && isCounted(party, sums.group)) {
        if (sums.group && sums.group.firstHitAt !== party.firstHitAt) finishParty(sums.group);
        sums.group = party;
      }
      return { revision, own: ownTotal(current), party: party && partyTotal() };
    },
  };
}
