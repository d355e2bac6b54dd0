import {
  boolean,
  count,
  every,
  maybe,
  named,
  nullOr,
  oneOf,
  only,
  type Read,
  type Reader,
  record,
  text,
  textUpTo,
  undefinedOr,
  where,
  whole,
} from '../readers';
import { isFiniteFromZero } from '../value-rules';

const amount = only(isFiniteFromZero);
/** A whole number of any size. */
const total = only((value): value is number => Number.isInteger(value) && (value as number) >= 0);

const HEX_BYTES = /^(?:[0-9a-f]{2})+$/;
const frame = (longest: number) => where(textUpTo(longest), (hex) => HEX_BYTES.test(hex));

const PREFIX_BYTES = 8192;

const unframedPeerRun = where(
  record({
    byteLength: whole(1, 262_144),
    /** The first bytes of the run. */
    prefixHex: frame(PREFIX_BYTES * 2),
    truncated: boolean,
  }),
  ({ byteLength, prefixHex, truncated }) =>
    prefixHex.length === Math.min(byteLength, PREFIX_BYTES) * 2 &&
    truncated === byteLength > PREFIX_BYTES,
);

const bytesOfFrame = nullOr(whole(0, 65_536));

/** How the decoder saw the last identity marker. */
const identityMarkerShape = where(
  record({
    frameBytes: whole(4, 65_536),
    actorFieldBytes: bytesOfFrame,
    separatorOffset: bytesOfFrame,
    nameBytesAvailable: bytesOfFrame,
    nameLength: nullOr(whole(0, 2_147_483_647)),
    classCode: undefinedOr(nullOr(whole(0, 255))),
    /** The step at which the marker was refused. */
    rejectedAt: nullOr(
      oneOf('actor', 'separator', 'name-length', 'name-bytes', 'name-encoding', 'name-content'),
    ),
  }),
  ({ frameBytes, actorFieldBytes, separatorOffset, nameBytesAvailable }) =>
    Math.max(actorFieldBytes ?? 0, separatorOffset ?? 0, nameBytesAvailable ?? 0) <= frameBytes,
);

const isRefused = (read: Reader<unknown>) => (value: unknown) =>
  maybe(named('traffic', read))(value) === null;
export const invalidUnframedPeerRun = isRefused(unframedPeerRun);
export const invalidIdentityMarkerShape = isRefused(identityMarkerShape);

/** Some lists are only sent when asked for, but then with the flag that says if they were cut. */
const isFlagged = (list: unknown, truncated: unknown) =>
  (list === undefined) === (truncated === undefined);

const framingProbe = where(
  record({
    rawGameFrames: undefinedOr(every(frame(16_384), 16)),
    rawGameFramesTruncated: undefinedOr(boolean),
    rawPartyFrames: undefinedOr(every(frame(8192), 8)),
    rawPartyFramesTruncated: undefinedOr(boolean),
    unframedPeerRuns: undefinedOr(every(unframedPeerRun, 2)),
    unframedPeerRunsTruncated: undefinedOr(boolean),
    rawIdentityFrames: undefinedOr(every(frame(8192), 4)),
    rawIdentityFramesTruncated: undefinedOr(boolean),
    reassembledBytes: total,
    sequenceGaps: total,
    framedMessages: total,
    damageMarkers: total,
    compressedMarkers: total,
    identityMarkers: total,
    identityCandidates: total,
    identityMarkerShape: nullOr(identityMarkerShape),
    decompressedBytes: total,
    decompressedMessages: total,
    decompressionFailures: total,
    decompressionLimitReached: boolean,
    truncatedPeerPackets: total,
    peerLimitReached: boolean,
  }),
  (probe) =>
    isFlagged(probe.rawGameFrames, probe.rawGameFramesTruncated) &&
    isFlagged(probe.rawPartyFrames, probe.rawPartyFramesTruncated) &&
    isFlagged(probe.unframedPeerRuns, probe.unframedPeerRunsTruncated) &&
    isFlagged(probe.rawIdentityFrames, probe.rawIdentityFramesTruncated) &&
    probe.identityCandidates <= probe.identityMarkers &&
    (probe.identityMarkerShape === null) === (probe.identityMarkers === 0),
);

const slotTotals = record({
  slot: where(total, (slot) => slot > 0),
  events: total,
  damage: total,
});
type SlotTotals = Read<typeof slotTotals>;

const actorState = oneOf('not-observed', 'matched', 'unresolved', 'ambiguous');
const actorSlot = nullOr(total);

function hasSlot(totals: readonly SlotTotals[], slot: number | null) {
  return totals.some((entry) => entry.slot === slot);
}

/** Whether a probe's finding about one actor agrees with itself and with the listed actors. */
function isFound(
  actors: readonly SlotTotals[],
  state: Read<typeof actorState>,
  slot: number | null,
  source: string | null,
) {
  const isKnown = state === 'matched' || state === 'unresolved';
  const fits = state === 'matched' ? hasSlot(actors, slot) : slot === null;
  return fits && isKnown === (source !== null);
}

