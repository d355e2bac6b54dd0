import { open } from 'node:fs/promises';
import type { DebugCapture } from '@/shared/capture/aion2-debug-capture';
import type { SessionProfileSnapshot } from './session-performance';

const SHORTEST = 10;
const LONGEST = 2000;

interface BugReportFile {
  version: 1;
  exportedAt: number;
  problem: string;
  diagnostics: unknown;
  performance: SessionProfileSnapshot | null;
  combatLog: DebugCapture | null;
}

export interface BugReportSources {
  /** Whose report it is; null while nobody is signed in. */
  owner(): string | null;
  /** Null when the player gives up. */
  chooseFile(): Promise<string | null>;
  report(): string;
  performance?(): SessionProfileSnapshot | null;
  combatLog?(): Promise<DebugCapture | null>;
}

/** Writes a file that nobody else may read, also where another one was. */
async function writePrivately(path: string, text: string) {
  const file = await open(path, 'w', 0o600);
  try {
    // The mode above is for new files only. Some drives know no modes at all.
    await file.chmod(0o600).catch(() => {});
    await file.writeFile(text);
  } finally {
    await file.close();
  }
}

/** Writes the player's description and what the app knows about it into a file of their choice. */
export async function saveBugReport(
  description: unknown,
  { owner, chooseFile, report, performance, combatLog }: BugReportSources,
): Promise<'saved' | 'cancelled'> {
  const problem = typeof description === 'string' ? description.trim() : '';
  if (problem.length < SHORTEST || (description as string).length > LONGEST) {
    throw new Error('Describe the problem in 10 to 2000 characters.');
  }
  const user = owner();
  const requireSameOwner = () => {
    if (owner() === user) return;
    throw new Error('Account changed. Save a new report from the current account.');
  };

  const path = await chooseFile();
  if (path === null) return 'cancelled';
  requireSameOwner();
  const signedIn = user !== null;
  const file: BugReportFile = {
    version: 1,
    exportedAt: Date.now(),
    problem,
    diagnostics: JSON.parse(report()),
    performance: (signedIn && performance?.()) || null,
    combatLog: (signedIn && (await combatLog?.())) || null,
  };
  requireSameOwner();
  await writePrivately(path, JSON.stringify(file));
  return 'saved';
}
