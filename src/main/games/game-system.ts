import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { type Powershell, powershell, windowsProgram } from '@/main/system/powershell';
import { systemTables, type WindowsTables } from './windows-tables';

/** No question to the system may take longer, in milliseconds. */
export const PROCESS_LIST_TIMEOUT_MS = 8000;

/** What this machine is asked to learn which games run. */
export interface GameSystem {
  platform: NodeJS.Platform;
  /** Where Linux describes its processes. */
  processFolder: string;
  /** Runs a program without a shell, and answers what it prints. */
  run(program: string, args: readonly string[], maxBuffer: number): Promise<string>;
  powershell: Powershell;
  /**
   * What Windows tells without any program being started, which would take time from the game again
   * and again. Null where it can't be asked like that.
   */
  tables(): WindowsTables | null;
}

export const thisSystem: GameSystem = {
  platform: process.platform,
  processFolder: '/proc',
  async run(program, args, maxBuffer) {
    const limits = { timeout: PROCESS_LIST_TIMEOUT_MS, maxBuffer, windowsHide: true };
    const path = process.platform === 'win32' ? windowsProgram(program) : program;
    return (await promisify(execFile)(path, args, limits)).stdout;
  },
  powershell,
  tables: systemTables,
};

/** Asks Windows itself; null when its programs have to be asked in its place. */
export function fromTables<Answer>(
  system: GameSystem,
  ask: (tables: WindowsTables) => Answer,
): Answer | null {
  try {
    const tables = system.tables();
    return tables && ask(tables);
  } catch (error) {
    console.warn('[games] Windows did not answer', error);
    return null;
  }
}

/** By itself Windows prints in the code page of its console, which garbles most names. */
const IN_UTF8 = '[Console]::OutputEncoding = [System.Text.Encoding]::UTF8;';

/** Runs a script that prints JSON; printing nothing is an empty list. */
export async function askPowershell(
  { powershell }: GameSystem,
  script: string,
  maxBuffer: number,
): Promise<unknown> {
  const printed = await powershell(`${IN_UTF8} ${script}`, {
    timeout: PROCESS_LIST_TIMEOUT_MS,
    maxBuffer,
  });
  // The console may begin its output with a byte order mark, which counts as white space here.
  return JSON.parse(printed.trim() || '[]');
}

/** PowerShell prints a list of one as the one alone. */
export function asList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [value];
}
