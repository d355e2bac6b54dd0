import { readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';

const GAME_FOLDERS = ['World of Warcraft Forever', 'World of Warcraft'];
const DRIVE_LETTERS = [...'CDEFGHIJKLMNOPQRSTUVWXYZAB'];
const BOTTLES = [
  ['.local', 'share', 'bottles', 'bottles'],
  ['.var', 'app', 'com.usebottles.bottles', 'data', 'bottles', 'bottles'],
];
const STEAM_FOLDERS = [
  ['.local', 'share', 'Steam'],
  ['.steam', 'steam'],
  ['.var', 'app', 'com.valvesoftware.Steam', '.local', 'share', 'Steam'],
];

/** What decides where a game may be installed. */
export interface Computer {
  platform: NodeJS.Platform;
  env: NodeJS.ProcessEnv;
  home: string;
  /** The folder of all applications on macOS. */
  applications: string;
  /** The root folder of a Windows drive. */
  drive(letter: string): string;
}

export const thisComputer: Computer = {
  platform: process.platform,
  env: process.env,
  home: homedir(),
  applications: '/Applications',
  drive: (letter) => `${letter}:\\`,
};

/** Real folders only; a folder that can't be listed has none. */
async function childFolders(parent: string): Promise<string[]> {
  const entries = await readdir(parent, { withFileTypes: true }).catch(() => []);
  return entries.filter((entry) => entry.isDirectory()).map(({ name }) => join(parent, name));
}

async function winePrefixes({ env, home }: Computer): Promise<string[]> {
  const parents = [
    join(home, 'Games'),
    ...BOTTLES.map((folder) => join(home, ...folder)),
    join(home, 'Faugus'),
  ];
  const steam = STEAM_FOLDERS.map((folder) => join(home, ...folder, 'steamapps', 'compatdata'));
  const [prefixes, games] = await Promise.all([
    Promise.all(parents.map(childFolders)),
    Promise.all(steam.map(childFolders)),
  ]);
  return [
    env.WINEPREFIX || join(home, '.wine'),
    ...prefixes.flat(),
    ...games.flat().map((game) => join(game, 'pfx')),
  ];
}

function wineGameRoots(prefix: string): string[] {
  const drive = join(prefix, 'drive_c');
  return ['Program Files (x86)', 'Program Files', 'Games', ''].flatMap((folder) =>
    GAME_FOLDERS.map((game) => join(drive, folder, game)),
  );
}

async function installRoots(computer: Computer): Promise<string[]> {
  const { platform, home, applications, drive } = computer;
  if (platform === 'win32')
    return GAME_FOLDERS.flatMap((game) =>
      DRIVE_LETTERS.flatMap((letter) =>
        ['Program Files', 'Program Files (x86)', 'Games', ''].map((folder) =>
          join(drive(letter), folder, game),
        ),
      ),
    );
  if (platform === 'darwin')
    return [
      ...GAME_FOLDERS.map((game) => join(applications, game)),
      join(home, 'Applications', 'World of Warcraft'),
      join(home, 'Applications', 'World of Warcraft Forever'),
    ];
  if (platform === 'linux') return (await winePrefixes(computer)).flatMap(wineGameRoots);
  return [];
}

/** Every folder in which the game may be installed, the likeliest first. */
export async function candidateRoots(computer: Computer): Promise<string[]> {
  const chosen = computer.env.WOW_FOREVER_PATH;
  const roots = await installRoots(computer);
  return [...new Set(chosen ? [chosen, ...roots] : roots)];
}
