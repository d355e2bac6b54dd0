import { readFile } from 'node:fs/promises';
import { replaceFile } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';
import {
  type FightPublication,
  fightPublication,
  isSourceKey,
  LOCAL_FAVORITES,
} from '@/shared/fights/aion2-combat-summary';
import { isRecord } from '@/shared/value-rules';

/**
 * What a side file holds; nothing when it is missing or damaged. One that can't be read right now
 * is neither: taken for empty, it would lose everything with the next write.
 */
export async function readSideFile(path: string): Promise<unknown> {
  const text = await readFile(path, 'utf8').catch(unlessMissing);
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return null;
  }
}

/**
 * What is kept beside a history of fights, by their source keys: the account's copies and the
 * favorites.
 */
export function fightSideFiles(path: string, changed: () => void) {
  async function readPublications(keys?: string[]): Promise<Record<string, FightPublication>> {
    const value = await readSideFile(`${path}.publications`);
    const publications: Record<string, FightPublication> = {};
    for (const [key, entry] of Object.entries(isRecord(value) ? value : {})) {
      const publication = fightPublication(entry);
      const wanted = isSourceKey(key) && (!keys || keys.includes(key));
      if (publication && wanted) publications[key] = publication;
    }
    return publications;
  }

  async function writePublications(
    keys: readonly string[],
    publications: Record<string, FightPublication>,
  ) {
    const kept = keys.flatMap((key) => (publications[key] ? [[key, publications[key]]] : []));
    await replaceFile(`${path}.publications`, JSON.stringify(Object.fromEntries(kept)));
    changed();
  }

  async function readFavorites(keys?: string[]): Promise<string[]> {
    const value = await readSideFile(`${path}.favorites`);
    const marked = new Set(Array.isArray(value) ? value.filter(isSourceKey) : []);
    const favorites = [...marked].slice(0, LOCAL_FAVORITES);
    return keys ? favorites.filter((key) => keys.includes(key)) : favorites;
  }

  async function writeFavorites(favorites: readonly string[]) {
    await replaceFile(`${path}.favorites`, JSON.stringify(favorites));
    changed();
  }

  return {
    readPublications,
    writePublications,
    readFavorites,
    writeFavorites,
  };
}
