import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { unlessMissing } from '@/main/system/unless-missing';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import { detectAddonInstall, folderIn } from './addon-location';
import { inTurn } from './in-turn';
import type { LuaRecord } from './lua-table';
import { type GameSave, readSave, UNREADABLE } from './read-save';

/** Below this size, a file is read sooner than a worker has started. */
const SHORT_BYTES = 500_000;
/** The largest file that an addon keeps takes half of it. Millions of tiny lists take any memory. */
const MOST_MEMORY_MB = 800;

export interface SavedVariablesFile {
  /** The folder of the game account. */
  account: string;
  path: string;
  /** With its fraction: readers compare it to tell whether the game saved again. */
  mtimeMs: number;
  size: number;
}

/** What the addon saved, for each game account that has it. */
export async function savedVariablesFiles(clientRoot: string): Promise<SavedVariablesFile[]> {
  const accounts = await folderIn(await folderIn(clientRoot, 'WTF'), 'Account');
  const entries = await readdir(accounts, { withFileTypes: true }).catch(unlessMissing);
  const files = (entries ?? [])
    .filter((entry) => entry.isDirectory())
    .map(async ({ name }) => {
      const path = join(await folderIn(join(accounts, name), 'SavedVariables'), 'Brevane.lua');
      const status = await stat(path).catch(unlessMissing);
      if (!status?.isFile()) return null;
      return { account: name, path, mtimeMs: status.mtimeMs, size: status.size };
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

/** Names a save. One that the game is still writing grows, also within the same moment. */
export function saveKey({ path, mtimeMs, size }: SavedVariablesFile): string {
  return [path, mtimeMs, size].join(':');
}

/** Reads a save without holding up the process; a worker that can't do it leaves it to us. */
function readBeside(path: string): Promise<GameSave> {
  const worker = new Worker(join(import.meta.dirname, 'save-worker.js'), {
    workerData: path,
    // What the process was started with is not for its workers.
    execArgv: [],
    resourceLimits: { maxOldGenerationSizeMb: MOST_MEMORY_MB },
  });
  return new Promise<GameSave>((resolve) => {
    worker.once('message', resolve);
    worker.once('error', ({ code }: NodeJS.ErrnoException) =>
      // What is too much for a worker would end the whole app.
      resolve(code === 'ERR_WORKER_OUT_OF_MEMORY' ? UNREADABLE : readSave(path)),
    );
  });
}

let latest: { key: string; save: Promise<GameSave> } | null = null;

/**
 * Several readers want every new save, and the pages ask for the newest one every few seconds, so it
 * is read once for all of them: leave it as it is.
 */
function latestSave(file: SavedVariablesFile): Promise<GameSave> {
  const key = saveKey(file);
  if (latest?.key === key) return latest.save;
  const { path, size } = file;
  const read = { key, save: size > SHORT_BYTES ? readBeside(path) : readSave(path) };
  latest = read;
  read.save.catch(() => {
    if (latest === read) latest = null;
  });
  return read.save;
}

/** What the addon saved besides the raids; null when there is nothing, or not yet all of it. */
export async function readSavedTable(file: SavedVariablesFile): Promise<LuaRecord | null> {
  const { table, whole } = await latestSave(file);
  return whole ? table : null;
}

/**
 * Makes a pass over the saved files that hands on each new save once; one that fails comes again
 * with the next pass.
 */
export function newSaves(
  take: (file: SavedVariablesFile, table: LuaRecord, raids: GameSave['raids']) => void,
): () => Promise<void> {
  const taken = new Map<string, string>();
  const onePass = inTurn();
  return () =>
    onePass(async () => {
      const { path: clientRoot } = await detectAddonInstall();
      if (!clientRoot) return;
      for (const file of await savedVariablesFiles(clientRoot)) {
        const key = saveKey(file);
        if (taken.get(file.path) === key) continue;
        // One that can't be read, such as one that lies only in a cloud, holds up no other account's.
        const save = await latestSave(file).catch((error) =>
          console.warn(`[saved-variables] could not read the save of ${file.account}`, error),
        );
        if (!save) continue;
        if (save.table && save.whole) take(file, save.table, save.raids);
        taken.set(file.path, key);
      }
    });
}

const NO_SAVE = { found: false, account: null, filePath: null, updatedAt: null, db: null };
let lastShown: AddonSavedSnapshot = NO_SAVE;

/** What the game saved last. While it writes the next save, that is the one before. */
export async function readSavedVariablesSnapshot(
  clientRoot: string | null,
): Promise<AddonSavedSnapshot> {
  const file = await findSavedVariablesFile(clientRoot);
  if (!file) return NO_SAVE;
  const { account, path: filePath, mtimeMs: updatedAt } = file;
  const save = await latestSave(file).catch(() => null);
  if (save && !save.whole && lastShown.filePath === filePath) return lastShown;
  lastShown = { found: true, account, filePath, updatedAt, db: save?.whole ? save.table : null };
  return lastShown;
}
