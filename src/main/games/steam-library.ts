import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { boundedFile } from '@/main/system/bounded-reads';
import { answeredWithin } from '@/shared/answer-deadline';

/** Many times as much as Steam writes. */
const MAX_MANIFEST_BYTES = 100_000;

const libraries = new Map<string, Promise<ReadonlyMap<string, string>>>();

async function readNames(folder: string, names: Map<string, string>) {
  for (const file of await readdir(folder)) {
    if (!/^appmanifest_\d+\.acf$/.test(file)) continue;
    const manifest = (await boundedFile(join(folder, file), MAX_MANIFEST_BYTES)) ?? '';
    const [, installFolder] = /"installdir"\s+"([^"]*)"/.exec(manifest) ?? [];
    const [, name] = /"name"\s+"([^"]*)"/.exec(manifest) ?? [];
    if (installFolder && name) names.set(installFolder.toLowerCase(), name);
  }
}

/**
 * What Steam calls the games of a library, by their install folders in lower case. The names found
 * so far are better than none: a drive in the network may have gone away, and nobody waits for it.
 */
export function steamLibraryNames(folder: string): Promise<ReadonlyMap<string, string>> {
  const known = libraries.get(folder);
  if (known) return known;
  const found = new Map<string, string>();
  const names = answeredWithin(readNames(folder, found))
    .catch(() => {})
    .then(() => found);
  libraries.set(folder, names);
  return names;
}
