import { pvpWorld } from '@/shared/aion2-pvp';
import { cleanList, distinct, isMoment, isRecord, isWholeBetween, NAME_MAX } from '../value-rules';

export type { PvpStatus } from './aion2-pvp-status';

export const PVP_TOTAL_MAX = 1_000_000_000_000;
export const PVP_DEATHS_MAX = 1_000_000;
export const PVP_PARTICIPANTS_MAX = 128;
const READING_DEATHS_MAX = 1000;
const CODE_MAX = 4_294_967_295;
const ARTIFACTS = [1001, 1002, 1003, 2001, 2002, 2003];
const ZONES = [1001, 2001];
const CONTROL = /[\u0000-\u001f\u007f]/;

export const PVP_END_REASONS = [
  'left-map',
  'capture-ended',
  'character-changed',
  'stopped',
  'app-closed',
] as const;

export type PvpEndReason = (typeof PVP_END_REASONS)[number];

/** The owner of an artifact of the Abyss; 1001 to 1003 lie in the lower layer, the others above. */
export interface PvpArtifact {
  artifactId: number;
  /** 0 while nobody has claimed it. */
  ownerSide: number;
}

export interface PvpOccupation {
  zoneId: number;
  startedAt: number;
  /** 0 when the end was not seen. */
  endsAt: number;
}

/** Where the character is, and who holds what there. Times are epoch milliseconds. */
export interface PvpContext {
  mapId: number | null;
  mapReadAt: number | null;
  artifacts: PvpArtifact[];
  occupations: PvpOccupation[];
  artifactsReadAt: number | null;
  readAt: number;
}

export interface PvpParticipant {
  key: string;
  name: string | null;
  classId: string | null;
  relation: 'own' | 'party' | 'other';
  sent: number;
  incoming: number;
  restoration: number;
  incomingToYou: number;
  deaths: number;
  health: { remaining: number; observedAt: number } | null;
}

/** What happened since the reading before. */
export interface PvpActivity {
  at: number;
  sent: number;
  incoming: number;
  healing: number;
  deaths: number;
  participants?: PvpParticipant[];
  healthReset?: boolean;
  identityChanged?: boolean;
  truncated?: boolean;
  partyChanged?: boolean;
}

/** One visit to a PvP map. */
export interface PvpSession {
  id: string;
  character: { name: string; serverId: number };
  mapId: number;
  startedAt: number;
  /** Null, as is `endReason`, while the session is open. */
  endedAt: number | null;
  lastObservedAt: number;
  /** Part of the visit may be missing. */
  partial: boolean;
  endReason: PvpEndReason | null;
  sent: number;
  incoming: number;
  healing: number;
  deaths: number;
}

/** A session that the guild can see. */
export interface PvpShare {
  id: string;
  guildId: string;
}

export interface PvpCombat {
  startedAt: number;
  /** In the order first seen. */
  participants: PvpParticipant[];
  truncated: boolean;
}

function isTotal(value: unknown): value is number {
  return isWholeBetween(value, 0, PVP_TOTAL_MAX);
}

function isMomentOrNull(value: unknown): value is number | null {
  return value === null || isMoment(value);
}

function artifact(value: unknown): PvpArtifact | null {
  if (!isRecord(value)) return null;
  const { artifactId, ownerSide } = value;
  if (!ARTIFACTS.includes(artifactId as number) || !isWholeBetween(ownerSide, 0, 2)) return null;
  return { artifactId: artifactId as number, ownerSide };
}

function occupation(value: unknown): PvpOccupation | null {
  if (!isRecord(value) || !ZONES.includes(value.zoneId as number)) return null;
  const { zoneId, startedAt, endsAt } = value;
  if (!isMoment(startedAt) || !isMoment(endsAt)) return null;
  if (endsAt !== 0 && endsAt < startedAt) return null;
  return { zoneId: zoneId as number, startedAt, endsAt };
}

export function pvpContext(input: unknown): PvpContext | null {
  if (!isRecord(input)) return null;
  const { mapId, mapReadAt, artifactsReadAt, readAt } = input;
  if (mapId !== null && !isWholeBetween(mapId, 0, CODE_MAX)) return null;
  if (!isMomentOrNull(mapReadAt) || (mapReadAt === null) !== (mapId === null)) return null;
  if (!isMomentOrNull(artifactsReadAt) || !isMoment(readAt)) return null;
  const artifacts = cleanList(input.artifacts, ARTIFACTS.length, artifact);
  const occupations = cleanList(input.occupations, ZONES.length, occupation);
  if (!artifacts || !distinct(artifacts.map((one) => one.artifactId))) return null;
  if (!occupations || !distinct(occupations.map((one) => one.zoneId))) return null;
  if (artifactsReadAt === null && artifacts.length + occupations.length > 0) return null;
  return { mapId, mapReadAt, artifacts, occupations, artifactsReadAt, readAt };
}

