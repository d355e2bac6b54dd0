import { hasCombatActivity } from '@/shared/aion2-combat/experimental';
import {
  isCharacterName,
  isCount,
  isRecord,
  isTime,
  isWellFormed,
  isWholeBetween,
} from '../value-rules';
import {
  type CombatDetail,
  type CombatInspection,
  combatDetail,
  combatInspection,
  detailInspection,
} from './aion2-combat-detail';

/** Three minutes. */
export const TIMED_PARSE_MAX_MS = 180_000;

export const COMBAT_POWER_MAX = 2_000_000;

const AION2_CLASSES = [
  'gladiator',
  'templar',
  'ranger',
  'assassin',
  'elementalist',
  'sorcerer',
  'cleric',
  'chanter',
  'brawler',
] as const;

export type Aion2Class = (typeof AION2_CLASSES)[number];

const ENCOUNTER_STATES = ['preparing', 'waiting', 'active', 'finalized', 'unavailable'] as const;

export type EncounterState = (typeof ENCOUNTER_STATES)[number];

/** Why a fight ended, or why nothing can be tracked. */
const ENCOUNTER_REASONS = [
  'stopped',
  'inactivity',
  'combat-ended',
  'boss-engaged',
  'boss-defeated',
  'targets-defeated',
  'timed-parse',
  'teleported',
  'character-entry',
  'party-changed',
  'process-changed',
  'connection-changed',
  'capture-limit',
  'capture-failed',
  'identity-unavailable',
  'collector-not-ready',
  'startup-timeout',
  'start-failed',
  'process-error',
  'busy',
  'npcap-not-running',
  'npcap-admin-only',
  'npcap-capture-blocked',
  'collector-broken',
  'game-not-running',
  'connection-unavailable',
  'process-exit',
  'invalid-message',
  'capture-timeout',
  'interrupted',
] as const;

export type EncounterReason = (typeof ENCOUNTER_REASONS)[number];

/** Problems of the capture that make a fight's figures partial. */
const ENCOUNTER_ISSUES = [
  'sequence-gap',
  'partial-message',
  'buffer-limit',
  'invalid-segment',
  'pending-payload',
  'initial-fragment',
  'invalid-framing',
  'decompression-failed',
  'clock-discontinuity',
  'damage-limit',
  'truncated-packet',
  'unparsed-packet',
  'capture-failed',
  'process-changed',
  'connection-changed',
  'drop-check-failed',
  'capture-dropped',
] as const;

export type EncounterIssue = (typeof ENCOUNTER_ISSUES)[number];

/** When a character first and last dealt damage and healed. */
export interface ActiveTimes {
  firstHitAt: number | null;
  lastHitAt: number | null;
  firstHealAt: number | null;
  lastHealAt: number | null;
  /** Spans summed over several fights, which have no first and last time in common. */
  hitMs?: number | null;
  healMs?: number | null;
}

/** What an own fight and a party fight have in common. */
export interface EncounterFigures {
  state: EncounterState;
  reason: EncounterReason | null;
  /** "incomplete" figures are partial (see `issues`) and have no rates. */
  quality: 'pilot' | 'incomplete';
  damage: number;
  events: number;
  hits: number;
  firstHitAt: number | null;
  lastHitAt: number | null;
  elapsedMs: number;
  dps: number | null;
  healing?: number;
  hps?: number | null;
  rejectedMessages: number;
  issues: EncounterIssue[];
  ownServerId?: number | null;
  timedParseMs?: number;
  detail?: CombatDetail;
  /** The light view of a detail that is elsewhere, or still on its way. */
  inspection?: CombatInspection;
}

/** A fight of the player's own character, or why there is none to follow. */
export interface EncounterSnapshot extends EncounterFigures {
  ownName?: string | null;
  ownClassId?: Aion2Class | null;
  ownCombatPower?: number | null;
  ownCombatPowerSource?: 'broadcast' | 'roster';
  active?: ActiveTimes;
}

/** A fight that has the light view of its detail at most. */
type Inspected<Figures extends EncounterFigures> = Omit<Figures, 'detail'> & {
  detail?: undefined;
};

export function inspected<Figures extends EncounterFigures>(figures: Figures): Inspected<Figures> {
  const { detail, ...light } = figures;
  return detail ? { ...light, inspection: detailInspection(detail) } : light;
}

