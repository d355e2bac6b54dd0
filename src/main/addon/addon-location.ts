import { mkdirSync } from 'node:fs';
import { lstat, readdir, readFile, realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, normalize } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import { unlessMissing } from '@/main/system/unless-missing';
import { type AddonInstallLocation, MISSING_INSTALL } from '@/shared/addon/addon-location';
import { answeredWithin } from '@/shared/answer-deadline';
import { elapsed } from '@/shared/clock';
import { forgiving, maybe, named, text, where } from '@/shared/readers';
import { type Computer, candidateRoots, thisComputer } from './addon-folder-search';

const DETECTION_CACHE_MS = 60_000;
/** So long a virus scanner may look at the player's choice. */
const HELD_MS = 30_000;
const MAX_FLAVOUR_BYTES = 4096;
const FOREVER_PRODUCTS = ['wowf', 'wow_classic_beta'];
const BETA_FOLDER = '_classic_beta_';

/** The folders of the WoW Forever clients inside the game's install folder. */
export const FOREVER_CLIENT_FOLDERS = ['_forever_', BETA_FOLDER];

const BETA_EXECUTABLES = [
  'wowb.exe',
  'wowb-arm64.exe',
  'wowclassicb.exe',
  'wowclassicb-arm64.exe',
  'world of warcraft beta.app',
  'world of warcraft classic beta.app',
];
const WOW_EXECUTABLES = [
  'wow.exe',
  'wow-arm64.exe',
  'wowclassic.exe',
  'wowclassic-arm64.exe',
  'world of warcraft.app',
  'world of warcraft classic.app',
  'wowclassic.app',
  ...BETA_EXECUTABLES,
];

const UNIDENTIFIED =
  "Couldn't identify this game client. Choose a complete WoW Forever installation.";

let computer = thisComputer;
let selection: ReturnType<typeof clientSelection> | null = null;
let automaticInstall: AddonInstallLocation | null = null;
/** Shared by all who ask while it runs. */
let automaticSearch: Promise<void> | null = null;
let lastScan = 0;

/** The client that the user chose, in this or an earlier run. */
function clientSelection(path: string) {
  const file = keptFile(
    () => path,
    named('chosen game folder', forgiving({ clientPath: maybe(where(text, isAbsolute)) })),
    { replaceable: true },
  );
  return {
    /** Null when none was chosen, undefined while nobody can tell. */
    client: () => file.known()?.clientPath,
    /** Once somebody can tell, or after a while in which nobody could. */
    settled: () =>
      answeredWithin(new Promise((known) => file.whenKnown(known)), HELD_MS).catch(() => {}),
    choose(clientPath: string | null) {
      mkdirSync(dirname(path), { recursive: true });
      file.commit(() => ({ clientPath }));
    },
  };
}

/** Remembers the folder that the user chose in an earlier run. */
export function initializeAddonLocation(path: string, searched: Computer = thisComputer): void {
  computer = searched;
  selection = clientSelection(path);
  automaticInstall = null;
  automaticSearch = null;
  lastScan = 0;
}

/** The status of the path itself, links not followed. */
export function pathDetails(path: string) {
  return lstat(path).catch(unlessMissing);
}

async function safeDirectory(path: string) {
  return (await pathDetails(path))?.isDirectory() ?? true;
}

/**
 * Where a folder lies in another one. Linux keeps two apart that differ only in the case of their
 * letters, but the game there finds just one of them: a second would hide the addons in the first.
 */
export async function folderIn(parent: string, name: string): Promise<string> {
  const path = join(parent, name);
  if (await pathDetails(path)) return path;
  const names = (await readdir(parent).catch(unlessMissing)) ?? [];
  return join(parent, names.find((made) => made.toLowerCase() === name.toLowerCase()) ?? name);
}

export function isForeverProduct(product: string | null | undefined): boolean {
  return FOREVER_PRODUCTS.includes(product ?? '');
}

/** What a client folder says it is: undefined if it says nothing, null if that can't be read. */
export async function clientProduct(client: string): Promise<string | null | undefined> {
  const path = join(client, '.flavor.info');
  const details = await pathDetails(path);
  if (!details) return undefined;
  if (!details.isFile() || details.size > MAX_FLAVOUR_BYTES) return null;
  const [title, product] = (await readFile(path, 'utf8')).trim().split(/\r?\n/);
  return (title === 'Product Flavor!STRING:0' && product?.trim()) || null;
}

async function gameExecutables(client: string) {
  const entries = await readdir(client, { withFileTypes: true });
  return entries
    .filter((entry) =>
      entry.name.toLowerCase().endsWith('.app') ? entry.isDirectory() : entry.isFile(),
    )
    .map((entry) => entry.name.toLowerCase())
    .filter((name) => WOW_EXECUTABLES.includes(name));
}

