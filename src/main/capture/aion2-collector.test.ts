import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { CaptureSockets, OwnIdentity } from '@/shared/capture/aion2-collector-protocol';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { buildChanged } from '../../../scripts/build.mjs';
import type { Play } from '../../../stand-ins/collector/play';
import { type Aion2Collector, openCollector } from './aion2-collector';
import { type CollectorProcessOptions, startCollectorProcess } from './aion2-collector-process';

vi.mock('electron', async () => {
  (await import('../../../stand-ins/shell/app/ready')).becomeReady();
  return import('../../../stand-ins/shell/app/utility-process');
});

const MODULE = join(import.meta.dirname, '../../../out/collector/aion2-collector-boot.js');
const SOCKETS: CaptureSockets = {
  gamePids: [process.pid],
  tcpFlows: [
    { localAddress: '10.0.0.2', localPort: 50_000, remoteAddress: '203.0.113.9', remotePort: 443 },
  ],
  udpPorts: [],
};
const FAST: Partial<Play> = {
  fights: ['boss'],
  loop: false,
  fast: true,
  pauseMs: 1000,
  durationMs: 30_000,
};
/** Long enough that the test, not the play, decides when the fight ends. */
const LONG: Partial<Play> = { fights: ['boss'], loop: false, pauseMs: 0, durationMs: 600_000 };

/** What the client waits with, and what its spans are measured by. */
const TIMERS = [
  'setTimeout',
  'clearTimeout',
  'setInterval',
  'clearInterval',
  'performance',
] as const;

let collector: Aion2Collector;

function collect(
  play: Partial<Play>,
  modulePath = MODULE,
  processOptions?: CollectorProcessOptions,
) {
  vi.stubEnv('BV_COLLECTOR_PLAY', JSON.stringify(play));
  const own: EncounterSnapshot[] = [];
  const party: (PartyEncounter | null)[] = [];
  const identities: [OwnIdentity, string][] = [];
  const failures: unknown[] = [];
  const phases: string[] = [];
  let told = () => {};
  collector = openCollector({
    startProcess: () => startCollectorProcess(modulePath, processOptions),
    onStatus({ phase, capture, error }) {
      phases.push([phase, capture, ...(error ? [error] : [])].join(' '));
      told();
    },
    onEncounter(snapshot) {
      own.push(snapshot);
      told();
    },
    onParty(snapshot) {
      party.push(snapshot);
      told();
    },
    onOwnIdentity: (identity, source) => void identities.push([identity, source]),
    onDiagnostic(event, { reason }) {
      if (event === 'collector-failure') failures.push(reason);
    },
  });
  /** Settles as soon as the client has told of it. */
  const until = (happened: () => boolean) =>
    new Promise<void>((resolve) => {
      told = () => happened() && resolve();
      told();
    });
  const fighting = () =>
    until(() => own.at(-1)?.state === 'active' && collector.partyEncounter()?.state === 'active');
  return { own, party, identities, failures, phases, until, fighting };
}

async function startFight(play: Partial<Play>) {
  const seen = collect(play);
  expect(await collector.ready()).toBe(true);
  expect(collector.startAutomaticEncounter(SOCKETS).state).toBe('preparing');
  return seen;
}

