import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { writeFileAtomically } from './write-file-atomically';

export interface SavedChoice {
  current(): boolean;
  remember(chosen: boolean): void;
}

/** A yes or no that outlives the process, one file each. */
export function savedChoice(fileName: string): SavedChoice {
  // The folder is chosen during start-up, after some choices have been declared.
  const path = () => join(app.getPath('userData'), fileName);
  let cached: boolean | undefined;
  return {
    current() {
      cached ??= readChoice(path());
      return cached;
    },
    remember(chosen) {
      if (chosen === cached) return;
      cached = chosen;
      try {
        writeFileAtomically(path(), JSON.stringify({ chosen }));
      } catch (error) {
        console.warn(`[saved-choice] could not save ${fileName}`, error);
      }
    },
  };
}

function readChoice(path: string): boolean {
  try {
    return JSON.parse(readFileSync(path, 'utf8'))?.chosen === true;
  } catch {
    return false;
  }
}
