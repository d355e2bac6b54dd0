import { closeSync, open, read } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { list, made, maybe, named, number, or, record, text } from '@/shared/readers';
import { askPowershell, asList, fromTables, type GameSystem, thisSystem } from './game-system';

const MAX_OUTPUT = 16 * 1024 * 1024;
/** The longest path that Linux allows. */
const MAX_PROGRAM_BYTES = 4096;

export interface ProcessEntry {
  /** The file name of the program. */
  name: string;
  pid: number | null;
  path: string | null;
  /** Only Windows tells it. */
  windowTitle: string | null;
}

export function forwardSlashes(path: string): string {
  return path.replaceAll('\\', '/');
}

const fileName = (path: string) => path.slice(path.lastIndexOf('/') + 1);

const openFile = promisify(open);
const readFrom = promisify(read);

/** The program that a process was started as; the rest of its command line doesn't matter. */
async function startedAs(commandLine: string) {
  const file = await openFile(commandLine, 'r');
  try {
    const start = Buffer.allocUnsafe(MAX_PROGRAM_BYTES);
    const { bytesRead } = await readFrom(file, start, 0, start.length, 0);
    return start.toString('utf8', 0, bytesRead).split('\0', 1)[0] ?? '';
  } finally {
    closeSync(file);
  }
}

/**
 * The player's own processes: anybody else on the machine can give his any name. Games from Windows
 * run here under Wine.
 */
export async function linuxProcesses({ processFolder }: GameSystem = thisSystem) {
  const ids = (await readdir(processFolder)).filter((entry) => /^\d+$/.test(entry));
  const entries = await Promise.all(
    ids.map(async (id) => {
      const folder = join(processFolder, id);
      const owner = await stat(folder).catch(() => null);
      if (owner?.uid !== process.getuid?.()) return [];
      const command = await startedAs(join(folder, 'cmdline')).catch(() => '');
      if (!command) return [];
      // Wine shows the whole file system as the drive Z.
      const path = forwardSlashes(command).replace(/^z:(?=\/)/i, '');
      return [{ name: fileName(path), path, pid: Number(id), windowTitle: null }];
    }),
  );
  return entries.flat();
}

const windowsEntry = made(
  record({
    ProcessName: text,
    Id: maybe(number),
    Path: maybe(text),
    MainWindowTitle: or(text, ''),
  }),
  ({ ProcessName, Id, Path, MainWindowTitle }): ProcessEntry => ({
    name: `${ProcessName}.exe`,
    pid: Id,
    path: Path,
    windowTitle: MainWindowTitle.trim() || null,
  }),
);

async function windowsProcesses(system: GameSystem, windowed: boolean, processId?: number) {
  // The titles of windows are only for somebody who looks for a program to add.
  const listed =
    !windowed &&
    fromTables(system, (tables) =>
      tables
        .processes()
        .filter(({ pid }) => processId === undefined || pid === processId)
        .map(({ pid, name }) => ({
          name,
          pid,
          path: tables.programPath(pid),
          windowTitle: null,
        })),
    );
  if (listed) return listed;
  const query = [
    processId === undefined
      ? 'Get-Process'
      : `Get-Process -Id ${processId} -ErrorAction SilentlyContinue`,
    ...(windowed ? ["Where-Object { $_.MainWindowTitle -ne '' }"] : []),
    'Select-Object Id, ProcessName, Path, MainWindowTitle',
    'ConvertTo-Json -Compress',
  ].join(' | ');
  // Asking for a process that has ended is no failure.
  const script = processId === undefined ? query : `${query}; exit 0`;
  const found = asList(await askPowershell(system, script, MAX_OUTPUT));
  return named('processes', list(windowsEntry))(found);
}

async function unixProcesses(system: GameSystem): Promise<ProcessEntry[]> {
  const printed = await system.run('ps', ['-xo', 'pid=,comm='], MAX_OUTPUT);
  return printed.split('\n').flatMap((line) => {
    const [, pid, rest] = /^\s*(\d+)\s+(.+)$/.exec(line) ?? [];
    const path = rest?.trim();
    return path ? [{ name: fileName(path), path, pid: Number(pid), windowTitle: null }] : [];
  });
}

/** On Windows alone, the list can be cut down to programs with a window or to one process. */
export async function runningProcesses(
  windowed = false,
  processId?: number,
  system: GameSystem = thisSystem,
): Promise<ProcessEntry[]> {
  if (system.platform === 'win32') return windowsProcesses(system, windowed, processId);
  return system.platform === 'linux' ? linuxProcesses(system) : unixProcesses(system);
}

export function processRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    // It is there, and belongs to somebody else.
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

/** The ids of processes, each once and in order, without what can't be an id. */
export function processIds(ids: readonly (number | null)[]): number[] {
  const usable = ids.filter((id) => id !== null && id > 0 && Number.isSafeInteger(id));
  return [...new Set(usable as number[])].sort((one, other) => one - other);
}
