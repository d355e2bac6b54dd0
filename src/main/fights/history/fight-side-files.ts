import { readFile } from 'node:fs/promises';
import { replaceFile } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';
import {
  accountCopy,
  type FightPublication,
  isSourceKey,
  LOCAL_FAVORITES,
} from '@/shared/fights/aion2-combat-summary';
import { dictionary, json, list, named, only } from '@/shared/readers';

const accountCopies = named('fight publications', json(dictionary(accountCopy)));
const favoriteKeys = named('favorite fights', json(list(only(isSourceKey))));

/**
 * The text of a side file; null when there is none. One that can't be read right now is a failure:
 * taken for empty, it would lose everything with the next write.
 */
export function readSideFile(path: string): Promise<string | null> {
  return readFile(path, 'utf8').catch(unlessMissing);
}

/**
 * What is kept beside a history of fights, by their source keys: the account's copies and the
 * favorites.
 */
export function fightSideFiles(path: string, changed: () => void) {
  async function readPublications(keys?: string[]): Promise<Record<string, FightPublication>> {
    const all = accountCopies(await readSideFile(`${path}.publications`));
    const isWanted = (key: string) => isSourceKey(key) && (!keys || keys.includes(key));
    return Object.fromEntries(Object.entries(all).filter(([key]) => isWanted(key)));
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
    const marked = new Set(favoriteKeys(await readSideFile(`${path}.favorites`)));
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
