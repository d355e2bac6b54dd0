import { readFile, rename } from 'node:fs/promises';
import { join } from 'node:path';
import { app } from 'electron';
import { replaceFile } from '@/main/system/replace-file';
import { unlessMissing } from './unless-missing';

/** A JSON file in the user-data folder that is read and replaced whole, one operation at a time. */
export function jsonStore(fileName: string, tag: string) {
  const path = () => join(app.getPath('userData'), fileName);
  return {
    /**
     * What was saved last, or null. Only a missing file is an empty store: one that can't be read
     * right now would be lost at the next save.
     */
    async load(): Promise<unknown> {
      const text = await readFile(path(), 'utf8').catch(unlessMissing);
      if (text === null) return null;
      try {
        return JSON.parse(text);
      } catch {
        const kept = `${path()}.corrupt-${Date.now()}`;
        await rename(path(), kept);
        console.warn(`[${tag}] unreadable store kept at ${kept}`);
        return null;
      }
    },
    save: (contents: object) => replaceFile(path(), JSON.stringify(contents)),
  };
}