beforeAll(() => buildChanged(['collector']));
beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue());
afterEach(() => {
  collector.stop();
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test('follows a fight from the first hit to the last', async () => {
  const { own, party, identities, failures, phases, until } = await startFight(FAST);
  await until(() => own.at(-1)?.state === 'finalized');

  const states = own.map(({ state }) => state).filter((state, i, all) => state !== all[i - 1]);
  expect(states).toEqual(['preparing', 'waiting', 'active', 'finalized']);
  const damage = own.map((snapshot) => snapshot.damage);
  expect(damage).toEqual(damage.toSorted((a, b) => a - b));
  expect(own.at(-1)).toMatchObject({ reason: 'boss-defeated', quality: 'pilot', issues: [] });
  expect(own.at(-1)?.detail?.targets.length).toBeGreaterThan(0);
  expect(party.at(-1)?.members).toHaveLength(8);
  expect(identities).toEqual([
    [{ name: 'Miravel', serverId: 1301, classId: 'gladiator' }, 'entry'],
  ]);
  expect(phases).toEqual(['starting not-started', 'ready not-started']);
  expect(failures).toEqual([]);
  expect(collector.performanceSample()?.rssKiB).toBeGreaterThan(0);
});

/** A program that does what the capture helper does with its arguments. */
function captureHelper() {
  const path = join(mkdtempSync(join(tmpdir(), 'helper-')), 'helper');
  writeFileSync(path, '#!/bin/sh\nBV_COLLECTOR_PLAY=$HELPED exec "$@"\n', { mode: 0o755 });
  return path;
}

test.each([
  ['a utility process', {}, () => ({ platform: 'win32' })],
  // Only through the helper does the collector get a play that says it is ready.
  [
    'a process of the capture helper',
    { trouble: 'no-boot' } as const,
    () => ({ platform: 'linux', captureHelper: captureHelper() }),
  ],
])('runs as %s', async (_, play, processOptions) => {
  vi.stubEnv('HELPED', JSON.stringify(LONG));
  const { fighting } = collect({ ...LONG, ...play }, MODULE, processOptions());
  expect(await collector.ready()).toBe(true);
  collector.startAutomaticEncounter(SOCKETS);
  await fighting();
  collector.stopEncounter();
  await collector.waitForCaptureStop();
});

test('stops in the middle of a fight with all its figures, and can start again', async () => {
  const { own, party, phases, fighting } = await startFight(LONG);
  await fighting();
  collector.stopEncounter();
  await collector.waitForCaptureStop();
  expect(collector.encounterActive()).toBe(false);
  const last = { state: 'finalized', reason: 'stopped', quality: 'pilot' };
  expect(own.at(-1)).toMatchObject(last);
  expect(own.at(-1)?.detail?.actors).toHaveLength(1);
  expect(party.at(-1)).toMatchObject(last);
  expect(phases.at(-1)).toBe('ready sampled');
  expect(collector.startAutomaticEncounter(SOCKETS).state).toBe('preparing');
  // The end of a stopped collector is not that of the next one.
  collector.stop();
  expect(await collector.ready()).toBe(true);
});

test('a recording goes on over several captures, until it is switched off', async () => {
  const { fighting } = collect({ ...LONG, loop: true });
  await collector.ready();
  const path = join(mkdtempSync(join(tmpdir(), 'frames-')), 'frames.ndjson');
  const metadata = { appVersion: '1.0.0', region: 'eu', gameBuild: 'unknown' };
  const recorded = async () => {
    collector.startAutomaticEncounter(SOCKETS);
    await fighting();
    collector.stopEncounter();
    await collector.waitForCaptureStop();
    return readFileSync(path, 'utf8');
  };
  collector.setFrameRecorder({ metadata, path, maxBytes: 1_000_000 });
  const first = await recorded();
  const second = await recorded();
  expect(second.length).toBeGreaterThan(first.length);
  expect(second.startsWith(first)).toBe(true);
  collector.setFrameRecorder(null);
  expect(await recorded()).toBe(second);
});

test('ends a fight with its last figures when the collector crashes, and starts a new one', async () => {
  const play = { ...LONG, trouble: 'crash', troubleAfterMs: 400 } as const;
  const { own, party, failures, phases, until } = await startFight(play);
  await until(() => phases.at(-1) === 'failed not-started process-exit');
  const closed = {
    state: 'finalized',
    reason: 'process-exit',
    quality: 'incomplete',
    dps: null,
    hps: null,
    issues: ['capture-failed'],
  };
  expect(own.at(-2)).toMatchObject(closed);
  expect(own.at(-2)?.damage).toBeGreaterThan(0);
  expect(party.at(-1)).toMatchObject(closed);
  expect(own.at(-1)).toMatchObject({ state: 'unavailable', reason: 'process-exit' });
  expect(failures).toEqual(['process-exit']);
  expect(await collector.ready()).toBe(true);
});

test('gives up a collector that falls silent in a fight', async () => {
  vi.useFakeTimers({ toFake: [...TIMERS] });
  const { own, failures, phases, fighting } = await startFight({
    ...LONG,
    trouble: 'stall',
    troubleAfterMs: 0,
  });
  await fighting();
  vi.advanceTimersByTime(5000);
  expect(collector.encounterActive()).toBe(true);
  vi.advanceTimersByTime(1000);
  expect(own.at(-2)).toMatchObject({ state: 'finalized', reason: 'capture-timeout' });
  expect(own.at(-1)).toMatchObject({ state: 'unavailable', reason: 'capture-timeout' });
  expect(phases.at(-1)).toBe('stopped not-started');
  expect(failures).toEqual(['capture-timeout']);
});

test('does not wait for ever for a capture to stop', async () => {
  vi.useFakeTimers({ toFake: [...TIMERS] });
  const { failures, phases, fighting } = await startFight({ ...LONG, trouble: 'ignore-stop' });
  await fighting();
  collector.stopEncounter();
  vi.advanceTimersByTime(3000);
  collector.stopEncounter();
  const stopped = collector.waitForCaptureStop();
  vi.advanceTimersByTime(2000);
  await stopped;
  expect(phases.at(-1)).toBe('stopped not-started');
  expect(failures).toEqual(['capture-stop-timeout']);
});

test.each([
  ['says nothing', { trouble: 'no-boot' } as const, MODULE, 'startup-timeout'],
  ['begins with something else', { trouble: 'wrong-boot' } as const, MODULE, 'invalid-message'],
  ['is not there', {}, join(MODULE, '../missing.js'), 'process-exit'],
])('tells everyone who waits that a collector failed which %s', async (_, play, module, error) => {
  vi.useFakeTimers({ toFake: [...TIMERS] });
  const { phases } = collect(play, module);
  const waiting = [collector.ready(), collector.ready()];
  if (error === 'startup-timeout') vi.advanceTimersByTime(5000);
  expect(await Promise.all(waiting)).toEqual([false, false]);
  expect(phases).toEqual(['starting not-started', `failed not-started ${error}`]);
  expect(collector.startAutomaticEncounter(SOCKETS).reason).toBe('collector-not-ready');
});

test('takes no harm from nonsense', async () => {
  const { own, identities, failures, until } = await startFight({
    ...FAST,
    durationMs: 5000,
    trouble: 'broken-records',
  });
  await until(() => own.at(-1)?.state === 'finalized');
  expect(own.at(-1)).toMatchObject({ reason: 'boss-defeated', quality: 'pilot' });
  expect(identities).toHaveLength(1);
  expect(new Set(failures)).toEqual(new Set(['encounter-refused', 'party-refused']));
});

test('looks at the traffic when no fight needs it', async () => {
  const { phases } = collect({ ...FAST, loop: true, pauseMs: 60_000, fast: false });
  expect(await collector.sample(SOCKETS)).toMatchObject({ reason: 'collector-not-ready' });
  await collector.ready();
  const sampling = collector.sample(SOCKETS);
  expect(await collector.sample(SOCKETS)).toMatchObject({ reason: 'busy' });
  expect(collector.startAutomaticEncounter(SOCKETS)).toMatchObject({ reason: 'busy' });
  expect(await collector.recentGameFrames()).toMatchObject({ truncated: false });
  const { state, networkEndpoints } = await sampling;
  expect([state, networkEndpoints[0]?.address]).toEqual(['complete', '203.0.113.9']);
  expect(phases.slice(2)).toEqual(['ready preparing', 'ready sampling', 'ready sampled']);

  collector.startAutomaticEncounter(SOCKETS);
  expect(await collector.sample(SOCKETS)).toMatchObject({ state: 'failed', reason: 'busy' });
});

test.each([
  ['nothing to capture', { ...SOCKETS, tcpFlows: [] }, false, 'no-sockets'],
  ['only UDP for the identity', { ...SOCKETS, tcpFlows: [], udpPorts: [9] }, true, 'no-sockets'],
  ['no game for the identity', { ...SOCKETS, gamePids: [0] }, true, 'identity-process-unavailable'],
])('takes no sample with %s', async (_, sockets, identityWatch, reason) => {
  collect({});
  await collector.ready();
  expect(await collector.sample(sockets, false, identityWatch)).toMatchObject({ reason });
});

test.each([
  [false, 45_000],
  [true, 75_000],
])('gives up a sample that never comes (identity watch: %s)', async (identityWatch, limitMs) => {
  vi.useFakeTimers({ toFake: [...TIMERS] });
  const { phases } = collect({ trouble: 'no-answers' });
  await collector.ready();
  const frames = collector.recentGameFrames();
  const sampling = collector.sample(SOCKETS, false, identityWatch);
  vi.advanceTimersByTime(limitMs - 1);
  expect(phases.at(-1)).toBe('ready preparing');
  vi.advanceTimersByTime(1);
  expect(await sampling).toMatchObject({ state: 'failed', reason: 'sample-timeout' });
  expect(await frames).toBeNull();
  expect(phases.at(-1)).toBe('failed failed process-error');
});
