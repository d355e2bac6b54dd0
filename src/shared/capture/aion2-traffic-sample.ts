import { cleanList, isCount, isFiniteFromZero, isRecord, isWholeBetween } from '../value-rules';

type Input = Record<string, unknown>;

const PACKET_COUNTERS = [
  'bytes',
  'devicesFailed',
  'devicesFound',
  'devicesMatched',
  'devicesOpened',
  'durationMs',
  'flows',
  'udpSockets',
  'tcpPackets',
  'udpPackets',
  'loopbackPackets',
] as const;
const NETWORK_COUNTERS = ['networkPackets', 'otherPackets', 'packets', 'pollRounds'] as const;
const ENDPOINT_COUNTERS = [
  'packets',
  'bytes',
  'clientPayloadBytes',
  'peerPayloadBytes',
  'payloadPackets',
  'unparsedPackets',
] as const;
const FRAMING_COUNTERS = [
  'reassembledBytes',
  'sequenceGaps',
  'framedMessages',
  'damageMarkers',
  'compressedMarkers',
  'identityMarkers',
  'identityCandidates',
] as const;
const DECOMPRESSION_COUNTERS = [
  'decompressedBytes',
  'decompressedMessages',
  'decompressionFailures',
] as const;
const DAMAGE_EVENT_COUNTERS = [
  'selectedFlowBytes',
  'streamsAnalyzed',
  'directEvents',
  'periodicEvents',
  'rejectedMarkers',
] as const;
const REJECTION_COUNTERS = [
  'sameActorAndTarget',
  'unsupportedDirectSwitch',
  'unsupportedPeriodicFlags',
  'invalidLayout',
] as const;
const DAMAGE_COUNTERS = [
  'excludedLength32',
  'directDamage',
  'periodicDamage',
  'maxHit',
  'distinctHitValues',
] as const;

type Counters<Names extends readonly string[]> = Record<Names[number], number>;

/** A list that the collector cuts, with the flag that says so. */
type CutList<Name extends string, Item> = { [Field in Name]: Item[] } & {
  [Field in `${Name}Truncated`]: boolean;
};

export interface UnframedPeerRun {
  byteLength: number;
  /** The first bytes of the run. */
  prefixHex: string;
  truncated: boolean;
}

const REJECTION_STEPS = [
  'actor',
  'separator',
  'name-length',
  'name-bytes',
  'name-encoding',
  'name-content',
] as const;

/** How the decoder saw the last identity marker. */
export interface IdentityMarkerShape {
  frameBytes: number;
  actorFieldBytes: number | null;
  separatorOffset: number | null;
  nameBytesAvailable: number | null;
  nameLength: number | null;
  classCode?: number | null;
  /** The step at which the marker was refused. */
  rejectedAt: (typeof REJECTION_STEPS)[number] | null;
}

export type FramingProbe = Partial<
  CutList<'rawGameFrames' | 'rawPartyFrames' | 'rawIdentityFrames', string> &
    CutList<'unframedPeerRuns', UnframedPeerRun>
> &
  Counters<typeof FRAMING_COUNTERS> &
  Counters<typeof DECOMPRESSION_COUNTERS> & {
    identityMarkerShape: IdentityMarkerShape | null;
    decompressionLimitReached: boolean;
    truncatedPeerPackets: number;
    peerLimitReached: boolean;
  };

export interface SlotTotals {
  slot: number;
  events: number;
  damage: number;
}

export interface PairTotals {
  actorSlot: number;
  targetSlot: number;
  events: number;
  damage: number;
  maxHit: number;
}

type ActorState = 'not-observed' | 'matched' | 'unresolved' | 'ambiguous';

export type DamageProbe = Counters<typeof DAMAGE_EVENT_COUNTERS> &
  Counters<typeof DAMAGE_COUNTERS> &
  CutList<'hitValues', { damage: number; count: number }> &
  CutList<'targetTotals', SlotTotals> &
  CutList<'pairTotals', PairTotals> &
  Partial<CutList<'rawDamageFrames', string>> & {
    rejectedMarkerReasons: Counters<typeof REJECTION_COUNTERS>;
    actorCount: number;
    targetCount: number;
    actorTotals: SlotTotals[];
    pairCount: number;
    ownActorState: ActorState;
    ownActorSlot: number | null;
    ownActorSource: 'current' | 'session' | 'entry-marker' | null;
    markerActorState: ActorState;
    markerActorSlot: number | null;
    markerActorSource: 'current' | 'session' | null;
  };

/** One remote endpoint of the game's traffic. */
export interface TrafficEndpoint extends Counters<typeof ENDPOINT_COUNTERS> {
  address: string;
  port: number;
  framingProbe: FramingProbe;
  damageProbe: DamageProbe;
}

