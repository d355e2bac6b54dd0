import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

const libraries = new Map<string, Promise<ReadonlyMap<string, string>>>();

async function readNames(folder: string) {
  const names = new Map<string, string>();
  try {
    for (const file of await readdir(folder)) {
      if (!/^appmanifest_\d+\.acf$/.test(file)) continue;
      const manifest = await readFile(join(folder, file), 'utf8');
      const [, installFolder] = /"installdir"\s+"([^"]*)"/.exec(manifest) ?? [];
      const [, name] = /"name"\s+"([^"]*)"/.exec(manifest) ?? [];
      if (installFolder && name) names.set(installFolder.toLowerCase(), name);
    }
  } catch {
    // The names found so far are better than none.
  }
  return names;
}

/** What Steam calls the games of a library, by their install folders in lower case. */
export function steamLibraryNames(folder: string): Promise<ReadonlyMap<string, string>> {
  const names = libraries.get(folder) ?? readNames(folder);
  libraries.set(folder, names);
  return names;
}
