import type { SessionWorkload } from './session-workload';

export const PROFILE_INTERVAL_MS = 10_000;
const MAX_SAMPLES = 1440;
export const MAX_BYTES = 2_097_152;
export const MAX_PROCESSES = 24;
const HELD_BYTES = MAX_BYTES - 4096;
const WINDOW_MS = 14_400_000;

const PROCESS_ROLES = [
  'main',
  'collector',
  'app-window',
  'meter',
  'hps',
  'toolbar',
  'dialog',
  'farming',
  'timers',
  'stage',
  'tools',
  'renderer',
  'gpu',
  'utility',
] as const;

type ProcessRole = (typeof PROCESS_ROLES)[number];

/** Where a CPU figure comes from: the process itself, or the shell that watches it. */
type CpuSource = 'process' | 'shell';

const CPU_SEMANTICS: Record<CpuSource, string> = {
  process:
    'Process CPU time divided by elapsed wall time: 100% is one logical CPU core; may exceed 100%.',
  shell:
    "The shell's CPU percentage of the process over its polling interval; unavailable for the first reading of a process.",
};

const PROCESS_COLUMNS = [
  'instance',
  'role',
  'cpuPercent',
  'cpuSource',
  'workingSetKiB',
  'privateKiB',
  'heapUsedKiB',
  'loopDelayMaxMs',
  'probeAgeMs',
  'visible',
] as const;

export interface ProcessReading {
  /** Tells a process from a later one with the same id. */
  identity: string;
  role: string;
  cpuPercent: number | null;
  cpuSource: CpuSource;
  workingSetKiB: number | null;
  privateKiB: number | null;
  heapUsedKiB: number | null;
  loopDelayMaxMs: number | null;
  probeAgeMs: number | null;
  visible: boolean | null;
}

interface ProfileReading {
  at: number;
  intervalMs: number;
  processes: readonly ProcessReading[];
  workload: SessionWorkload;
}

/** One process, in the order of the profile's columns. */
type ProcessRow = (number | string | boolean | null)[];

interface ProfileSample {
  at: number;
  intervalMs: number;
  processes: ProcessRow[];
  workload: Record<string, number | null>;
}

type SessionProfile = ReturnType<typeof createSessionProfile>;
export type ProfileSnapshot = NonNullable<ReturnType<SessionProfile['snapshot']>>;

/** A figure as the profile holds it; null for what is none. */
function measurement(value: unknown): number | null {
  if (typeof value !== 'number' || !Number.isFinite(value) || value < 0) return null;
  if (value >= Number.MAX_SAFE_INTEGER) return Number.MAX_SAFE_INTEGER;
  return Number.isInteger(value) ? value : Math.round(value * 100) / 100;
}

function processRole(role: string): ProcessRole {
  return PROCESS_ROLES.find((known) => known === role) ?? 'utility';
}

/** Holds the samples of the last hours, and the very first one to compare them with. */
export function createSessionProfile() {
  let baseline: ProfileSample | null = null;
  let kept: { sample: ProfileSample; bytes: number }[] = [];
  let heldBytes = 0;
  let droppedSamples = 0;
  let droppedProcesses = 0;
  let instances = new Map<string, number>();
  let lastInstance = 0;

  function rows(processes: readonly ProcessReading[]): ProcessRow[] {
    const current = new Map<string, number>();
    const built = processes.slice(0, MAX_PROCESSES).map((reading) => {
      const { identity } = reading;
      const instance = current.get(identity) ?? instances.get(identity) ?? ++lastInstance;
      current.set(identity, instance);
      return [
        instance,
        processRole(reading.role),
        measurement(reading.cpuPercent),
        reading.cpuSource,
        measurement(reading.workingSetKiB),
        measurement(reading.privateKiB),
        measurement(reading.heapUsedKiB),
        measurement(reading.loopDelayMaxMs),
        measurement(reading.probeAgeMs),
        typeof reading.visible === 'boolean' ? reading.visible : null,
      ];
    });
    instances = current;
    droppedProcesses += Math.max(0, processes.length - MAX_PROCESSES);
    return built;
  }

  function hasRoomFor(bytes: number, at: number) {
    const [oldest] = kept;
    return (
      !oldest ||
      (kept.length < MAX_SAMPLES - 1 &&
        heldBytes + bytes <= HELD_BYTES &&
        at - oldest.sample.at <= WINDOW_MS)
    );
  }

  return {
    record({ at, intervalMs, processes, workload }: ProfileReading): void {
      const time = measurement(at);
      if (time === null) return;
      const figures = Object.entries(workload).map(([name, value]) => [name, measurement(value)]);
      const sample: ProfileSample = {
        at: time,
        intervalMs: measurement(intervalMs) ?? PROFILE_INTERVAL_MS,
        processes: rows(processes),
        workload: Object.fromEntries(figures),
      };
      const bytes = Buffer.byteLength(JSON.stringify(sample)) + 1;
      if (baseline) {
        while (!hasRoomFor(bytes, time)) {
          heldBytes -= kept.shift()?.bytes ?? 0;
          droppedSamples++;
        }
        kept.push({ sample, bytes });
      } else {
        baseline = sample;
      }
      heldBytes += bytes;
    },

    clear(): void {
      baseline = null;
      kept = [];
      heldBytes = 0;
      droppedSamples = 0;
      droppedProcesses = 0;
      instances = new Map();
      lastInstance = 0;
    },

    snapshot() {
      if (!baseline) return null;
      return {
        schemaVersion: 1,
        intervalMs: PROFILE_INTERVAL_MS,
        maxSamples: MAX_SAMPLES,
        maxBytes: MAX_BYTES,
        units: { memory: 'KiB', time: 'ms', at: 'Unix epoch ms' },
        cpuSemantics: CPU_SEMANTICS,
        processColumns: PROCESS_COLUMNS,
        baseline: structuredClone(baseline),
        samples: kept.map(({ sample }) => structuredClone(sample)),
        droppedSamples,
        droppedProcesses,
        truncated: droppedSamples > 0 || droppedProcesses > 0,
      };
    },
  };
}