const PROCESS_STATES = ['new', 'changed', 'unchanged', 'unavailable'] as const;

export interface MarkerSession {
  processState: (typeof PROCESS_STATES)[number];
  stored: number;
  matchingConnections: number;
  matchingServers: number;
}

/** A short look at the game's traffic, for finding out why the meter stays empty. */
export interface TrafficSample
  extends Counters<typeof PACKET_COUNTERS>,
    Counters<typeof NETWORK_COUNTERS> {
  markerSession?: MarkerSession;
  loopbackLinkTypes: number[];
  loopbackEndpoints: TrafficEndpoint[];
  networkDevicesMatched: number;
  networkEndpoints: TrafficEndpoint[];
  networkLinkTypes: number[];
  reason: string | null;
  state: 'complete' | 'failed';
}

function isWhole(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0;
}

/** The named numbers of a record, or null when one of them fails. */
function counters<Names extends readonly string[]>(
  value: Input,
  names: Names,
  accepts: (value: unknown) => boolean = isWhole,
): Counters<Names> | null {
  const kept: Record<string, number> = {};
  for (const name of names) {
    if (!accepts(value[name])) return null;
    kept[name] = value[name] as number;
  }
  return kept as Counters<Names>;
}

function cutList<Name extends string, Item>(
  value: Input,
  name: Name,
  most: number,
  read: (entry: unknown) => Item | null,
): CutList<Name, Item> | null {
  const items = cleanList(value[name], most, read);
  const truncated = value[`${name}Truncated`];
  if (!items || typeof truncated !== 'boolean') return null;
  return { [name]: items, [`${name}Truncated`]: truncated } as CutList<Name, Item>;
}

/** A cut list that the collector sends only when asked for it, then always with its flag. */
function optionalCutList<Name extends string, Item>(
  value: Input,
  name: Name,
  most: number,
  read: (entry: unknown) => Item | null,
): Partial<CutList<Name, Item>> | null {
  const absent = value[name] === undefined && value[`${name}Truncated`] === undefined;
  return absent ? {} : cutList(value, name, most, read);
}

const HEX_BYTES = /^(?:[0-9a-f]{2})+$/;

function frame(value: unknown, longest: number) {
  return typeof value === 'string' && value.length <= longest && HEX_BYTES.test(value)
    ? value
    : null;
}

const gameFrame = (value: unknown) => frame(value, 16_384);
const shortFrame = (value: unknown) => frame(value, 8192);
const damageFrame = (value: unknown) => frame(value, 512);

const PREFIX_BYTES = 8192;

export function invalidUnframedPeerRun(value: unknown) {
  if (!isRecord(value)) return true;
  const { byteLength, prefixHex, truncated } = value;
  if (!isWholeBetween(byteLength, 1, 262_144)) return true;
  const prefix = frame(prefixHex, PREFIX_BYTES * 2);
  if (prefix?.length !== Math.min(byteLength, PREFIX_BYTES) * 2) return true;
  return truncated !== byteLength > PREFIX_BYTES;
}

function unframedPeerRun(value: unknown): UnframedPeerRun | null {
  if (invalidUnframedPeerRun(value)) return null;
  const { byteLength, prefixHex, truncated } = value as UnframedPeerRun;
  return { byteLength, prefixHex, truncated };
}

function isNullOrUpTo(value: unknown, most: number) {
  return value === null || isWholeBetween(value, 0, most);
}

export function invalidIdentityMarkerShape(value: unknown) {
  if (!isRecord(value)) return true;
  const { frameBytes, actorFieldBytes, separatorOffset, nameBytesAvailable } = value;
  const { nameLength, classCode, rejectedAt } = value;
  if (!isWholeBetween(frameBytes, 4, 65_536)) return true;
  if (!isNullOrUpTo(actorFieldBytes, frameBytes)) return true;
  if (!isNullOrUpTo(separatorOffset, frameBytes)) return true;
  if (!isNullOrUpTo(nameBytesAvailable, frameBytes)) return true;
  if (!isNullOrUpTo(nameLength, 2_147_483_647)) return true;
  if (classCode !== undefined && !isNullOrUpTo(classCode, 255)) return true;
  return rejectedAt !== null && !REJECTION_STEPS.some((step) => step === rejectedAt);
}

function identityMarkerShape(value: unknown): IdentityMarkerShape | null {
  if (invalidIdentityMarkerShape(value)) return null;
  const shape = value as IdentityMarkerShape;
  const { frameBytes, actorFieldBytes, separatorOffset, nameBytesAvailable, nameLength } = shape;
  return {
    frameBytes,
    actorFieldBytes,
    separatorOffset,
    nameBytesAvailable,
    nameLength,
    ...(shape.classCode !== undefined && { classCode: shape.classCode }),
    rejectedAt: shape.rejectedAt,
  };
}

