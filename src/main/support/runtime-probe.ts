/*
 * Measures processor use, memory and event loop delay of the current process. Each read covers the
 * time since the one before it, by comparing running totals and clearing the delay histogram, so
 * two callers sharing a probe would cut each other's intervals short.
 */
import { monitorEventLoopDelay } from 'node:perf_hooks';
import type { RuntimePerformanceSample } from '@/shared/capture/runtime-performance';

const RESOLUTION_MS = 100;

export interface RuntimeProbe {
  read(): RuntimePerformanceSample;
  dispose(): void;
}

/** Tells how this process was doing since the last reading. */
export function createRuntimeProbe(): RuntimeProbe {
  const delays = monitorEventLoopDelay({ resolution: RESOLUTION_MS });
  delays.enable();
  let previous: { at: number; cpu: number } | null = null;
  let disposed = false;

  return {
    read() {
      if (disposed) throw new Error('runtime-probe-disposed');
      const at = performance.now();
      const { user, system } = process.cpuUsage();
      const { rss, heapUsed } = process.memoryUsage();
      const cpu = user + system;
      // The first reading has nothing to compare with, so its interval is 0 and its processor
      // share null.
      const intervalMs = previous ? Math.max(0, at - previous.at) : 0;
      // Processor time is in microseconds and the interval in milliseconds: 500,000 µs over 1000
      // ms gives 500,000 / 10,000 = 50 percent. Several busy threads can push it above 100.
      const cpuPercent =
        previous && intervalMs > 0 ? Math.max(0, (cpu - previous.cpu) / (intervalMs * 10)) : null;
      // The histogram holds nanoseconds and includes the sampling interval itself: a maximum of
      // 130,000,000 becomes 130 ms, less 100, so 30 ms of delay.
      const loopDelayMaxMs =
        delays.count > 0 ? Math.max(0, delays.max / 1e6 - RESOLUTION_MS) : null;
      previous = { at, cpu };
      // Must follow the use of count and max above, which it clears for the next interval.
      delays.reset();
      return {
        pid: process.pid,
        createdAt: performance.timeOrigin,
        at: Date.now(),
        intervalMs,
        cpuPercent,
        rssKiB: rss / 1024,
        heapUsedKiB: heapUsed / 1024,
        loopDelayMaxMs,
      };
    },
    dispose() {
      if (!disposed) delays.disable();
      disposed = true;
    },
  };
}
