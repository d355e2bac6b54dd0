import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';

/** What the start gave as --name=value. */
export const argument = (name: string) =>
  process.argv.find((value) => value.startsWith(`--${name}=`))?.slice(name.length + 3);

/** The package that the main script belongs to, or that was started by its folder. */
function findPackage() {
  for (let folder = resolve(process.argv[1] ?? '.'); ; folder = dirname(folder)) {
    const file = join(folder, 'package.json');
    if (existsSync(file)) {
      const { name, productName, version } = JSON.parse(readFileSync(file, 'utf8')) as {
        name?: string;
        productName?: string;
        version?: string;
      };
      return { folder, name: name ?? 'app', productName, version: version ?? '0.0.0' };
    }
    if (folder === dirname(folder)) {
      return { folder: process.cwd(), name: 'app', productName: undefined, version: '0.0.0' };
    }
  }
}

export const appPackage = findPackage();
export const appName = { value: appPackage.productName ?? appPackage.name };

function appDataFolder() {
  if (process.platform === 'win32') {
    return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  }
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
}

const chosen = new Map<string, string>();

/** Folders can be missing: Windows forgets those that were moved to a place that is gone. */
const noPath = (name: string) => new Error(`Failed to get '${name}' path`);

export function getPath(name: string): string {
  const set = chosen.get(name);
  if (set) return set;
  if (process.env.BV_SHELL_NO_PATH?.split(',').includes(name)) throw noPath(name);
  const home = homedir();
  switch (name) {
    case 'home':
      return home;
    case 'appData':
      return appDataFolder();
    case 'userData':
      return resolve(argument('user-data-dir') ?? join(getPath('appData'), appName.value));
    case 'sessionData':
      return getPath('userData');
    case 'logs':
      return join(getPath('userData'), 'logs');
    case 'crashDumps':
      return join(getPath('userData'), 'Crashpad');
    case 'temp':
      return tmpdir();
    case 'exe':
      return process.execPath;
    case 'module':
      return process.execPath;
    case 'videos':
      return join(home, process.platform === 'darwin' ? 'Movies' : 'Videos');
    case 'desktop':
    case 'documents':
    case 'downloads':
    case 'music':
    case 'pictures':
      return join(home, `${name[0]?.toUpperCase()}${name.slice(1)}`);
  }
  throw noPath(name);
}

export function setPath(name: string, path: string) {
  getPath(name);
  mkdirSync(path, { recursive: true });
  chosen.set(name, path);
}

/** The browser keeps what pages store below the app's own data. */
export const browserProfile = () => join(getPath('sessionData'), 'Chromium');

/** Where the data most likely lies, before the app had the chance to choose the folder itself. */
export const likelyUserData = () =>
  resolve(argument('user-data-dir') ?? join(getPath('appData'), appPackage.name));
