import { readFile } from 'node:fs/promises';
import { replaceFile } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';
import { type DiagnosticContext, diagnosticContext } from '@/shared/capture/aion2-diagnostics';
import {
  type DatedFight,
  type FightPublication,
  fightPublication,
  isSourceKey,
  LOCAL_FAVORITES,
  LOCAL_FIGHTS,
} from '@/shared/fights/aion2-combat-summary';
import { isRecord } from '@/shared/value-rules';
import type { Piece } from './json-pieces';
import { pieceFile } from './piece-file';

const MAX_DIAGNOSTICS_BYTES = 10_485_760;

function supportContext(entry: unknown) {
  const [sourceKey, value] = entry as [string, unknown];
  const context = isSourceKey(sourceKey) ? diagnosticContext(value) : null;
  return context && { sourceKey, context };
}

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
 * What is kept beside a history of fights, by their source keys: what the support log knew, the
 * account's copies and the favorites.
 */
export function fightSideFiles(path: string, changed: () => void) {
  const contexts = pieceFile({
    path: `${path}.diagnostics`,
    // A quote and a source key stand before the marker.
    form: { brackets: '{}', marker: '":{"version":1,"metadata":{', lead: 65 },
    most: LOCAL_FIGHTS,
    take: supportContext,
    label: ({ sourceKey }) => sourceKey,
  });

  async function readContexts(): Promise<Piece<string>[]> {
    const file = await contexts.load();
    if (!file || file.bytes.length > MAX_DIAGNOSTICS_BYTES) return [];
    return (await contexts.labels(file))?.pieces ?? [];
  }

  async function writeContexts(
    fights: readonly DatedFight[],
    added: ReadonlyMap<string, DiagnosticContext | null> = new Map(),
  ) {
    const stored = await readContexts();
    const texts = new Map(stored.map(({ value, text }) => [value, text]));
    for (const [key, context] of added) {
      if (context) texts.set(key, Buffer.from(`"${key}":${JSON.stringify(context)}`));
    }
    const pieces = fights.flatMap(({ sourceKey }) => {
      const text = texts.get(sourceKey);
      return text ? [{ value: sourceKey, text }] : [];
    });
    const same =
      pieces.length === stored.length && pieces.every(({ text }, i) => text === stored[i]?.text);
    if (!same) await contexts.write(pieces);
  }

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
    readContexts,
    writeContexts,
    readPublications,
    writePublications,
    readFavorites,
    writeFavorites,
  };
}
