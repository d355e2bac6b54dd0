import { forwardSlashes } from './process-list';
import { steamLibraryNames } from './steam-library';

/** A game's folder lies right below these folders of its store. */
const LIBRARY_FOLDERS = {
  Steam: /\/steamapps\/common\/([^/]+)\//i,
  Epic: /\/epic games\/([^/]+)\//i,
  GOG: /\/gog galaxy\/games\/([^/]+)\//i,
  Riot: /\/riot games\/([^/]+)\//i,
  Ubisoft: /\/ubisoft game launcher\/games\/([^/]+)\//i,
  EA: /\/ea games\/([^/]+)\//i,
  Xbox: /\/xboxgames\/([^/]+)\//i,
};

const STEAM_LIBRARY = '/steamapps';

/** Tools that stores keep among the games. */
const NOT_GAMES = new Set([
  'riot client',
  'launcher',
  'steamworks shared',
  'steamvr',
  'epic online services',
  'directx',
  'redist',
  'wallpaper_engine',
  'wallpaper engine',
  'soundpad',
  'lossless scaling',
  'fpsmonitor',
  'playtime',
]);
/** What Steam runs games from Windows with on Linux. */
const STEAM_PLAY = /^(?:proton |steamlinuxruntime)/i;

export interface LibraryMatch {
  label: string;
  /** The game's own folder, where all its programs lie. */
  folder: string;
  library: keyof typeof LIBRARY_FOLDERS;
}

/** The game that a program belongs to, if it lies in the library of a store. */
export async function libraryGame(path: string | null): Promise<LibraryMatch | null> {
  const program = forwardSlashes(path ?? '');
  for (const [library, pattern] of Object.entries(LIBRARY_FOLDERS)) {
    const found = pattern.exec(program);
    const folder = found?.[1];
    if (!found || !folder) continue;
    if (NOT_GAMES.has(folder.toLowerCase()) || STEAM_PLAY.test(folder)) continue;
    const match = {
      label: folder,
      folder: program.slice(0, found.index + found[0].length),
      library: library as LibraryMatch['library'],
    };
    if (library !== 'Steam') return match;
    const names = await steamLibraryNames(program.slice(0, found.index + STEAM_LIBRARY.length));
    return { ...match, label: names.get(folder.toLowerCase()) ?? folder };
  }
  return null;
}
