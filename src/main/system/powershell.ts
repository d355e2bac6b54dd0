import { execFile } from 'node:child_process';
import { win32 } from 'node:path';
import { promisify } from 'node:util';

interface ScriptLimits {
  /** In milliseconds. */
  timeout: number;
  /** The most bytes that the script may print. */
  maxBuffer: number;
  env?: NodeJS.ProcessEnv;
}

/**
 * Where Windows keeps a program of its own. Asked for by its name alone, a file of that name in the
 * folder that the app was started from would run in its place, and that may be one for downloads.
 */
export function windowsProgram(name: string): string {
  return win32.join(process.env.SystemRoot ?? 'C:\\Windows', 'System32', name);
}

/** Runs one script of our own, and answers what it prints. */
export type Powershell = (script: string, limits: ScriptLimits) => Promise<string>;

export const powershell: Powershell = async (script, limits) => {
  const args = ['-NoProfile', '-NonInteractive', '-Command', script];
  const run = promisify(execFile);
  const program = windowsProgram('WindowsPowerShell/v1.0/powershell.exe');
  return (await run(program, args, { ...limits, windowsHide: true })).stdout;
};

/**
 * A text that a script takes as it stands. Typographic quotes end a text for PowerShell just like
 * the plain one, and people have them in their names.
 */
export function quotedText(text: string): string {
  return `'${text.replace(/['‘’‚‛]/g, '$&$&')}'`;
}
