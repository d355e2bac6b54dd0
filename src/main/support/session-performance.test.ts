import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Channels } from '@/main/system/handle';
import type { RuntimePerformanceSample } from '@/shared/capture/runtime-performance';
import { type ProfiledWindow, sessionPerformance } from './session-performance';
import { createSessionProfile, type ProcessReading } from './session-profile';
import { sessionWorkload } from './session-workload';

interface Metric {
  pid: number;
  type: string;
  creationTime?: number;
}

const { shell, pages } = vi.hoisted(() => ({
  shell: { metrics: [] as Metric[] },
  pages: { answer: (_event: object, ..._args: unknown[]) => {} },
}));
vi.mock('electron', () => ({
  app: {
    getAppMetrics: () =>
      shell.metrics.map((metric) => ({
        creationTime: 1,
        cpu: { percentCPUUsage: 7 },
        memory: { workingSetSize: 1000 },
        ...metric,
      })),
  },
}));
const channels = {
  receive(_channel: string, listener: typeof pages.answer) {
    pages.answer = listener;
  },
} as unknown as Channels;

const workload = () =>
  sessionWorkload({
    meter: null,
    ownDetail: undefined,
    partyDetail: undefined,
    history: null,
    capture: null,
  });

let enabled: boolean;
let collector: RuntimePerformanceSample | null;
const asked: (number | null)[] = [];
const page = {
  id: 5,
  isDestroyed: () => false,
  getOSProcessId: () => 50,
  send: (_channel: string, sequence: number | null) => void asked.push(sequence),
};
const windows: ProfiledWindow[] = [{ page, role: 'app-window', visible: true }];

function figures(pid: number, changes = {}): RuntimePerformanceSample {
  return {
    pid,
    createdAt: 1,
    at: Date.now(),
    intervalMs: 0,
    cpuPercent: 42,
    rssKiB: 10,
    heapUsedKiB: 20.128,
    loopDelayMaxMs: 3,
    ...changes,
  };
}

const answer = (sample: unknown, sequence = asked.at(-1)) =>
  pages.answer({ sender: page }, sequence, sample);

beforeEach(() => {
  vi.useFakeTimers();
  enabled = true;
  collector = null;
  asked.length = 0;
  shell.metrics = [
    { pid: process.pid, type: 'Browser' },
    { pid: 50, type: 'Tab' },
    { pid: 60, type: 'GPU' },
    { pid: 70, type: 'Utility' },
  ];
});
afterEach(() => {
  vi.useRealTimers();
});

function open() {
  const sampler = sessionPerformance(channels, {
    enabled: () => enabled,
    windows: () => windows,
    collector: () => collector,
    workload,
  });
  /** Role, CPU figure and its source of every process in the latest sample. */
  const latest = () => {
    const { baseline, samples } = sampler.snapshot() ?? {};
    const rows = (samples?.at(-1) ?? baseline)?.processes ?? [];
    return rows.map(([, role, cpu, source]) => [role, cpu, source]);
  };
  return { ...sampler, latest };
}

test('each process speaks for itself, and the shell for those that say nothing', () => {
  const sampler = open();
  collector = figures(70);
  sampler.refresh();
  sampler.refresh();
  expect(asked).toEqual([1]);
  expect(sampler.snapshot()).toBeNull();
  answer(figures(50));
  vi.advanceTimersByTime(250);
  expect(sampler.latest()).toEqual([
    ['main', null, 'process'],
    ['app-window', 42, 'process'],
    ['gpu', null, 'shell'],
    ['collector', 42, 'process'],
  ]);

  // Figures grow old, and a page's answers count in their own time and name only.
  vi.advanceTimersByTime(40_000);
  answer(figures(50), 1);
  answer(figures(51));
  answer(figures(50));
  shell.metrics = shell.metrics.slice(0, 3);
  collector = figures(80, { rssKiB: 99 });
  vi.advanceTimersByTime(10_000);
  expect(sampler.latest().slice(1)).toEqual([
    ['app-window', 7, 'shell'],
    ['gpu', 7, 'shell'],
    ['collector', 42, 'process'],
  ]);
  sampler.dispose();
});

test('the profile rests with the meter and starts over with the account', () => {
  const sampler = open();
  sampler.refresh();
  vi.advanceTimersByTime(20_500);
  expect(sampler.snapshot()?.samples).toHaveLength(2);
  enabled = false;
  vi.advanceTimersByTime(30_000);
  expect(asked.at(-1)).toBeNull();
  expect(sampler.snapshot()?.samples).toHaveLength(2);

  sampler.clear();
  expect(sampler.snapshot()).toBeNull();
  enabled = true;
  vi.advanceTimersByTime(10_250);
  expect(sampler.snapshot()).toMatchObject({ baseline: { intervalMs: 0 }, samples: [] });
  sampler.dispose();
  asked.length = 0;
  vi.advanceTimersByTime(30_000);
  expect(asked).toEqual([]);
});

const reading = (identity: string): ProcessReading => ({
  identity,
  role: 'unheard-of',
  cpuPercent: 1.236,
  cpuSource: 'process',
  workingSetKiB: Number.NaN,
  privateKiB: -1,
  heapUsedKiB: 2 ** 60,
  loopDelayMaxMs: null,
  probeAgeMs: 0,
  visible: null,
});

test('the profile holds four hours, and the first sample for good', () => {
  const profile = createSessionProfile();
  const record = (at: number, processes: ProcessReading[] = []) =>
    profile.record({ at, intervalMs: 10_000, processes, workload: workload() });
  for (let i = 0; i < 1500; i++) record(i * 10_000);
  const full = profile.snapshot();
  expect(full).toMatchObject({ baseline: { at: 0 }, samples: { length: 1439 }, truncated: true });
  expect(full?.droppedSamples).toBe(60);
  record(1499 * 10_000 + 14_400_001);
  expect(profile.snapshot()?.samples).toHaveLength(1);

  profile.clear();
  const crowd = Array.from({ length: 24 }, (_, i) => reading(`process ${i}`));
  for (let i = 0; i < 1400; i++) record(i, crowd);
  const { baseline, samples } = profile.snapshot()!;
  const bytes = [baseline, ...samples].reduce(
    (sum, one) => sum + JSON.stringify(one).length + 1,
    0,
  );
  expect(bytes).toBeLessThanOrEqual(2_093_056);
  expect(bytes).toBeGreaterThan(2_080_000);
});

test('a process keeps its number as long as it is seen', () => {
  const profile = createSessionProfile();
  const numbers = (...identities: string[]) => {
    const processes = identities.map(reading);
    profile.record({ at: 1, intervalMs: 0, processes, workload: workload() });
    const { baseline, samples } = profile.snapshot()!;
    return (samples.at(-1) ?? baseline).processes.map(([instance]) => instance);
  };
  expect(numbers('a', 'b')).toEqual([1, 2]);
  expect(numbers('b')).toEqual([2]);
  expect(numbers('a', 'b')).toEqual([3, 2]);
  expect(numbers(...Array.from({ length: 30 }, (_, i) => `${i}`))).toHaveLength(24);
  expect(profile.snapshot()).toMatchObject({ droppedProcesses: 6, truncated: true });
  const [row] = profile.snapshot()!.baseline.processes;
  expect(row).toEqual([1, 'utility', 1.24, 'process', null, null, 2 ** 53 - 1, null, 0, null]);
});
