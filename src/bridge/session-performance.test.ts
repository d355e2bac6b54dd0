import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { runtimePerformanceSample } from '@/shared/capture/runtime-performance';
import { followSessionPerformance } from './session-performance';

const { ipc } = vi.hoisted(() => ({ ipc: {} as Record<string, unknown> }));
vi.mock('electron', () => ({ ipcRenderer: ipc }));

test('a page tells how its process is doing when it is asked', async () => {
  const pushes = new EventEmitter();
  const answers: [sequence: number, sample: Record<string, unknown>][] = [];
  Object.assign(ipc, {
    on: (channel: string, listener: () => void) => pushes.on(channel, listener),
    send: (_channel: string, ...answer: (typeof answers)[number]) => void answers.push(answer),
  });
  let cpuSeconds = 5;
  Object.assign(process, {
    getCPUUsage: () => ({ cumulativeCPUUsage: cpuSeconds }),
    getHeapStatistics: () => ({ usedHeapSize: 2048 }),
    getProcessMemoryInfo: async () => ({ residentSet: 4096, private: 1 }),
  });
  let reportTasks = (_durations: number[]) => {};
  const disconnect = vi.fn();
  vi.stubGlobal('addEventListener', () => {});
  vi.stubGlobal(
    'PerformanceObserver',
    class {
      static supportedEntryTypes = ['longtask'];
      disconnect = disconnect;
      observe() {}
      constructor(listener: (tasks: object) => void) {
        reportTasks = (durations) =>
          listener({ getEntries: () => durations.map((duration) => ({ duration })) });
      }
    },
  );
  const now = vi.spyOn(performance, 'now').mockReturnValue(1000);
  const ask = async (sequence: unknown) => {
    pushes.emit('session-performance:probe', {}, sequence);
    await Promise.resolve();
    await Promise.resolve();
    return answers.at(-1)?.[1];
  };

  followSessionPerformance();
  await ask(0);
  expect(answers).toEqual([]);
  const first = await ask(1);
  expect(runtimePerformanceSample(first)).toEqual(first);
  expect(first).toMatchObject({
    pid: process.pid,
    intervalMs: 0,
    cpuPercent: null,
    rssKiB: 4096,
    heapUsedKiB: 2048,
    loopDelayMaxMs: 0,
  });

  reportTasks([60, 180, 70]);
  cpuSeconds = 7;
  now.mockReturnValue(11_000);
  const second = { intervalMs: 10_000, cpuPercent: 20, loopDelayMaxMs: 180 };
  expect(await ask(2)).toMatchObject(second);
  expect(await ask(3)).toMatchObject({ loopDelayMaxMs: 0, cpuPercent: null });

  // Told to rest while an answer is on its way, the page keeps it to itself.
  pushes.emit('session-performance:probe', {}, 4);
  await ask(null);
  expect(answers.map(([sequence]) => sequence)).toEqual([1, 2, 3]);
  expect(disconnect).toHaveBeenCalledOnce();
  expect(await ask(5)).toMatchObject({ intervalMs: 0 });
});