/** What the validation of a snapshot's rules has rebuilt on its way. */
interface Rebuilt {
  detail?: CombatDetail;
  inspection?: CombatInspection;
}

type Input = Record<string, unknown>;

const RATE_TOLERANCE = 1e-9;

export function isClassOrNull(value: unknown): value is Aion2Class | null {
  return value === null || AION2_CLASSES.includes(value as Aion2Class);
}

function issueList(value: unknown): value is EncounterIssue[] {
  if (!Array.isArray(value) || value.length > ENCOUNTER_ISSUES.length) return false;
  for (const issue of value) if (!ENCOUNTER_ISSUES.includes(issue)) return false;
  return true;
}

/** The rate that a snapshot must carry; null for a fight of one instant and for partial figures. */
function expectedRate(amount: number, elapsedMs: number, pilot: boolean) {
  return pilot && elapsedMs > 0 ? (amount * 1000) / elapsedMs : null;
}

function matchesRate(value: unknown, expected: number | null) {
  if (expected === null) return value === null;
  return typeof value === 'number' && Math.abs(value - expected) <= RATE_TOLERANCE;
}

/** The healing fields to add, none when the collector sends no healing; null refuses them. */
export function healingFigures(
  value: Input,
  elapsedMs: number,
  pilot: boolean,
): Pick<EncounterFigures, 'healing' | 'hps'> | null {
  const { healing, hps } = value;
  if (healing === undefined) return hps === undefined ? {} : null;
  if (!isCount(healing)) return null;
  const expected = expectedRate(healing, elapsedMs, pilot);
  return matchesRate(hps, expected) ? { healing, hps: expected } : null;
}

function ownFields(value: Input) {
  const { ownName, ownClassId } = value;
  if (ownClassId !== undefined && !isClassOrNull(ownClassId)) return false;
  return ownName == null || (isCharacterName(ownName) && isWellFormed(ownName));
}

function validReason(state: unknown, reason: unknown) {
  if (state !== 'finalized' && state !== 'unavailable') return reason === null;
  return ENCOUNTER_REASONS.includes(reason as EncounterReason);
}

function validTimes(value: Input, fought: boolean) {
  const { firstHitAt, lastHitAt, elapsedMs, events, damage, healing } = value;
  if (firstHitAt === null || lastHitAt === null) {
    const still = elapsedMs === 0 && events === 0 && damage === 0;
    return firstHitAt === lastHitAt && still && (healing === undefined || healing === 0);
  }
  if (!isTime(firstHitAt) || !isTime(lastHitAt) || lastHitAt < firstHitAt) return false;
  return elapsedMs === lastHitAt - firstHitAt && fought;
}

/**
 * Whether a value obeys the rules of a snapshot. Its long parts are rebuilt while they are checked
 * and left in `rebuilt`, so that nobody has to go through them again.
 */
export function validSnapshot(value: unknown, rebuilt: Rebuilt): value is EncounterSnapshot {
  if (!isRecord(value)) return false;
  const { state, quality, damage, events, hits, elapsedMs, rejectedMessages } = value;
  if (!ENCOUNTER_STATES.includes(state as EncounterState)) return false;
  if (quality !== 'pilot' && quality !== 'incomplete') return false;
  if (!validReason(state, value.reason) || !issueList(value.issues) || !ownFields(value)) {
    return false;
  }
  if (!isCount(damage) || !isCount(events) || !isCount(hits) || events > hits) return false;
  if (!isCount(rejectedMessages) || !isTime(elapsedMs)) return false;
  const pilot = quality === 'pilot';
  if (pilot && value.issues.length > 0) return false;
  if (!matchesRate(value.dps, expectedRate(damage, elapsedMs, pilot))) return false;
  if (!healingFigures(value, elapsedMs, pilot)) return false;

  if (value.detail !== undefined) {
    const detail = value.firstHitAt === null ? null : combatDetail(value.detail);
    if (!detail) return false;
    rebuilt.detail = detail;
  }
  const fought = events > 0 || hasCombatActivity(rebuilt.detail);
  if (!validTimes(value, fought)) return false;
  if (state !== 'finalized' && fought !== (state === 'active')) return false;

  if (value.inspection !== undefined) {
    if (value.detail !== undefined || state !== 'active' || events === 0) return false;
    const inspection = combatInspection(value.inspection);
    if (!inspection) return false;
    rebuilt.inspection = inspection;
  }
  return true;
}

