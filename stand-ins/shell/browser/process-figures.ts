import { readFileSync } from 'node:fs';
import type Electron from 'electron';
import type { PageFigures } from '../pages/page-runtime';
import { browser } from './browser';
import type { DevTools } from './devtools-pipe';

interface ProcessInfo {
  type: string;
  id: number;
  /** Seconds of CPU time since the process began. */
  cpuTime: number;
}

const PAGE_BYTES = 4096;

/** Resident bytes; only Linux tells them without starting a program. */
function residentBytes(pid: number) {
  if (pid === process.pid) return process.memoryUsage.rss();
  try {
    return Number(readFileSync(`/proc/${pid}/statm`, 'utf8').split(' ')[1]) * PAGE_BYTES;
  } catch {
    return 0;
  }
}

async function processes() {
  const chromium = await browser();
  const { processInfo } = await chromium.browser.send<{ processInfo: ProcessInfo[] }>(
    'SystemInfo.getProcessInfo',
  );
  return processInfo;
}

/** The processes already found, each with the page that it belongs to. */
const owners = new Map<number, DevTools>();

/** The process of a page: the browser names it nowhere, but its CPU time gives it away. */
export async function pageFigures(devtools: DevTools): Promise<PageFigures | null> {
  try {
    await devtools.send('Performance.enable');
    const { metrics } = await devtools.send<{ metrics: { name: string; value: number }[] }>(
      'Performance.getMetrics',
    );
    const time = metrics.find(({ name }) => name === 'ProcessTime')?.value ?? 0;
    const [nearest] = (await processes())
      .filter(({ type, id }) => type === 'renderer' && (owners.get(id) ?? devtools) === devtools)
      .sort((one, other) => Math.abs(one.cpuTime - time) - Math.abs(other.cpuTime - time));
    if (!nearest) return null;
    for (const [id, owner] of owners) if (owner === devtools) owners.delete(id);
    owners.set(nearest.id, devtools);
    return {
      pid: nearest.id,
      cpuMicroseconds: Math.round(time * 1e6),
      rssBytes: residentBytes(nearest.id),
    };
  } catch {
    return null;
  }
}

function ownSeconds() {
  const { user, system } = process.cpuUsage();
  return (user + system) / 1e6;
}

/**
 * The memory that a process has filled, in bytes; only Linux tells it. What several share is counted
 * once in their sum. The program's own files don't count: how much of them is one browser's alone
 * depends on whether another one runs as well.
 */
export function filledBytes(pid: number): number {
  try {
    const sizes = readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8').matchAll(
      /^Pss_(?:Anon|Shmem):\s+(\d+) kB$/gm,
    );
    return [...sizes].reduce((sum, [, size]) => sum + Number(size) * 1024, 0);
  } catch {
    return 0;
  }
}

/** What all processes of the app have taken of the machine. */
export async function taken() {
  const all = [{ id: process.pid, cpuTime: ownSeconds() }, ...(await processes())];
  return {
    seconds: all.reduce((sum, { cpuTime }) => sum + cpuTime, 0),
    bytes: all.reduce((sum, { id }) => sum + filledBytes(id), 0),
  };
}

const TYPES: Record<string, Electron.ProcessMetric['type']> = {
  renderer: 'Tab',
  GPU: 'GPU',
  browser: 'Utility',
};

const firstSeen = new Map<number, number>([[process.pid, performance.timeOrigin]]);
let previous = new Map<number, { at: number; seconds: number }>();
let latest: ProcessInfo[] = [];

/** The figures of every process as last read; each call has them read again for the next one. */
export function getAppMetrics(): Electron.ProcessMetric[] {
  void processes().then(
    (read) => {
      latest = read;
    },
    () => {},
  );
  const at = performance.now();
  const own = { type: 'main', id: process.pid, cpuTime: ownSeconds() };
  const next = new Map<number, { at: number; seconds: number }>();
  const metrics = [own, ...latest].map(({ type, id, cpuTime }): Electron.ProcessMetric => {
    const before = previous.get(id);
    const elapsed = before ? (at - before.at) / 1000 : 0;
    next.set(id, { at, seconds: cpuTime });
    if (!firstSeen.has(id)) firstSeen.set(id, Date.now());
    const workingSetSize = Math.round(residentBytes(id) / 1024);
    return {
      pid: id,
      type: type === 'main' ? 'Browser' : (TYPES[type] ?? 'Utility'),
      creationTime: firstSeen.get(id) as number,
      cpu: {
        percentCPUUsage:
          before && elapsed > 0 ? Math.max(0, ((cpuTime - before.seconds) / elapsed) * 100) : 0,
        cumulativeCPUUsage: cpuTime,
        idleWakeupsPerSecond: 0,
      },
      memory: { workingSetSize, peakWorkingSetSize: workingSetSize },
    };
  });
  previous = next;
  return metrics;
}
