import { access, mkdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';
import { detectAddonInstall, requireAddonDirectory, requireAddonFile } from './addon-location';
import { inTurn } from './in-turn';

/** An addon of its own, so that updates of the real one leave the data alone. */
export const DATA_FOLDER_NAME = 'BrevaneData';
const DATA_FILE_NAMES = ['ReservationData.lua', 'Settings.lua', 'GuildData.lua'] as const;
const UNWRITTEN_FILE = '-- Written by the Brevane app.\n';

type DataFileName = (typeof DATA_FILE_NAMES)[number];

export const NOT_INSTALLED = 'The Brevane addon is not installed.';

/** A line of an addon's table of contents, or null when it is absent or says nothing. */
export function tocField(toc: string, name: 'Interface' | 'Version'): string | null {
  return new RegExp(`^##[^\\S\\n]*${name}:(.*)$`, 'm').exec(toc)?.[1]?.trim() || null;
}

/** The table of contents of the data addon; it loads wherever the addon itself does. */
export function addonDataToc(addonToc: string): string {
  const version = tocField(addonToc, 'Interface');
  return [
    ...(version ? [`## Interface: ${version}`] : []),
    '## Title: Brevane Data',
    '## Notes: Your guild, settings and soft reserves, written by the Brevane app. Addon updates leave them alone.',
    '## Author: Brevane',
    '## DefaultState: enabled',
    '',
    ...DATA_FILE_NAMES,
    '',
  ].join('\n');
}

/** The folder of the game's addons, if ours is among them. */
export async function installedAddonsPath(): Promise<string | null> {
  const { addonsPath } = await detectAddonInstall();
  if (!addonsPath) return null;
  return access(join(addonsPath, 'Brevane', 'Brevane.toc')).then(
    () => addonsPath,
    () => null,
  );
}

function createUnlessThere(path: string) {
  return writeFile(path, UNWRITTEN_FILE, { flag: 'wx' }).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'EEXIST') throw error;
  });
}

/** Prepares the data addon and answers where one of its files lies. */
export async function requireAddonDataFile(
  addonsPath: string,
  fileName: DataFileName,
): Promise<string> {
  await requireAddonDirectory(addonsPath);
  const folder = join(addonsPath, DATA_FOLDER_NAME);
  await mkdir(folder, { recursive: true });
  const toc = addonDataToc(await readFile(join(addonsPath, 'Brevane', 'Brevane.toc'), 'utf8'));

  const tocPath = join(folder, `${DATA_FOLDER_NAME}.toc`);
  await requireAddonFile(tocPath);
  if ((await readFile(tocPath, 'utf8').catch(unlessMissing)) !== toc)
    await replaceFile(tocPath, toc);
  for (const name of DATA_FILE_NAMES) {
    const path = join(folder, name);
    await requireAddonFile(path);
    // Others may be writing it: a file that is there must never be taken for a missing one.
    await createUnlessThere(path);
  }
  return join(folder, fileName);
}

/** The data files share the folder and its table of contents. */
const oneWrite = inTurn();
/** Spares reading a file again while nobody else has touched it. */
const lastWrites = new Map<string, { contents: string; mtimeMs: number; size: number }>();

async function isLastWrite(path: string, contents: string) {
  const last = lastWrites.get(path);
  if (last?.contents !== contents) return false;
  const status = await stat(path).catch(() => null);
  return status?.mtimeMs === last.mtimeMs && status.size === last.size;
}

/** Gives the game one of its data files; false when it has these contents already. */
export function writeAddonDataFile(fileName: DataFileName, contents: string): Promise<boolean> {
  return oneWrite(async () => {
    const addonsPath = await installedAddonsPath();
    if (!addonsPath) throw new Error(NOT_INSTALLED);
    const path = await requireAddonDataFile(addonsPath, fileName);
    if (await isLastWrite(path, contents)) return false;
    const isNew = (await readFile(path, 'utf8').catch(() => null)) !== contents;
    if (isNew) {
      await requireAddonDirectory(addonsPath);
      await requireAddonFile(path);
      await replaceFile(path, contents);
    }
    const { mtimeMs, size } = await stat(path);
    lastWrites.set(path, { contents, mtimeMs, size });
    return isNew;
  });
}
