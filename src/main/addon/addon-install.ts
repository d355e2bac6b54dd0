import { existsSync } from 'node:fs';
import { cp, mkdir, mkdtemp, readdir, readFile, realpath, rename, rm } from 'node:fs/promises';
import { dirname, isAbsolute, join, relative, sep } from 'node:path';
import { whileHeld } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';
import type { AddonInstallResult, InstalledAddon } from '@/shared/addon/addon-install';
import { tocField } from './addon-data-folder';
import { pathDetails, requireAddonDirectory } from './addon-location';
import { inTurn } from './in-turn';

const ADDON = 'Brevane';
const TOC = 'Brevane.toc';
/** The game looks only at folders that hold a table of contents of their own name. */
const STAGING_PREFIX = '.brevane-';
const PREVIOUS = 'previous';

const NOT_INSTALLED: InstalledAddon = {
  installed: false,
  version: null,
  path: null,
  updatedFrom: null,
};

const oneInstall = inTurn();

export function failedInstall(error: string): AddonInstallResult {
  return { ok: false, installedPath: null, version: null, fileCount: 0, error };
}

/** Where the addon lies that ships with the app, or null in a build without it. */
export function resolveAddonSourcePath(appRoot: string, resourcesDir: string): string | null {
  const candidates = [
    process.env.BV_ADDON_SOURCE_PATH,
    join(appRoot, 'addons', 'wow-forever'),
    join(resourcesDir, 'addon'),
  ];
  const folders = candidates.flatMap((folder) => (folder ? [join(folder, ADDON), folder] : []));
  return folders.find((folder) => existsSync(join(folder, TOC))) ?? null;
}

async function readAddonVersion(folder: string): Promise<string | null> {
  const toc = await readFile(join(folder, TOC), 'utf8').catch(() => '');
  return tocField(toc, 'Version');
}

async function countLuaFiles(folder: string): Promise<number> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  return entries.filter((entry) => entry.isFile() && /\.(lua|toc)$/.test(entry.name)).length;
}

function isWithin(inner: string, outer: string) {
  const path = relative(outer, inner);
  return path !== '..' && !path.startsWith(`..${sep}`) && !isAbsolute(path);
}

async function requireOwnSource(sourceAddonDir: string, target: string) {
  const source = await realpath(sourceAddonDir);
  if (isWithin(source, target) || isWithin(target, source))
    throw new Error('The addon source overlaps its install folder.');
  return source;
}

/** A virus scanner looks at new files first, and Windows moves no folder in which one is open. */
function move(from: string, to: string) {
  return whileHeld(() => rename(from, to));
}

/** Puts the staged addon in the place of the installed one, or leaves that one where it was. */
async function swap(staging: string, target: string): Promise<void> {
  const previous = join(staging, PREVIOUS);
  const replaces = (await pathDetails(target)) !== null;
  if (replaces) await move(target, previous);
  try {
    await move(join(staging, ADDON), target);
  } catch (error) {
    if (replaces)
      await move(previous, target).catch(() => {
        throw new Error(`Couldn't restore the previous addon. It is saved in ${previous}.`);
      });
    throw error;
  }
}

async function clearStaging(staging: string, target: string): Promise<void> {
  // What could not be moved back is all that is left of the addon.
  if (existsSync(join(staging, PREVIOUS)) && !existsSync(target)) return;
  await rm(staging, { recursive: true, force: true }).catch((error) =>
    console.warn('[addon-install] could not remove staging folder', error),
  );
}

export async function replaceAddon(
  sourceAddonDir: string,
  addonsPath: string,
): Promise<AddonInstallResult> {
  const target = join(addonsPath, ADDON);
  let staging: string | null = null;
  try {
    await requireAddonDirectory(addonsPath);
    const source = await requireOwnSource(sourceAddonDir, target);
    await readFile(join(source, TOC));
    await mkdir(addonsPath, { recursive: true });
    await requireAddonDirectory(addonsPath);

    staging = await mkdtemp(join(addonsPath, STAGING_PREFIX));
    const staged = join(staging, ADDON);
    await cp(source, staged, { recursive: true });
    const fileCount = await countLuaFiles(staged);
    const version = await readAddonVersion(staged);
    await requireAddonDirectory(addonsPath);

    await swap(staging, target);
    return { ok: true, installedPath: target, version, fileCount, error: null };
  } catch (error) {
    return failedInstall((error as Error).message);
  } finally {
    if (staging) await clearStaging(staging, target);
  }
}

/** Installs the addon once no other installation is under way. */
export function installAddon(
  sourceAddonDir: string,
  addonsPath: string,
): Promise<AddonInstallResult> {
  return oneInstall(() => replaceAddon(sourceAddonDir, addonsPath));
}

/** The previous addon in a staging folder whose install stopped between moving it away and done. */
async function cutOffAddon(addonsPath: string): Promise<string | null> {
  const names = (await readdir(addonsPath).catch(unlessMissing)) ?? [];
  const staging = names
    .filter((name) => name.startsWith(STAGING_PREFIX))
    .map((name) => join(addonsPath, name))
    .find((folder) => existsSync(join(folder, ADDON)) && existsSync(join(folder, PREVIOUS)));
  return staging ? join(staging, PREVIOUS) : null;
}

/**
 * Brings back the addon that an install had moved away when the app or the computer stopped. An
 * install under way looks just the same, so this waits for it.
 */
function restoreCutOffInstall(addonsPath: string): Promise<void> {
  return oneInstall(async () => {
    const target = join(addonsPath, ADDON);
    const previous = await cutOffAddon(addonsPath);
    if (!previous || (await pathDetails(target))) return;
    await move(previous, target);
    await rm(dirname(previous), { recursive: true, force: true });
  }).catch((error) => console.warn('[addon-install] could not bring back the addon', error));
}

/** What is installed, after bringing it to the version that ships with the app. */
export async function installedAddon(
  addonsPath: string | null,
  sourceAddonDir: string | null,
): Promise<InstalledAddon> {
  if (!addonsPath) return NOT_INSTALLED;
  await requireAddonDirectory(addonsPath);
  const path = join(addonsPath, ADDON);
  if (!(await pathDetails(path))) await restoreCutOffInstall(addonsPath);
  if (!(await pathDetails(path))) return NOT_INSTALLED;

  const version = await readAddonVersion(path);
  const shipped = sourceAddonDir && (await readAddonVersion(sourceAddonDir));
  if (sourceAddonDir && shipped && shipped !== version) {
    const update = await installAddon(sourceAddonDir, addonsPath);
    if (update.ok) {
      console.info(`[addon-install] updated the addon from ${version ?? 'unknown'} to ${shipped}`);
      const updatedFrom = version ?? 'an unknown version';
      return { installed: true, version: update.version, path, updatedFrom };
    }
    console.warn(`[addon-install] update failed: ${update.error}`);
  }
  return { installed: true, version, path, updatedFrom: null };
}