function framingProbe(value: unknown): FramingProbe | null {
  if (!isRecord(value)) return null;
  const gameFrames = optionalCutList(value, 'rawGameFrames', 16, gameFrame);
  const partyFrames = optionalCutList(value, 'rawPartyFrames', 8, shortFrame);
  const peerRuns = optionalCutList(value, 'unframedPeerRuns', 2, unframedPeerRun);
  const identityFrames = optionalCutList(value, 'rawIdentityFrames', 4, shortFrame);
  if (!gameFrames || !partyFrames || !peerRuns || !identityFrames) return null;

  const framing = counters(value, FRAMING_COUNTERS);
  const decompression = counters(value, DECOMPRESSION_COUNTERS);
  if (!framing || !decompression || framing.identityCandidates > framing.identityMarkers) {
    return null;
  }
  const shape = identityMarkerShape(value.identityMarkerShape);
  if (framing.identityMarkers === 0 ? value.identityMarkerShape !== null : !shape) return null;

  const { decompressionLimitReached, truncatedPeerPackets, peerLimitReached } = value;
  if (typeof decompressionLimitReached !== 'boolean' || typeof peerLimitReached !== 'boolean') {
    return null;
  }
  if (!isWhole(truncatedPeerPackets)) return null;
  return {
    ...gameFrames,
    ...partyFrames,
    ...peerRuns,
    ...identityFrames,
    ...framing,
    identityMarkerShape: shape,
    ...decompression,
    decompressionLimitReached,
    truncatedPeerPackets,
    peerLimitReached,
  };
}

function hitValue(value: unknown) {
  if (!isRecord(value)) return null;
  const { damage, count } = value;
  return isCount(damage) && isCount(count) && count > 0 ? { damage, count } : null;
}

function slotTotals(value: unknown): SlotTotals | null {
  if (!isRecord(value)) return null;
  const { slot, events, damage } = value;
  return isWhole(slot) && slot > 0 && isWhole(events) && isWhole(damage)
    ? { slot, events, damage }
    : null;
}

function pairTotals(value: unknown): PairTotals | null {
  if (!isRecord(value)) return null;
  const { actorSlot, targetSlot, events, damage, maxHit } = value;
  if (!isWhole(actorSlot) || !isWhole(targetSlot)) return null;
  if (!isCount(events) || !isCount(damage) || !isCount(maxHit)) return null;
  return { actorSlot, targetSlot, events, damage, maxHit };
}

function hasSlot(totals: readonly SlotTotals[], slot: unknown) {
  return totals.some((entry) => entry.slot === slot);
}

/** Whether a probe's finding about one actor agrees with itself and with the listed actors. */
function validActor(
  actors: readonly SlotTotals[],
  state: unknown,
  slot: unknown,
  source: unknown,
  sources: readonly string[],
) {
  const known = sources.some((name) => name === source);
  switch (state) {
    case 'matched':
      return known && hasSlot(actors, slot);
    case 'unresolved':
      return known && slot === null;
    case 'not-observed':
    case 'ambiguous':
      return source === null && slot === null;
    default:
      return false;
  }
}

function damageProbe(value: unknown): DamageProbe | null {
  if (!isRecord(value) || !isRecord(value.rejectedMarkerReasons)) return null;
  const events = counters(value, DAMAGE_EVENT_COUNTERS);
  const reasons = counters(value.rejectedMarkerReasons, REJECTION_COUNTERS, isCount);
  const damage = counters(value, DAMAGE_COUNTERS);
  if (!events || !reasons || !damage) return null;
  const rejected = Object.values(reasons).reduce((sum, count) => sum + count, 0);
  if (rejected !== events.rejectedMarkers) return null;

  const hitValues = cutList(value, 'hitValues', 64, hitValue);
  const actors = cleanList(value.actorTotals, 5, slotTotals);
  const targets = cutList(value, 'targetTotals', 5, slotTotals);
  const pairs = cutList(value, 'pairTotals', 10, pairTotals);
  const frames = optionalCutList(value, 'rawDamageFrames', 128, damageFrame);
  if (!hitValues || !actors || !targets || !pairs || !frames) return null;
  const { actorCount, targetCount, pairCount } = value;
  if (!isWhole(actorCount) || !isWhole(targetCount) || !isWhole(pairCount)) return null;
  if (pairCount < pairs.pairTotals.length) return null;
  for (const { actorSlot, targetSlot } of pairs.pairTotals) {
    if (!hasSlot(actors, actorSlot) || !hasSlot(targets.targetTotals, targetSlot)) return null;
  }

  const { ownActorState, ownActorSlot, ownActorSource } = value as unknown as DamageProbe;
  const { markerActorState, markerActorSlot, markerActorSource } = value as unknown as DamageProbe;
  const ownSources = ['current', 'session', 'entry-marker'];
  if (!validActor(actors, ownActorState, ownActorSlot, ownActorSource, ownSources)) return null;
  const markerSources = ['current', 'session'];
  if (!validActor(actors, markerActorState, markerActorSlot, markerActorSource, markerSources)) {
    return null;
  }
  return {
    ...events,
    rejectedMarkerReasons: reasons,
    ...damage,
    ...hitValues,
    actorCount,
    targetCount,
    actorTotals: actors,
    ...targets,
    pairCount,
    ...pairs,
    ownActorState,
    ownActorSlot,
    ownActorSource,
    markerActorState,
    markerActorSlot,
    markerActorSource,
    ...frames,
  };
}

