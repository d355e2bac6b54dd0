import { pvpWorld } from '@/shared/aion2-pvp-worlds';
import {
  boolean,
  every,
  lineUpTo,
  matching,
  maybe,
  named,
  nullOr,
  number,
  oneOf,
  type Read,
  record,
  undefinedOr,
  where,
  whole,
  wholeMoment,
} from '../readers';
import { distinct, NAME_MAX } from '../value-rules';

export const PVP_TOTAL_MAX = 1_000_000_000_000;
export const PVP_DEATHS_MAX = 1_000_000;
export const PVP_PARTICIPANTS_MAX = 128;
const READING_DEATHS_MAX = 1000;
const CODE_MAX = 4_294_967_295;
const ARTIFACTS = [1001, 1002, 1003, 2001, 2002, 2003];
const ZONES = [1001, 2001];
const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/;

export const PVP_END_REASONS = [
  'left-map',
  'capture-ended',
  'character-changed',
  'stopped',
  'app-closed',
] as const;

export type PvpEndReason = (typeof PVP_END_REASONS)[number];

const total = whole(0, PVP_TOTAL_MAX);
const name = lineUpTo(NAME_MAX);

/** The owner of an artifact of the Abyss; 1001 to 1003 lie in the lower layer, the others above. */
const artifact = record({
  artifactId: oneOf(...ARTIFACTS),
  /** 0 while nobody has claimed it. */
  ownerSide: whole(0, 2),
});
export type PvpArtifact = Read<typeof artifact>;

const occupation = where(
  record({
    zoneId: oneOf(...ZONES),
    startedAt: wholeMoment,
    /** 0 when the end was not seen. */
    endsAt: wholeMoment,
  }),
  ({ startedAt, endsAt }) => endsAt === 0 || endsAt >= startedAt,
);
export type PvpOccupation = Read<typeof occupation>;

/** Where the character is, and who holds what there. Times are epoch milliseconds. */
const context = where(
  record({
    mapId: nullOr(whole(0, CODE_MAX)),
    mapReadAt: nullOr(wholeMoment),
    artifacts: every(artifact, ARTIFACTS.length),
    occupations: every(occupation, ZONES.length),
    artifactsReadAt: nullOr(wholeMoment),
    readAt: wholeMoment,
  }),
  ({ mapId, mapReadAt, artifacts, occupations, artifactsReadAt }) =>
    (mapReadAt === null) === (mapId === null) &&
    distinct(artifacts.map((one) => one.artifactId)) &&
    distinct(occupations.map((one) => one.zoneId)) &&
    (artifactsReadAt !== null || artifacts.length + occupations.length === 0),
);
export type PvpContext = Read<typeof context>;
export const pvpContext = maybe(named('PvP context', context));

const participant = record({
  key: matching(/^[\w:-]{1,64}$/),
  name: nullOr(where(name, (given) => given !== '')),
  classId: nullOr(matching(/^[\w-]{1,32}$/)),
  relation: oneOf('own', 'party', 'other'),
  sent: total,
  incoming: total,
  restoration: total,
  incomingToYou: total,
  deaths: whole(0, READING_DEATHS_MAX),
  health: nullOr(record({ remaining: whole(0, CODE_MAX), observedAt: wholeMoment })),
});
export type PvpParticipant = Read<typeof participant>;

/** What happened since the reading before. */
const activity = where(
  record({
    at: wholeMoment,
    sent: total,
    incoming: total,
    healing: total,
    deaths: whole(0, READING_DEATHS_MAX),
    participants: undefinedOr(every(participant, PVP_PARTICIPANTS_MAX)),
    healthReset: undefinedOr(boolean),
    identityChanged: undefinedOr(boolean),
    truncated: undefinedOr(boolean),
    partyChanged: undefinedOr(boolean),
  }),
  ({ at, participants = [] }) =>
    distinct(participants.map((one) => one.key)) &&
    participants.every(({ health }) => health === null || health.observedAt <= at),
);
export type PvpActivity = Read<typeof activity>;
export const pvpActivity = maybe(named('PvP activity', activity));

/** One visit to a PvP map. */
export const pvpVisit = where(
  record({
    id: matching(UUID),
    character: record({
      name: where(name, (given) => given.trim() !== ''),
      serverId: whole(0, 65_535),
    }),
    mapId: where(number, (id) => pvpWorld(id) !== null),
    startedAt: wholeMoment,
    /** Null, as is `endReason`, while the session is open. */
    endedAt: nullOr(wholeMoment),
    lastObservedAt: wholeMoment,
    /** Part of the visit may be missing. */
    partial: boolean,
    endReason: nullOr(oneOf(...PVP_END_REASONS)),
    sent: total,
    incoming: total,
    healing: total,
    deaths: whole(0, PVP_DEATHS_MAX),
  }),
  ({ startedAt, endedAt, lastObservedAt, endReason }) =>
    lastObservedAt >= startedAt &&
    (endedAt === null) === (endReason === null) &&
    (endedAt === null || endedAt >= lastObservedAt),
);
export type PvpSession = Read<typeof pvpVisit>;
export const pvpSession = maybe(named('PvP session', pvpVisit));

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