async function requireClientLocation(client: string): Promise<AddonInstallLocation> {
  if (!(await pathDetails(client))?.isDirectory())
    throw new Error('This game folder is unavailable or uses a folder link.');

  const executables = await gameExecutables(client);
  if (executables.length === 0)
    throw new Error("Couldn't find the game executable. Choose the WoW Forever game folder.");

  const product = await clientProduct(client);
  if (product === null) throw new Error(UNIDENTIFIED);
  if (product !== undefined && !isForeverProduct(product))
    throw new Error("This game client isn't WoW Forever. Choose its game or AddOns folder.");
  // The beta client comes without a word about itself.
  const isBeta =
    basename(client).toLowerCase() === BETA_FOLDER &&
    executables.some((name) => BETA_EXECUTABLES.includes(name));
  if (product === undefined && !isBeta) throw new Error(UNIDENTIFIED);

  let addonsPath = client;
  for (const name of ['Interface', 'AddOns']) {
    addonsPath = await folderIn(addonsPath, name);
    if (!(await safeDirectory(addonsPath)))
      throw new Error(
        "Interface or AddOns isn't an ordinary folder or uses a folder link. Choose an unlinked game folder.",
      );
  }
  return { found: true, path: client, addonsPath };
}

function clientLocation(client: string): Promise<AddonInstallLocation | null> {
  return requireClientLocation(client).catch(() => null);
}

/** The client folder that a folder inside it stands for, or null. */
function clientAround(folder: string): string | null {
  const name = basename(folder).toLowerCase();
  const parent = dirname(folder);
  if (name === 'addons' && basename(parent).toLowerCase() === 'interface') return dirname(parent);
  if (name === 'interface') return parent;
  return name.endsWith('.app') && WOW_EXECUTABLES.includes(name) ? parent : null;
}

async function resolveClient(folder: string): Promise<AddonInstallLocation> {
  const client = clientAround(folder);
  const resolved = await realpath(client ?? folder);
  if (client) return requireClientLocation(resolved);

  let failure: unknown;
  for (const name of FOREVER_CLIENT_FOLDERS) {
    const inside = join(resolved, name);
    if (!(await pathDetails(inside))) continue;
    try {
      return await requireClientLocation(inside);
    } catch (error) {
      failure ??= error;
    }
  }
  if (failure) throw failure;
  return requireClientLocation(resolved);
}

function systemErrorText(code: string) {
  if (code === 'EACCES' || code === 'EPERM')
    return "Brevane doesn't have permission to access this folder. Check its permissions and try again.";
  if (code === 'ENOENT' || code === 'ENOTDIR')
    return 'This folder is unavailable. Reconnect the drive or choose another game folder.';
  return "Couldn't read this folder. Check the drive and try again.";
}

/** The client that a folder belongs to or holds; fails with a sentence for the user. */
export async function requireAddonLocation(folder: string): Promise<AddonInstallLocation> {
  if (!isAbsolute(folder))
    throw new Error('Choose your WoW Forever game folder, Interface, or AddOns folder.');
  try {
    return await resolveClient(normalize(folder));
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    throw code ? new Error(systemErrorText(code), { cause: error }) : error;
  }
}

function addonLocation(folder: string): Promise<AddonInstallLocation | null> {
  return requireAddonLocation(folder).catch(() => null);
}

async function findAddonInstall(): Promise<AddonInstallLocation> {
  for (const root of await candidateRoots(computer)) {
    const install = await addonLocation(root);
    if (install) return install;
  }
  return MISSING_INSTALL;
}

async function search() {
  try {
    automaticInstall = await findAddonInstall();
    lastScan = Date.now();
  } finally {
    automaticSearch = null;
  }
}

async function stillThere(client: string | null | undefined): Promise<AddonInstallLocation> {
  return (client && (await clientLocation(client))) || MISSING_INSTALL;
}

/**
 * The client that the user chose, else one in the usual places. Looking through those is put off
 * for a minute after the last time, unless a refresh asks for it.
 */
export async function detectAddonInstall(refresh = false): Promise<AddonInstallLocation> {
  // Pages ask for it once, at the start, and would go on without the game.
  if (refresh) await selection?.settled();
  const selected = selection ? selection.client() : null;
  // Whoever may have chosen one must not get another.
  if (selected !== null) return stillThere(selected);
  if (!refresh) {
    const known = await stillThere(automaticInstall?.path);
    if (known.found) return known;
  }
  if (refresh || elapsed(lastScan) >= DETECTION_CACHE_MS) {
    automaticSearch ??= search();
    await automaticSearch;
  }
  return stillThere(selection?.client() ?? automaticInstall?.path);
}

/** Works with the client that the user chose from now on. */
export async function saveAddonLocation(folder: string): Promise<AddonInstallLocation> {
  const install = await requireAddonLocation(folder);
  if (!selection)
    throw new Error('Folder settings are unavailable. Restart the app and try again.');
  try {
    selection.choose(install.path);
  } catch (error) {
    throw new Error("Couldn't remember this folder. Try again.", { cause: error });
  }
  return install;
}

/**
 * Refuses a folder that is no longer the addon folder of a client, or in which a link stands where
 * the app is about to write. To be asked before every write.
 */
export async function requireAddonDirectory(addonsPath: string): Promise<void> {
  const install = await addonLocation(addonsPath);
  const safe =
    install?.addonsPath === normalize(addonsPath) &&
    (await safeDirectory(join(addonsPath, 'Brevane'))) &&
    (await safeDirectory(join(addonsPath, 'BrevaneData')));
  if (!safe)
    throw new Error(
      'This addon folder is unavailable or uses a folder link. Choose your game folder again.',
    );
}

/** Refuses a file whose contents also belong to a place outside the addon folder. */
export async function requireAddonFile(path: string): Promise<void> {
  const details = await pathDetails(path);
  if (details && (!details.isFile() || details.nlink !== 1))
    throw new Error('The addon data file uses a link. Repair the addon and try again.');
}
