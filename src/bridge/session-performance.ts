import type { RuntimePerformanceSample } from '@/shared/capture/runtime-performance';
import { send } from './channel-methods';
import { listen } from './listen';

const answer = send('session-performance:sample');

/** Tells the main process how this page's process is doing, whenever it asks. */
export function followSessionPerformance(): void {
  let latest: number | null = null;
  let previous: { at: number; cpuSeconds: number } | null = null;
  let observer: PerformanceObserver | null = null;
  let longestTask = 0;

  const stop = () => {
    observer?.disconnect();
    observer = null;
    latest = null;
    previous = null;
    longestTask = 0;
  };

  const observe = () => {
    if (!PerformanceObserver.supportedEntryTypes.includes('longtask')) return;
    observer = new PerformanceObserver((tasks) => {
      for (const { duration } of tasks.getEntries()) longestTask = Math.max(longestTask, duration);
    });
    observer.observe({ type: 'longtask' });
    addEventListener('pagehide', stop, { once: true });
  };

  const read = (rssKiB: number): RuntimePerformanceSample => {
    const at = performance.now();
    const cpuSeconds = process.getCPUUsage().cumulativeCPUUsage ?? 0;
    const intervalMs = previous ? Math.max(0, at - previous.at) : 0;
    const cpuPercent =
      previous && intervalMs > 0
        ? Math.max(0, ((cpuSeconds - previous.cpuSeconds) * 100_000) / intervalMs)
        : null;
    previous = { at, cpuSeconds };
    const loopDelayMaxMs = observer && longestTask;
    longestTask = 0;
    return {
      pid: process.pid,
      createdAt: performance.timeOrigin,
      at: Date.now(),
      intervalMs,
      cpuPercent,
      rssKiB,
      heapUsedKiB: process.getHeapStatistics().usedHeapSize,
      loopDelayMaxMs,
    };
  };

  listen('session-performance:probe', async (sequence) => {
    if (sequence === null) return stop();
    if (!Number.isSafeInteger(sequence) || sequence < 1) return;
    latest = sequence;
    if (!previous && !observer) observe();
    // macOS tells a page only the private part.
    const { residentSet, private: own } = await process.getProcessMemoryInfo();
    if (latest === sequence) answer(sequence, read(residentSet ?? own));
  });
}