export function ownCombatPower(
  value: Input,
): Pick<EncounterSnapshot, 'ownCombatPower' | 'ownCombatPowerSource'> {
  const { ownCombatPower: power, ownCombatPowerSource: source } = value;
  if (power === null) return { ownCombatPower: null };
  if (!isWholeBetween(power, 1, COMBAT_POWER_MAX)) return {};
  if (source !== 'broadcast' && source !== 'roster') return {};
  return { ownCombatPower: power, ownCombatPowerSource: source };
}

export function ownServer(value: Input): Pick<EncounterSnapshot, 'ownServerId'> {
  const { ownServerId } = value;
  return ownServerId === null || isWholeBetween(ownServerId, 0, 65_535) ? { ownServerId } : {};
}

export function timedParseLength(value: Input): Pick<EncounterSnapshot, 'timedParseMs'> {
  const { timedParseMs } = value;
  return isTime(timedParseMs) && timedParseMs > 0 && timedParseMs <= TIMED_PARSE_MAX_MS
    ? { timedParseMs }
    : {};
}

function isTimeSpan(first: unknown, last: unknown) {
  if (first === null || last === null) return first === last;
  return isTime(first) && isTime(last) && last >= first;
}

export function activeTimes(value: unknown): ActiveTimes | undefined {
  if (!isRecord(value)) return undefined;
  const { firstHitAt, lastHitAt, firstHealAt, lastHealAt } = value as unknown as ActiveTimes;
  if (!isTimeSpan(firstHitAt, lastHitAt) || !isTimeSpan(firstHealAt, lastHealAt)) return undefined;
  return { firstHitAt, lastHitAt, firstHealAt, lastHealAt };
}

export function encounterSnapshot(value: unknown): EncounterSnapshot | null {
  const rebuilt: Rebuilt = {};
  if (!validSnapshot(value, rebuilt)) return null;
  const input = value as unknown as Input;
  const active = activeTimes(value.active);
  return {
    state: value.state,
    reason: value.reason,
    quality: value.quality,
    damage: value.damage,
    events: value.events,
    hits: value.hits,
    firstHitAt: value.firstHitAt,
    lastHitAt: value.lastHitAt,
    elapsedMs: value.elapsedMs,
    dps: value.dps,
    ...healingFigures(input, value.elapsedMs, value.quality === 'pilot'),
    rejectedMessages: value.rejectedMessages,
    issues: value.issues.slice(),
    ...(value.ownName !== undefined && { ownName: value.ownName }),
    ...(value.ownClassId !== undefined && { ownClassId: value.ownClassId }),
    ...ownCombatPower(input),
    ...ownServer(input),
    ...timedParseLength(input),
    ...(active && { active }),
    ...rebuilt,
  };
}

/** The snapshot that says why there is nothing to follow. */
export function unavailableEncounter(reason: EncounterReason): EncounterSnapshot {
  return {
    state: 'unavailable',
    reason,
    quality: 'incomplete',
    damage: 0,
    events: 0,
    hits: 0,
    firstHitAt: null,
    lastHitAt: null,
    elapsedMs: 0,
    dps: null,
    rejectedMessages: 0,
    issues: [],
  };
}

/** The snapshot of a capture that has only begun. */
export const PREPARING_ENCOUNTER: EncounterSnapshot = {
  ...unavailableEncounter('stopped'),
  state: 'preparing',
  reason: null,
  quality: 'pilot',
};

/** The figures of a fight that a support log may hold: nothing that names a player. */
export function encounterDiagnostics(encounter: EncounterFigures | null) {
  if (!encounter) return null;
  const { state, reason, quality, damage, dps, elapsedMs, events, hits } = encounter;
  const { firstHitAt, lastHitAt, rejectedMessages, issues } = encounter;
  return {
    state,
    reason,
    quality,
    damage,
    dps,
    elapsedMs,
    events,
    hits,
    firstHitAt,
    lastHitAt,
    rejectedMessages,
    issues,
  };
}
