import { isRecord, isTime, isWholeBetween } from '../value-rules';

/** How one process of the app was doing since it was last asked. */
export interface RuntimePerformanceSample {
  pid: number;
  /** Epoch milliseconds at which the process's own clock began. */
  createdAt: number;
  at: number;
  /** 0 for the first sample. */
  intervalMs: number;
  /** 100 is one logical core. */
  cpuPercent: number | null;
  rssKiB: number;
  heapUsedKiB: number;
  /** The longest that the process kept anything waiting. */
  loopDelayMaxMs: number | null;
}

export function runtimePerformanceSample(value: unknown): RuntimePerformanceSample | null {
  if (!isRecord(value)) return null;
  const { pid, createdAt, at, intervalMs, cpuPercent, rssKiB, heapUsedKiB } = value;
  const { loopDelayMaxMs } = value;
  if (!isWholeBetween(pid, 1, 4_294_967_295) || !isTime(createdAt) || !isTime(at)) return null;
  if (!isTime(intervalMs) || !isTime(rssKiB) || !isTime(heapUsedKiB)) return null;
  if (cpuPercent !== null && !(isTime(cpuPercent) && cpuPercent <= 1_000_000)) return null;
  if (loopDelayMaxMs !== null && !isTime(loopDelayMaxMs)) return null;
  return { pid, createdAt, at, intervalMs, cpuPercent, rssKiB, heapUsedKiB, loopDelayMaxMs };
}
