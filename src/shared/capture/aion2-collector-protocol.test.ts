import { SAMPLE_TRAFFIC } from 'stand-ins/collector/sample-traffic';
import { expect, test } from 'vitest';
import {
  bootMessage,
  captureCounts,
  captureFailure,
  frameRecorderProgress,
  ownIdentity,
} from './aion2-collector-protocol';
import { aion2TrafficFailure, sampleMessage, type TrafficEndpoint } from './aion2-traffic-sample';

test('only a collector for this machine reports for duty', () => {
  const boot = {
    protocol: 1,
    kind: 'status',
    phase: 'ready',
    capture: 'not-started',
    platform: process.platform,
    arch: process.arch,
  };
  expect(bootMessage(boot)).toBe(true);
  expect(bootMessage({ ...boot, arch: 'pdp11' })).toBe(false);
  expect(bootMessage({ ...boot, protocol: 2 })).toBe(false);
  expect(bootMessage(null)).toBe(false);
});

test('an own identity may lack its server and class', () => {
  expect(ownIdentity({ name: ' Maerwyn' })).toEqual({
    name: ' Maerwyn',
    serverId: null,
    classId: null,
  });
  for (const wrong of [
    { name: ' ' },
    { name: 'a', serverId: 65_536 },
    { name: 'a', classId: 'Hi' },
  ]) {
    expect(ownIdentity(wrong)).toBeNull();
  }
});

test('capture counts keep counters and refuse a flood of them', () => {
  const flood = Object.fromEntries(Array.from({ length: 129 }, (_, i) => [`f${i}`, 1]));
  expect(captureCounts({ ...flood, packets: 1 })).toBeNull();
  expect(captureCounts({ packets: -1 })).toBeNull();
  expect(captureCounts({ packets: 1.5, frames: 2, noDevices: true, phase: 'ready' })).toEqual({
    frames: 2,
    noDevices: true,
  });
  expect(
    captureCounts({ captureClockOffsetMs: -5, memberWorlds: '1-2', lastFrameAt: 1.5 }),
  ).toEqual({
    captureClockOffsetMs: -5,
    memberWorlds: '1-2',
    lastFrameAt: 1.5,
  });
});

test('a capture failure is stamped with the time of its arrival', () => {
  const devices = { devicesFound: 2, devicesOpened: 0, devicesFailed: 2 };
  const failure = { reason: 'no-capture-devices', ...devices };
  expect(captureFailure({ ...failure, at: 1 }, 5000)).toEqual({ at: 5000, ...failure });
  expect(captureFailure({ ...failure, reason: 'tired' }, 5000)).toBeNull();
});

test.each([
  ['disk full: 0 bytes', 'disk full: 0 bytes'],
  ['/home/maerwyn/x', 'collector-error'],
  ['x'.repeat(121), 'collector-error'],
  [undefined, null],
])('the recorder error %s reads %s', (error, word) => {
  const progress = { active: false, bytes: 1, frames: 1, error };
  expect(frameRecorderProgress(progress)).toEqual({
    ...progress,
    error: word,
    limitReached: false,
  });
});

const endpoint = SAMPLE_TRAFFIC.networkEndpoints[0]!;
const sample = (changes: object) =>
  sampleMessage({ protocol: 1, kind: 'sample', sample: { ...SAMPLE_TRAFFIC, ...changes } });
const withEndpoint = (changes: Partial<TrafficEndpoint>) =>
  sample({ networkEndpoints: [{ ...endpoint, ...changes }] });
const framing = (changes: object) =>
  withEndpoint({ framingProbe: { ...endpoint.framingProbe, ...changes } });
const damage = (changes: object) =>
  withEndpoint({ damageProbe: { ...endpoint.damageProbe, ...changes } });
const run = (byteLength: number, characters: number, truncated: boolean) =>
  framing({ unframedPeerRuns: [{ byteLength, prefixHex: 'a'.repeat(characters), truncated }] });

test('a traffic sample passes with the parts that it brings', () => {
  expect(sample({})).toEqual(SAMPLE_TRAFFIC);
  expect(sample(aion2TrafficFailure('no-game'))).toMatchObject({ reason: 'no-game', packets: 0 });
  expect(run(9000, 16_384, true)).not.toBeNull();
  expect(run(100, 200, false)).not.toBeNull();
});

test.each([
  [
    'too many stored markers',
    sample({ markerSession: { ...SAMPLE_TRAFFIC.markerSession, stored: 65 } }),
  ],
  ['reasons that do not add up', damage({ rejectedMarkers: 4 })],
  [
    'the shape of a marker that was not there',
    framing({ identityMarkers: 0, identityCandidates: 0 }),
  ],
  ['a pair of an unlisted actor', damage({ actorTotals: [] })],
  ['an own actor that is not listed', damage({ ownActorSlot: 3 })],
  ['a flag without its list', framing({ rawGameFrames: undefined })],
  ['half a byte', framing({ rawGameFrames: ['abc'] })],
  ['a long run that is not cut', run(9000, 18_000, false)],
  ['a host name for an address', withEndpoint({ address: 'game.example' })],
  ['an address with a path', withEndpoint({ address: '::1]/[::1' })],
  ['an address with a leading zero', withEndpoint({ address: '10.0.0.01' })],
])('a traffic sample is refused for %s', (_, result) => {
  expect(result).toBeNull();
});