const damageProbe = where(
  record({
    selectedFlowBytes: total,
    streamsAnalyzed: total,
    directEvents: total,
    periodicEvents: total,
    rejectedMarkers: total,
    rejectedMarkerReasons: record({
      sameActorAndTarget: count,
      unsupportedDirectSwitch: count,
      unsupportedPeriodicFlags: count,
      invalidLayout: count,
    }),
    excludedLength32: total,
    directDamage: total,
    periodicDamage: total,
    maxHit: total,
    distinctHitValues: total,
    hitValues: every(record({ damage: count, count: where(count, (times) => times > 0) }), 64),
    hitValuesTruncated: boolean,
    actorCount: total,
    targetCount: total,
    actorTotals: every(slotTotals, 5),
    targetTotals: every(slotTotals, 5),
    targetTotalsTruncated: boolean,
    pairCount: total,
    pairTotals: every(
      record({ actorSlot: total, targetSlot: total, events: count, damage: count, maxHit: count }),
      10,
    ),
    pairTotalsTruncated: boolean,
    ownActorState: actorState,
    ownActorSlot: actorSlot,
    ownActorSource: nullOr(oneOf('current', 'session', 'entry-marker')),
    markerActorState: actorState,
    markerActorSlot: actorSlot,
    markerActorSource: nullOr(oneOf('current', 'session')),
    rawDamageFrames: undefinedOr(every(frame(512), 128)),
    rawDamageFramesTruncated: undefinedOr(boolean),
  }),
  (probe) => {
    const { actorTotals, targetTotals, pairTotals, rejectedMarkerReasons } = probe;
    const { ownActorState, ownActorSlot, ownActorSource } = probe;
    const { markerActorState, markerActorSlot, markerActorSource } = probe;
    const rejected = Object.values(rejectedMarkerReasons).reduce((sum, times) => sum + times, 0);
    return (
      rejected === probe.rejectedMarkers &&
      probe.pairCount >= pairTotals.length &&
      pairTotals.every(
        (pair) => hasSlot(actorTotals, pair.actorSlot) && hasSlot(targetTotals, pair.targetSlot),
      ) &&
      isFound(actorTotals, ownActorState, ownActorSlot, ownActorSource) &&
      isFound(actorTotals, markerActorState, markerActorSlot, markerActorSource) &&
      isFlagged(probe.rawDamageFrames, probe.rawDamageFramesTruncated)
    );
  },
);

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

/** One remote endpoint of the game's traffic. */
const trafficEndpoint = record({
  address: only(isAddress),
  port: whole(1, 65_535),
  packets: amount,
  bytes: amount,
  clientPayloadBytes: amount,
  peerPayloadBytes: amount,
  payloadPackets: amount,
  unparsedPackets: amount,
  framingProbe,
  damageProbe,
});
export type TrafficEndpoint = Read<typeof trafficEndpoint>;

const packetCounters = {
  bytes: amount,
  devicesFailed: amount,
  devicesFound: amount,
  devicesMatched: amount,
  devicesOpened: amount,
  durationMs: amount,
  flows: amount,
  udpSockets: amount,
  tcpPackets: amount,
  udpPackets: amount,
  loopbackPackets: amount,
};
const networkCounters = {
  networkPackets: amount,
  otherPackets: amount,
  packets: amount,
  pollRounds: amount,
};

const markers = whole(0, 64);
const linkTypes = every(total, 64);
const endpoints = every(trafficEndpoint, 20);

/** A short look at the game's traffic, for finding out why the meter stays empty. */
const trafficSample = record({
  ...packetCounters,
  markerSession: undefinedOr(
    record({
      processState: oneOf('new', 'changed', 'unchanged', 'unavailable'),
      stored: markers,
      matchingConnections: markers,
      matchingServers: markers,
    }),
  ),
  loopbackLinkTypes: linkTypes,
  loopbackEndpoints: endpoints,
  networkDevicesMatched: amount,
  networkEndpoints: endpoints,
  networkLinkTypes: linkTypes,
  ...networkCounters,
  reason: nullOr(text),
  state: oneOf('complete', 'failed'),
});
export type TrafficSample = Read<typeof trafficSample>;

const answer = maybe(
  named('traffic', record({ protocol: oneOf(1), kind: oneOf('sample'), sample: trafficSample })),
);

/** The sample that a collector's answer carries, or null when the answer is none. */
export function sampleMessage(message: unknown): TrafficSample | null {
  return answer(message)?.sample ?? null;
}

function none<Counters extends object>(counters: Counters) {
  const entries = Object.keys(counters).map((name) => [name, 0]);
  return Object.fromEntries(entries) as Record<keyof Counters, number>;
}

/** The sample that stands for one that could not be taken. */
export function aion2TrafficFailure(reason: string): TrafficSample {
  return {
    ...none(packetCounters),
    loopbackLinkTypes: [],
    loopbackEndpoints: [],
    networkDevicesMatched: 0,
    networkEndpoints: [],
    networkLinkTypes: [],
    ...none(networkCounters),
    reason,
    state: 'failed',
  };
}
