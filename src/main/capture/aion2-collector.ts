import {
  bootMessage,
  type CaptureFailure,
  type CollectorCommand,
  type CollectorMessage,
  captureCounts,
  captureFailure,
  type FrameRecorder,
  type FrameRecorderProgress,
  frameRecorderProgress,
  isCollectorMessage,
  type OwnIdentity,
} from '@/shared/capture/aion2-collector-protocol';
import {
  type CollectorError,
  type CollectorStatus,
  STOPPED_COLLECTOR,
} from '@/shared/capture/aion2-collector-status';
import { debugCapture } from '@/shared/capture/aion2-debug-capture';
import {
  type RuntimePerformanceSample,
  runtimePerformanceSample,
} from '@/shared/capture/runtime-performance';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { maybe, named, whole } from '@/shared/readers';
import type { CollectorProcess } from './aion2-collector-process';
import { createLiveEncounter } from './aion2-live-encounter';
import { createOwnReadings } from './own-readings';
import { createTrafficSampling } from './traffic-sampling';

const BOOT_MS = 5000;
const RECENT_FRAMES_MS = 2000;

/** Error codes that say nothing about the player and can go into the support log. */
const SYSTEM_ERRORS = [
  'EACCES',
  'EPERM',
  'ENOENT',
  'ENOMEM',
  'EPIPE',
  'ECONNRESET',
  'ERR_IPC_CHANNEL_CLOSED',
];

type GameFrames = ReturnType<typeof debugCapture>;

export interface TimedParse {
  durationMs: number | null;
  templates: readonly number[];
}

export interface CaptureFootprint {
  captureHandles: number | null;
  trackedConnections: number | null;
}

const NO_FOOTPRINT: CaptureFootprint = { captureHandles: null, trackedConnections: null };

export interface CollectorOptions {
  startProcess(): CollectorProcess;
  onStatus(status: CollectorStatus): void;
  onEncounter?(snapshot: EncounterSnapshot): void;
  onParty?(party: PartyEncounter | null): void;
  onCounts?(kind: string, counts: Record<string, unknown>): void;
  /** Whose character plays; "entry" when it was read as the character entered the world. */
  onOwnIdentity?(identity: OwnIdentity, source: 'entry' | 'remembered'): void;
  onFrameRecording?(progress: FrameRecorderProgress): void;
  /** The own resources or the ping changed to or from a value. */
  onOwnResources?(): void;
  onAutomaticStart?(): void;
  onDiagnostic?(event: string, fields: Record<string, unknown>): void;
}

export type Aion2Collector = ReturnType<typeof openCollector>;

function systemError(error: unknown): string | null {
  const code = (error as NodeJS.ErrnoException | null)?.code;
  return SYSTEM_ERRORS.find((known) => known === code) ?? null;
}

const exitCode = maybe(named('exit code', whole(-(2 ** 31), 2 ** 32 - 1)));

function numberOrNull(value: unknown) {
  return typeof value === 'number' ? value : null;
}

/**
 * The main process's only way to the collector, the process that reads the game's traffic. It never
 * starts one by itself, and nothing that a collector sends or fails to do makes it throw.
 */