function health(value: unknown, at: number): PvpParticipant['health'] {
  if (!isRecord(value)) return null;
  const { remaining, observedAt } = value;
  if (!isWholeBetween(remaining, 0, CODE_MAX) || !isWholeBetween(observedAt, 0, at)) return null;
  return { remaining, observedAt };
}

function participant(value: unknown, at: number): PvpParticipant | null {
  if (!isRecord(value)) return null;
  const { key, name, classId, relation } = value;
  const { sent, incoming, restoration, incomingToYou, deaths } = value;
  if (typeof key !== 'string' || !/^[\w:-]{1,64}$/.test(key)) return null;
  if (name !== null) {
    if (typeof name !== 'string' || name === '' || name.length > NAME_MAX || CONTROL.test(name)) {
      return null;
    }
  }
  if (classId !== null) {
    if (typeof classId !== 'string' || !/^[\w-]{1,32}$/.test(classId)) return null;
  }
  if (relation !== 'own' && relation !== 'party' && relation !== 'other') return null;
  if (!isTotal(sent) || !isTotal(incoming)) return null;
  if (!isTotal(restoration) || !isTotal(incomingToYou)) return null;
  if (!isWholeBetween(deaths, 0, READING_DEATHS_MAX)) return null;
  const seen = health(value.health, at);
  if (!seen && value.health !== null) return null;
  return {
    key,
    name,
    classId,
    relation,
    sent,
    incoming,
    restoration,
    incomingToYou,
    deaths,
    health: seen,
  };
}

const ACTIVITY_FLAGS = ['healthReset', 'identityChanged', 'truncated', 'partyChanged'] as const;

export function pvpActivity(input: unknown): PvpActivity | null {
  if (!isRecord(input)) return null;
  const { at, sent, incoming, healing, deaths } = input;
  if (!isMoment(at) || !isTotal(sent) || !isTotal(incoming) || !isTotal(healing)) return null;
  if (!isWholeBetween(deaths, 0, READING_DEATHS_MAX)) return null;
  const activity: PvpActivity = { at, sent, incoming, healing, deaths };
  if (input.participants !== undefined) {
    const participants = cleanList(input.participants, PVP_PARTICIPANTS_MAX, (value) =>
      participant(value, at),
    );
    if (!participants || !distinct(participants.map((one) => one.key))) return null;
    activity.participants = participants;
  }
  for (const name of ACTIVITY_FLAGS) {
    const value = input[name];
    if (value === undefined) continue;
    if (typeof value !== 'boolean') return null;
    activity[name] = value;
  }
  return activity;
}

function sessionCharacter(value: unknown): PvpSession['character'] | null {
  if (!isRecord(value)) return null;
  const { name, serverId } = value;
  if (typeof name !== 'string' || name.length > NAME_MAX || name.trim() === '') return null;
  if (CONTROL.test(name) || !isWholeBetween(serverId, 0, 65_535)) return null;
  return { name, serverId };
}

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/;

export function pvpSession(input: unknown): PvpSession | null {
  if (!isRecord(input)) return null;
  const { id, mapId, startedAt, endedAt, lastObservedAt, partial, endReason } = input;
  const { sent, incoming, healing, deaths } = input;
  if (typeof id !== 'string' || !UUID.test(id)) return null;
  const character = sessionCharacter(input.character);
  if (!character || typeof mapId !== 'number' || !pvpWorld(mapId)) return null;
  if (!isMoment(startedAt) || !isMoment(lastObservedAt) || lastObservedAt < startedAt) return null;
  if (endedAt === null ? endReason !== null : !isMoment(endedAt) || endedAt < lastObservedAt) {
    return null;
  }
  if (endedAt !== null && !PVP_END_REASONS.includes(endReason as PvpEndReason)) return null;
  if (typeof partial !== 'boolean') return null;
  if (!isTotal(sent) || !isTotal(incoming) || !isTotal(healing)) return null;
  if (!isWholeBetween(deaths, 0, PVP_DEATHS_MAX)) return null;
  return {
    id,
    character,
    mapId,
    startedAt,
    endedAt: endedAt as number | null,
    lastObservedAt,
    partial,
    endReason: endReason as PvpEndReason | null,
    sent,
    incoming,
    healing,
    deaths,
  };
}

export function sameParticipant(previous: PvpParticipant, next: PvpParticipant) {
  return (
    previous.name === next.name &&
    previous.classId === next.classId &&
    previous.relation === next.relation &&
    previous.sent === next.sent &&
    previous.incoming === next.incoming &&
    previous.restoration === next.restoration &&
    previous.incomingToYou === next.incomingToYou &&
    previous.deaths === next.deaths &&
    previous.health?.remaining === next.health?.remaining &&
    previous.health?.observedAt === next.health?.observedAt
  );
}
