import { readFile, rename } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';

let directory: string | null = null;

/** Names the user-data folder, before anything is read or saved. */
export function openAddonStores(folder: string): void {
  directory = folder;
}

export function storePath(fileName: string): string {
  if (!directory) throw new Error("Addon storage isn't ready.");
  return join(directory, fileName);
}

/** A JSON file in the user-data folder that is read and replaced whole, one operation at a time. */
export function jsonStore(fileName: string, tag: string) {
  return {
    /**
     * What was saved last, or null. Only a missing file is an empty store: one that can't be read
     * right now would be lost at the next save.
     */
    async load(): Promise<unknown> {
      const text = await readFile(storePath(fileName), 'utf8').catch(unlessMissing);
      if (text === null) return null;
      try {
        return JSON.parse(text);
      } catch {
        const kept = storePath(`${fileName}.corrupt-${Date.now()}`);
        await rename(storePath(fileName), kept);
        console.warn(`[${tag}] unreadable store kept at ${kept}`);
        return null;
      }
    },
    save: (contents: object) => replaceFile(storePath(fileName), JSON.stringify(contents)),
  };
}