const IPV4 = /^(?:(?:25[0-5]|2[0-4]\d|1\d\d|[1-9]?\d)(?:\.(?!$)|$)){4}$/;
const IPV6_CHARACTERS = /^[\da-f:.]+$/i;

/** Pages read samples too, so this can't ask Node. */
function isAddress(value: unknown): value is string {
  if (typeof value !== 'string' || value.length > 100) return false;
  if (IPV4.test(value)) return true;
  const [address = '', zone, ...rest] = value.split('%');
  if (rest.length > 0 || zone === '' || !IPV6_CHARACTERS.test(address)) return false;
  return URL.canParse(`http://[${address}]/`);
}

function trafficEndpoint(value: unknown): TrafficEndpoint | null {
  if (!isRecord(value)) return null;
  const { address, port } = value;
  if (!isAddress(address) || !isWholeBetween(port, 1, 65_535)) return null;
  const counted = counters(value, ENDPOINT_COUNTERS, isFiniteFromZero);
  const framing = framingProbe(value.framingProbe);
  const damage = damageProbe(value.damageProbe);
  if (!counted || !framing || !damage) return null;
  return { address, port, ...counted, framingProbe: framing, damageProbe: damage };
}

function markerSession(value: unknown): MarkerSession | null {
  if (!isRecord(value)) return null;
  const processState = PROCESS_STATES.find((state) => state === value.processState);
  const { stored, matchingConnections, matchingServers } = value;
  if (!processState || !isWholeBetween(stored, 0, 64)) return null;
  if (!isWholeBetween(matchingConnections, 0, 64) || !isWholeBetween(matchingServers, 0, 64)) {
    return null;
  }
  return { processState, stored, matchingConnections, matchingServers };
}

const linkType = (value: unknown) => (isWhole(value) ? value : null);

/** The sample that a collector's answer carries, or null when the answer is none. */
export function sampleMessage(message: unknown): TrafficSample | null {
  if (!isRecord(message) || message.protocol !== 1 || message.kind !== 'sample') return null;
  const { sample } = message;
  if (!isRecord(sample)) return null;
  const { state, reason, networkDevicesMatched } = sample;
  if (state !== 'complete' && state !== 'failed') return null;
  if (reason !== null && typeof reason !== 'string') return null;
  const loopbackLinkTypes = cleanList(sample.loopbackLinkTypes, 64, linkType);
  const networkLinkTypes = cleanList(sample.networkLinkTypes, 64, linkType);
  const loopbackEndpoints = cleanList(sample.loopbackEndpoints, 20, trafficEndpoint);
  const networkEndpoints = cleanList(sample.networkEndpoints, 20, trafficEndpoint);
  if (!loopbackLinkTypes || !networkLinkTypes || !loopbackEndpoints || !networkEndpoints) {
    return null;
  }
  const packets = counters(sample, PACKET_COUNTERS, isFiniteFromZero);
  const network = counters(sample, NETWORK_COUNTERS, isFiniteFromZero);
  if (!packets || !network || !isFiniteFromZero(networkDevicesMatched)) return null;
  const session =
    sample.markerSession === undefined ? undefined : markerSession(sample.markerSession);
  if (session === null) return null;
  return {
    ...packets,
    ...(session && { markerSession: session }),
    loopbackLinkTypes,
    loopbackEndpoints,
    networkDevicesMatched,
    networkEndpoints,
    networkLinkTypes,
    ...network,
    reason,
    state,
  };
}

/** The sample that stands for one that could not be taken. */
export function aion2TrafficFailure(reason: string): TrafficSample {
  const none = <Names extends readonly string[]>(names: Names) =>
    Object.fromEntries(names.map((name) => [name, 0])) as Counters<Names>;
  return {
    ...none(PACKET_COUNTERS),
    loopbackLinkTypes: [],
    loopbackEndpoints: [],
    networkDevicesMatched: 0,
    networkEndpoints: [],
    networkLinkTypes: [],
    ...none(NETWORK_COUNTERS),
    reason,
    state: 'failed',
  };
}
