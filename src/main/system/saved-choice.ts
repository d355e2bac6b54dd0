import { isRecord } from '@/shared/value-rules';
import { inUserData } from './in-user-data';
import { keptFile } from './kept-file';

export interface SavedChoice {
  current(): boolean;
  remember(chosen: boolean): void;
}

/** A yes or no that outlives the process, one file each. */
export function savedChoice(fileName: string): SavedChoice {
  const { current, change } = keptFile(
    inUserData(fileName),
    (stored) => isRecord(stored) && stored.chosen === true,
    { text: (chosen) => JSON.stringify({ chosen }), replaceable: true },
  );
  return { current, remember: (chosen) => change(() => chosen) };
}
