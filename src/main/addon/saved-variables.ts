import { readdir, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { unlessMissing } from '@/main/system/unless-missing';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import { detectAddonInstall } from './addon-location';
import { type LuaRecord, parseBrevaneDb } from './lua-table';

export interface SavedVariablesFile {
  /** The folder of the game account. */
  account: string;
  path: string;
  /** With its fraction: readers compare it to tell whether the game saved again. */
  mtimeMs: number;
}

/** What the addon saved, for each game account that has it. */
export async function savedVariablesFiles(clientRoot: string): Promise<SavedVariablesFile[]> {
  const accounts = join(clientRoot, 'WTF', 'Account');
  const entries = await readdir(accounts, { withFileTypes: true }).catch(unlessMissing);
  const files = (entries ?? [])
    .filter((entry) => entry.isDirectory())
    .map(async ({ name }) => {
      const path = join(accounts, name, 'SavedVariables', 'Brevane.lua');
      const status = await stat(path).catch(unlessMissing);
      return status && { account: name, path, mtimeMs: status.mtimeMs };
    });
  return (await Promise.all(files)).filter((file) => file !== null);
}

export async function findSavedVariablesFile(
  clientRoot: string | null,
): Promise<SavedVariablesFile | null> {
  if (!clientRoot) return null;
  let newest: SavedVariablesFile | null = null;
  for (const file of await savedVariablesFiles(clientRoot))
    if (!newest || file.mtimeMs > newest.mtimeMs) newest = file;
  return newest;
}

let latest: { path: string; mtimeMs: number; table: Promise<LuaRecord | null> } | null = null;

/**
 * The table in a saved file. Several readers want every new save, and the pages ask for the newest
 * one every few seconds, so it is read and parsed once for all of them: leave it as it is.
 */
export function readSavedTable({ path, mtimeMs }: SavedVariablesFile): Promise<LuaRecord | null> {
  if (latest?.path === path && latest.mtimeMs === mtimeMs) return latest.table;
  const read = { path, mtimeMs, table: readFile(path, 'utf8').then(parseBrevaneDb) };
  latest = read;
  read.table.catch(() => {
    if (latest === read) latest = null;
  });
  return read.table;
}

/**
 * Makes a pass over the saved files that hands on each new save once; one that fails comes again
 * with the next pass.
 */
export function newSaves(take: (file: SavedVariablesFile) => Promise<void>): () => Promise<void> {
  const taken = new Map<string, number>();
  return async () => {
    const { path: clientRoot } = await detectAddonInstall();
    if (!clientRoot) return;
    for (const file of await savedVariablesFiles(clientRoot)) {
      if (taken.get(file.path) === file.mtimeMs) continue;
      await take(file);
      taken.set(file.path, file.mtimeMs);
    }
  };
}

export async function readSavedVariablesSnapshot(
  clientRoot: string | null,
): Promise<AddonSavedSnapshot> {
  const file = await findSavedVariablesFile(clientRoot);
  if (!file) return { found: false, account: null, filePath: null, updatedAt: null, db: null };
  const db = await readSavedTable(file).catch(() => null);
  return { found: true, account: file.account, filePath: file.path, updatedAt: file.mtimeMs, db };
}
