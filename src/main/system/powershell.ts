import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

interface ScriptLimits {
  /** In milliseconds. */
  timeout: number;
  /** The most bytes that the script may print. */
  maxBuffer: number;
  env?: NodeJS.ProcessEnv;
}

/** Runs one script of our own, and answers what it prints. */
export type Powershell = (script: string, limits: ScriptLimits) => Promise<string>;

export const powershell: Powershell = async (script, limits) => {
  const args = ['-NoProfile', '-NonInteractive', '-Command', script];
  const run = promisify(execFile);
  return (await run('powershell.exe', args, { ...limits, windowsHide: true })).stdout;
};

/**
 * A text that a script takes as it stands. Typographic quotes end a text for PowerShell just like
 * the plain one, and people have them in their names.
 */
export function quotedText(text: string): string {
  return `'${text.replace(/['‘’‚‛]/g, '$&$&')}'`;
}
