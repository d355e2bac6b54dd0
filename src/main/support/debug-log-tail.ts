import { closeSync, fstatSync, openSync, readSync } from 'node:fs';

const DEBUG_TAIL_BYTES = 65_536;
const TAIL_LINES = 200;

/** The whole lines in the last bytes of a text file, and whether there is more before them. */
export function lastLines(path: string, maxBytes: number): { lines: string[]; cut: boolean } {
  const file = openSync(path, 'r');
  try {
    const { size } = fstatSync(file);
    const bytes = Buffer.alloc(Math.min(size, maxBytes));
    const read = readSync(file, bytes, 0, bytes.length, size - bytes.length);
    const lines = bytes.toString('utf8', 0, read).split('\n');
    const cut = size > bytes.length;
    return { lines: cut ? lines.slice(1) : lines, cut };
  } finally {
    closeSync(file);
  }
}

/** What the app shows of its log. */
export function debugLogTail(path: string): string[] {
  try {
    return lastLines(path, DEBUG_TAIL_BYTES).lines.filter(Boolean).slice(-TAIL_LINES);
  } catch {
    return [];
  }
}