export function openCollector(options: CollectorOptions) {
  let status = STOPPED_COLLECTOR;
  let child: CollectorProcess | null = null;
  let startedAt = performance.now();
  let spawnSeen = false;
  let bootTimer: NodeJS.Timeout | undefined;
  let readyWaiters: ((ready: boolean) => void)[] = [];
  let frameWaiters: ((frames: GameFrames) => void)[] = [];

  let lastFailure: CaptureFailure | null = null;
  let footprint = NO_FOOTPRINT;
  let performanceSample: RuntimePerformanceSample | null = null;
  let recorder: FrameRecorder | null = null;
  let recording: FrameRecorderProgress | null = null;
  let bossTemplates: readonly number[] | null = null;
  let timedParse: TimedParse | null = null;

  const isReady = () => child !== null && status.phase === 'ready';

  function diagnose(event: string, reason: string, fields: Record<string, unknown> = {}) {
    const elapsedMs = Math.max(0, Math.floor(performance.now() - startedAt));
    options.onDiagnostic?.(event, { reason, elapsedMs, spawnSeen, ...fields });
  }

  const noteFailure = (reason: string, fields?: Record<string, unknown>) =>
    diagnose('collector-failure', reason, fields);

  function publish(changes: Partial<CollectorStatus>) {
    status = { ...status, ...changes };
    options.onStatus(status);
    if (status.phase === 'starting') return;
    const waiters = readyWaiters;
    readyWaiters = [];
    for (const settle of waiters) settle(isReady());
  }

  function forgetFigures() {
    performanceSample = null;
    footprint = NO_FOOTPRINT;
  }

  function forgetChild() {
    child = null;
    forgetFigures();
    clearTimeout(bootTimer);
  }

  function send(command: CollectorCommand) {
    if (!child) throw new Error('collector-disconnected');
    child.postMessage(command);
  }

  /** For what the collector is told again at the next start. */
  function sendIfLive(command: CollectorCommand) {
    if (!encounter.isLive()) return;
    try {
      send(command);
    } catch {}
  }

  function retire(error: CollectorError | null, reason: string | null = error) {
    const retired = child;
    if (!retired) return;
    if (reason) noteFailure(reason);
    forgetChild();
    readings.collectorGone();
    sampling.fail('process-exit');
    publish(error ? { phase: 'failed', error } : { phase: 'stopped', error: null });
    if (!retired.kill()) retired.on('spawn', () => retired.kill());
  }

  function stopRecording() {
    if (!recording?.active) return;
    recording = { ...recording, active: false };
    options.onFrameRecording?.(recording);
  }

  function answerFrameWaiters(frames: GameFrames) {
    const waiters = frameWaiters;
    frameWaiters = [];
    for (const answer of waiters) answer(frames);
  }

  const readings = createOwnReadings({
    onIdentity: (identity, source) => options.onOwnIdentity?.(identity, source),
    onResources: () => options.onOwnResources?.(),
  });
  const { knownIdentity } = readings.operations;

  const encounter = createLiveEncounter({
    isReady,
    isSampling: () => sampling.isSampling(),
    send,
    retire: (reason, error) => retire(error, reason),
    note: noteFailure,
    forgetFigures,
    identity: knownIdentity,
    ownConnections: readings.ownConnections,
    recorder: () => recorder,
    started() {
      sendBossTemplates();
      sendTimedParse();
      options.onAutomaticStart?.();
    },
    captureEnded() {
      readings.captureEnded();
      stopRecording();
      publish({ phase: 'ready', capture: 'sampled', error: null });
    },
    brokenOff(reason) {
      stopRecording();
      readings.forgetPets();
      readings.captureEnded();
      if (reason === 'process-exit') readings.collectorGone();
    },
    onEncounter: (snapshot) => options.onEncounter?.(snapshot),
    onParty: (party) => options.onParty?.(party),
  });

  const sampling = createTrafficSampling({
    isReady,
    isLive: encounter.isLive,
    send,
    retire: (reason, error) => retire(error, reason),
    showCapture: (capture) => publish({ capture }),
  });

  function sendBossTemplates() {
    if (bossTemplates) sendIfLive({ protocol: 1, kind: 'boss-templates', codes: bossTemplates });
  }

  function sendTimedParse() {
    if (timedParse) sendIfLive({ protocol: 1, kind: 'timed-parse', ...timedParse });
  }

  function takeCaptureFailure({ failure }: CollectorMessage) {
    const known = captureFailure(failure);
    if (!known) return;
    lastFailure = known;
    const { reason, devicesFound, devicesOpened, devicesFailed } = known;
    options.onCounts?.('capture-failure', {
      devicesFound,
      devicesOpened,
      devicesFailed,
      noDevices: reason === 'no-devices',
      deviceListFailed: reason === 'device-list-failed',
      dllMissing: reason === 'npcap-dll-missing',
      loadFailed: reason === 'npcap-load-failed',
      setupFailed: reason === 'capture-failed',
    });
  }

  function takeCounts({ kind, counts: value }: CollectorMessage) {
    const counts = captureCounts(value);
    if (!counts) return;
    if (kind === 'party-diagnostic') {
      footprint = {
        captureHandles: numberOrNull(counts.captureHandles),
        trackedConnections: numberOrNull(counts.trackedConnections),
      };
    }
    options.onCounts?.(kind, counts);
  }

  function takeLiveRecord(record: CollectorMessage) {
    switch (record.kind) {
      case 'capture-failure':
        return takeCaptureFailure(record);
      case 'combat-signal':
      case 'party-diagnostic':
        return takeCounts(record);
      case 'session-performance':
        if (encounter.isStopping()) return;
        performanceSample = runtimePerformanceSample(record.sample) ?? performanceSample;
        return;
      default:
        if (!encounter.take(record)) readings.take(record);
    }
  }

  function takeRecordingProgress(record: CollectorMessage) {
    const progress = frameRecorderProgress(record);
    if (!progress) return;
    recording = progress;
    options.onFrameRecording?.(progress);
  }

  function takeFirst(message: unknown) {
    if (!bootMessage(message)) {
      retire('invalid-message');
      return;
    }
    clearTimeout(bootTimer);
    diagnose('collector-lifecycle', 'ready');
    const { platform, arch } = message as unknown as Record<'platform' | 'arch', string>;
    publish({ phase: 'ready', platform, arch, error: null });
  }

  function take(message: unknown) {
    if (status.phase === 'starting') return takeFirst(message);
    if (status.phase !== 'ready') return;
    const record = isCollectorMessage(message) ? message : null;
    if (record?.kind === 'debug-capture') answerFrameWaiters(debugCapture(record.capture));
    else if (record?.kind === 'frame-recording-status') takeRecordingProgress(record);
    else if (record && encounter.isLive()) takeLiveRecord(record);
    else if (sampling.isSampling()) sampling.take(message);
  }

  function failed(error: unknown) {
    noteFailure('process-error', { errorCode: systemError(error) });
    sampling.fail('process-error');
    encounter.end('process-exit');
    retire('process-error', null);
  }

  function exited(code: unknown) {
    noteFailure('process-exit', { exitCode: exitCode(code) });
    sampling.fail('process-exit');
    encounter.end('process-exit');
    forgetChild();
    publish({ phase: 'failed', error: 'process-exit' });
  }

  function start() {
    if (child) return;
    forgetFigures();
    startedAt = performance.now();
    spawnSeen = false;
    diagnose('collector-lifecycle', 'starting');
    publish({ phase: 'starting', capture: 'not-started', error: null });
    let started: CollectorProcess;
    try {
      started = options.startProcess();
    } catch {
      noteFailure('start-failed');
      publish({ phase: 'failed', error: 'start-failed' });
      return;
    }
    child = started;
    /** A retired collector may still have something to say. */
    const whileCurrent =
      <Args extends unknown[]>(listener: (...args: Args) => void) =>
      (...args: Args) => {
        if (child === started) listener(...args);
      };
    bootTimer = setTimeout(() => retire('startup-timeout'), BOOT_MS);
    started.on(
      'spawn',
      whileCurrent(() => {
        spawnSeen = true;
        diagnose('collector-lifecycle', 'spawned');
      }),
    );
    started.on('message', whileCurrent(take));
    started.on('error', whileCurrent(failed));
    started.on('exit', whileCurrent(exited));
  }

  function stop() {
    forgetFigures();
    answerFrameWaiters(null);
    encounter.end('process-exit');
    readings.collectorGone();
    readings.forgetBoards();
    sampling.fail('stopped');
    if (child) retire(null);
    else publish({ phase: 'stopped', error: null });
  }

  return {
    ...readings.operations,
    status: () => status,
    start,
    stop,

    /** Answers whether a collector runs that can be used, after starting one if there is none. */
    ready: () =>
      new Promise<boolean>((resolve) => {
        if (isReady()) {
          resolve(true);
          return;
        }
        readyWaiters.push(resolve);
        start();
      }),

    clearSession() {
      stop();
      encounter.forget();
    },

    rememberIdentity(identity: OwnIdentity | null) {
      readings.remember(identity);
      sendIfLive({ protocol: 1, kind: 'encounter-identity', identity });
    },

    setBossTemplates(codes: readonly number[]) {
      bossTemplates = codes;
      sendBossTemplates();
    },

    setTimedParse(rules: TimedParse) {
      timedParse = rules;
      sendTimedParse();
    },

    setFrameRecorder(next: FrameRecorder | null) {
      recorder = next;
      sendIfLive({ protocol: 1, kind: 'frame-recording', recorder });
    },

    captureFailure: () => lastFailure,
    captureFootprint: () => footprint,
    performanceSample: () => performanceSample,

    /** The game frames that the collector saw last, for a bug report. */
    recentGameFrames: () =>
      new Promise<GameFrames>((resolve) => {
        if (!isReady()) {
          resolve(null);
          return;
        }
        const timer = setTimeout(() => answer(null), RECENT_FRAMES_MS);
        const answer = (frames: GameFrames) => {
          clearTimeout(timer);
          frameWaiters = frameWaiters.filter((waiter) => waiter !== answer);
          resolve(frames);
        };
        frameWaiters.push(answer);
        try {
          send({ protocol: 1, kind: 'debug-capture' });
        } catch {
          answer(null);
        }
      }),

    sample: sampling.sample,
    startAutomaticEncounter: encounter.start,
    refreshEncounter: encounter.refresh,
    stopEncounter: encounter.stop,
    finishAutomaticEncounter: encounter.finishFight,
    waitForCaptureStop: encounter.stopped,
    encounterActive: encounter.isLive,
    encounterSnapshot: encounter.own,
    partyEncounter: encounter.party,
  };
}
