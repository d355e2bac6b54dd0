import { app, type WebContents } from 'electron';
import type { Channels } from '@/main/system/handle';
import {
  type RuntimePerformanceSample,
  runtimePerformanceSample,
} from '@/shared/capture/runtime-performance';
import { createRuntimeProbe, type RuntimeProbe } from './runtime-probe';
import {
  createSessionProfile,
  MAX_PROCESSES,
  PROFILE_INTERVAL_MS,
  type ProcessReading,
  type ProfileSnapshot,
} from './session-profile';
import type { SessionWorkload } from './session-workload';

const ANSWER_MS = 250;
const FRESH_MS = 30_000;

const LOOP_SEMANTICS =
  'Main and collector: excess over a 100ms event-loop monitor. Renderers: longest observed task over 50ms; null when unsupported.';

export interface ProfiledWindow {
  page: Pick<WebContents, 'id' | 'isDestroyed' | 'send' | 'getOSProcessId'>;
  role: string;
  visible: boolean;
}

interface SessionPerformanceOptions {
  enabled(): boolean;
  windows(): ProfiledWindow[];
  /** The last figures that the collector reported. */
  collector(): RuntimePerformanceSample | null;
  workload(): SessionWorkload;
}

export interface SessionProfileSnapshot extends ProfileSnapshot {
  samplingErrors: number;
  loopSemantics: string;
}

function roleOfType(type: Electron.ProcessMetric['type']) {
  if (type === 'GPU') return 'gpu';
  return type === 'Tab' ? 'renderer' : 'utility';
}

/** What a process says of itself is worth more than what the shell sees from outside. */
function runtimeFigures(sample: RuntimePerformanceSample, now: number) {
  const { cpuPercent, heapUsedKiB, loopDelayMaxMs, at } = sample;
  const probeAgeMs = Math.max(0, now - at);
  return { cpuPercent, cpuSource: 'process' as const, heapUsedKiB, loopDelayMaxMs, probeAgeMs };
}

/** Measures every process of the app while the damage meter is on, for a bug report. */
export function sessionPerformance({ receive }: Channels, options: SessionPerformanceOptions) {
  const profile = createSessionProfile();
  let probe: RuntimeProbe | null = null;
  let sequence = 0;
  let samplingErrors = 0;
  let finishedAt: number | null = null;
  let completion: NodeJS.Timeout | undefined;
  let seen = new Set<string>();
  /** By page. */
  const accepted = new Map<number, RuntimePerformanceSample>();
  const pending = new Map<number, number>();

  const liveWindows = () => options.windows().filter(({ page }) => !page.isDestroyed());

  function stop() {
    sequence++;
    clearTimeout(completion);
    completion = undefined;
    probe?.dispose();
    probe = null;
    finishedAt = null;
    seen = new Set();
    accepted.clear();
    pending.clear();
    for (const { page } of liveWindows()) page.send('session-performance:probe', null);
  }

  function readProcesses(windows: ProfiledWindow[], own: RuntimePerformanceSample, now: number) {
    const collector = options.collector();
    const isFresh = (sample: RuntimePerformanceSample) => now - sample.at <= FRESH_MS;
    const windowOf = new Map(windows.map((window) => [window.page.getOSProcessId(), window]));
    const identities = new Set<string>();

    const processes = app.getAppMetrics().map((metric): ProcessReading => {
      const { pid, creationTime, type, cpu, memory } = metric;
      const window = windowOf.get(pid);
      const identity = `${pid}:${creationTime}`;
      const isCollector = collector?.pid === pid;
      let role = window?.role ?? roleOfType(type);
      let sample = window && accepted.get(window.page.id);
      if (isCollector) [role, sample] = ['collector', collector];
      if (pid === own.pid) [role, sample] = ['main', own];
      identities.add(identity);
      return {
        identity,
        role,
        workingSetKiB: memory.workingSetSize,
        privateKiB: memory.privateBytes ?? null,
        visible: window?.visible ?? null,
        ...(sample && isFresh(sample)
          ? runtimeFigures(sample, now)
          : {
              // The shell's first figure of a process has nothing to compare with.
              cpuPercent: seen.has(identity) ? cpu.percentCPUUsage : null,
              cpuSource: 'shell',
              heapUsedKiB: null,
              loopDelayMaxMs: null,
              probeAgeMs: null,
            }),
      };
    });
    seen = identities;

    // A collector that was started with rights of its own is no process of the shell.
    const known = processes.some(({ role }) => role === 'collector');
    if (collector && !known && isFresh(collector)) {
      processes.push({
        identity: `${collector.pid}:${collector.createdAt}`,
        role: 'collector',
        workingSetKiB: collector.rssKiB,
        privateKiB: null,
        visible: null,
        ...runtimeFigures(collector, now),
      });
    }
    return processes;
  }

  function complete(windows: ProfiledWindow[]) {
    completion = undefined;
    // What answers from now on is too late.
    pending.clear();
    if (!options.enabled()) stop();
    if (!probe) return;
    try {
      const at = Date.now();
      const finished = performance.now();
      const processes = readProcesses(
        windows.filter(({ page }) => !page.isDestroyed()),
        probe.read(),
        at,
      );
      const intervalMs = finishedAt === null ? 0 : finished - finishedAt;
      profile.record({ at, intervalMs, processes, workload: options.workload() });
      finishedAt = finished;
    } catch {
      samplingErrors++;
    }
  }

  /** Asks the pages for their figures and takes what has arrived a moment later. */
  function sample() {
    if (!probe || completion) return;
    sequence++;
    const windows = liveWindows().slice(0, MAX_PROCESSES);
    const pages = new Set(windows.map(({ page }) => page.id));
    for (const page of accepted.keys()) if (!pages.has(page)) accepted.delete(page);
    pending.clear();
    for (const { page } of windows) {
      pending.set(page.id, sequence);
      page.send('session-performance:probe', sequence);
    }
    completion = setTimeout(() => complete(windows), ANSWER_MS);
    completion.unref();
  }

  function refresh() {
    const enabled = options.enabled();
    if (enabled === (probe !== null)) return;
    if (!enabled) {
      stop();
      return;
    }
    probe = createRuntimeProbe();
    sample();
  }

  receive('session-performance:sample', ({ sender }, answered, value) => {
    if (!probe || !answered || pending.get(sender.id) !== answered) return;
    pending.delete(sender.id);
    const figures = runtimePerformanceSample(value);
    if (figures?.pid === sender.getOSProcessId()) accepted.set(sender.id, figures);
  });

  const timer = setInterval(() => {
    refresh();
    sample();
  }, PROFILE_INTERVAL_MS);
  timer.unref();

  return {
    /** Starts or stops measuring as the damage meter is switched on or off. */
    refresh,
    snapshot(): SessionProfileSnapshot | null {
      const snapshot = profile.snapshot();
      return snapshot && { ...snapshot, samplingErrors, loopSemantics: LOOP_SEMANTICS };
    },
    clear(): void {
      stop();
      profile.clear();
      samplingErrors = 0;
    },
    dispose(): void {
      clearInterval(timer);
      stop();
    },
  };
}
