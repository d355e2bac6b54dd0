import { posix, win32 } from 'node:path';
import {
  clientProduct,
  FOREVER_CLIENT_FOLDERS,
  isForeverProduct,
} from '@/main/addon/addon-location';
import {
  type CustomGame,
  type GamePresence,
  KNOWN_GAMES,
  type KnownGameId,
  type RunningApp,
} from '@/shared/overlay/overlay';
import { type GameSystem, thisSystem } from './game-system';
import {
  forwardSlashes,
  type ProcessEntry,
  processIds,
  processRunning,
  runningProcesses,
} from './process-list';
import { libraryGame } from './store-library';

export interface RunningGame {
  id: KnownGameId | null;
  label: string;
  /** In ascending order; a simulated game has none. */
  pids: number[];
  source: 'known' | 'custom' | 'library' | 'simulated';
}

/** Programs of Windows itself that own a window, and our own. */
const WINDOWS_SHELL = new Set([
  'explorer.exe',
  'applicationframehost.exe',
  'textinputhost.exe',
  'systemsettings.exe',
  'shellexperiencehost.exe',
  'searchhost.exe',
  'startmenuexperiencehost.exe',
  'lockapp.exe',
  'brevane.exe',
]);
const MAC_SYSTEM_PREFIXES = ['/System/', '/Library/', '/usr/', '/sbin/', '/bin/'];
const MAC_APP_BINARY = /(?:^|\/)([^/]+)\.app\/Contents\/MacOS\/[^/]+$/;

const WARCRAFT_PROCESS_NAME =
  /^(?:wow(?:classic)?b?(?:-arm64)?\.exe|world of warcraft(?: classic)?(?: beta)?|wowclassic)$/i;
const ROB_RUN_EXECUTABLE = /^(?:rob[ _-]?run|vud odo)(?:[-_]win64[-_]shipping)?\.exe$/i;

const forever = {
  processIds: [] as number[],
  /** The last look couldn't tell whether a client runs. */
  uncertain: true,
};

/** Those that ran at the last look: the known games, else the player's own, else those of stores. */
let sideBySide: readonly RunningGame[] = [];

const sameText = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** A game that the environment asks to be treated as running, for working on the overlay. */
function simulatedGame(): RunningGame | null {
  const name = process.env.BV_OVERLAY_FAKE_GAME?.trim();
  if (!name) return null;
  const known = KNOWN_GAMES.find(({ label }) => sameText(label, name));
  const label = known?.label ?? (name === '1' ? 'Test game' : name);
  return { id: known?.id ?? null, label, pids: [], source: 'simulated' };
}

async function isForeverClient(program: string, { platform }: GameSystem) {
  const path = forwardSlashes(program);
  const bundle = /^(.*\/)?[^/]+\.app\/contents\/macos\/[^/]+$/i.exec(path);
  const folder = posix.dirname(bundle ? `${bundle[1] ?? ''}bundle` : path);
  const namedForever = FOREVER_CLIENT_FOLDERS.includes(posix.basename(folder).toLowerCase());
  if (!(platform === 'win32' ? win32 : posix).isAbsolute(folder)) return namedForever;
  try {
    const product = await clientProduct(folder);
    if (product === undefined) return namedForever;
    return product === null ? 'unknown' : isForeverProduct(product);
  } catch {
    return namedForever || 'unknown';
  }
}

async function foreverProcesses(processes: readonly ProcessEntry[], system: GameSystem) {
  let uncertain = false;
  const found: number[] = [];
  for (const { name, path, pid } of processes) {
    if (!WARCRAFT_PROCESS_NAME.test(name)) continue;
    const answer = path === null ? 'unknown' : await isForeverClient(path, system);
    if (answer === false) continue;
    const [id] = processIds([pid]);
    if (answer === 'unknown' || id === undefined) uncertain = true;
    else found.push(id);
  }
  return { processIds: processIds(found), uncertain };
}

function customGames(processes: readonly ProcessEntry[], games: readonly CustomGame[]) {
  return games.flatMap(({ processName, label }): RunningGame[] => {
    const own = processes.filter(({ name }) => sameText(name, processName));
    const pids = processIds(own.map(({ pid }) => pid));
    return own.length > 0 ? [{ id: null, label, pids, source: 'custom' }] : [];
  });
}

function knownGames(processes: readonly ProcessEntry[]) {
  return KNOWN_GAMES.flatMap(({ id, label, processNames }): RunningGame[] => {
    const own = processes.filter(({ name }) => processNames.some((known) => sameText(known, name)));
    const pids = processIds(own.map(({ pid }) => pid));
    return own.length > 0 ? [{ id, label, pids, source: 'known' }] : [];
  });
}

/** Many games are started by a small program of their own, which has no window. */
async function libraryGames(processes: readonly ProcessEntry[]) {
  const games = new Map<string, { label: string; ids: (number | null)[] }>();
  for (const { path, pid } of processes) {
    const match = await libraryGame(path);
    if (!match) continue;
    const folder = match.folder.toLowerCase();
    const game = games.get(folder) ?? { label: match.label, ids: [] };
    game.ids.push(pid);
    games.set(folder, game);
  }
  return [...games.values()].map(({ label, ids }): RunningGame => {
    return { id: null, label, pids: processIds(ids), source: 'library' };
  });
}

/** The game that counts first of those that run now. Fails where nobody can tell. */
export async function runningGame(
  ownGames: readonly CustomGame[],
  system: GameSystem = thisSystem,
): Promise<RunningGame | null> {
  const simulated = simulatedGame();
  if (simulated) return simulated;

  let processes: ProcessEntry[];
  try {
    if (!['win32', 'darwin', 'linux'].includes(system.platform))
      throw new Error('Game process detection is unavailable on this platform.');
    processes = await runningProcesses(false, undefined, system);
    Object.assign(forever, await foreverProcesses(processes, system));
  } catch (error) {
    forever.uncertain = true;
    throw error;
  }
  // WoW Forever has its own presence and never counts as World of Warcraft.
  const clients = new Set<number | null>(forever.processIds);
  processes = processes.filter(({ pid }) => !clients.has(pid));

  let games = knownGames(processes);
  if (games.length === 0) games = customGames(processes, ownGames);
  if (games.length === 0) games = await libraryGames(processes);
  sideBySide = games;
  return games[0] ?? null;
}

/** Whether a game found earlier still runs; costs next to nothing. */
export function gameStillRunning({ source, pids }: RunningGame): boolean {
  return source === 'simulated' ? simulatedGame() !== null : pids.some(processRunning);
}

/** Who has several games open turns from one to the other. */
export const gamesSideBySide = () => sideBySide;

export function warcraftForeverRunning(): boolean {
  return forever.processIds.some(processRunning);
}

/** As the last look for games left it; only an ended client is noticed at once. */
export function warcraftForeverPresence(): GamePresence['warcraftForever'] {
  if (warcraftForeverRunning()) return 'running';
  return forever.uncertain ? 'unknown' : 'closed';
}

const ownProgram = forwardSlashes(process.execPath);
const ownBundles = ['Brevane', MAC_APP_BINARY.exec(ownProgram)?.[1]];

async function offeredApp(
  { name, path, windowTitle }: ProcessEntry,
  { platform }: GameSystem,
): Promise<RunningApp | null> {
  const game = await libraryGame(path);
  if (platform === 'win32') {
    if (WINDOWS_SHELL.has(name.toLowerCase()) || sameText(name, posix.basename(ownProgram)))
      return null;
    const label = game?.label ?? windowTitle ?? name.replace(/\.exe$/i, '');
    return { processName: name, label, likelyGame: game !== null };
  }
  if (game) return { processName: name, label: game.label, likelyGame: true };

  const program = path ?? '';
  const bundle = MAC_APP_BINARY.exec(program)?.[1];
  const isPartOfAnother = program.split('.app/').length > 2;
  if (!bundle || isPartOfAnother || ownBundles.includes(bundle)) return null;
  if (MAC_SYSTEM_PREFIXES.some((prefix) => program.startsWith(prefix))) return null;
  return { processName: name, label: bundle, likelyGame: false };
}

/** The programs that the player may want to add as games, likely ones first. */
export async function runningApps(system: GameSystem = thisSystem): Promise<RunningApp[]> {
  const apps = new Map<string, RunningApp>();
  for (const entry of await runningProcesses(true, undefined, system)) {
    const offer = await offeredApp(entry, system);
    if (!offer) continue;
    const key = offer.processName.toLowerCase();
    const kept = apps.get(key);
    if (!kept || (offer.likelyGame && !kept.likelyGame)) apps.set(key, offer);
  }
  return [...apps.values()].sort(
    (one, other) =>
      Number(other.likelyGame) - Number(one.likelyGame) || one.label.localeCompare(other.label),
  );
}

/** Whether the process of a window is the game VUD ODO. */
export async function robRunProcessMatch(
  processId: number,
  system: GameSystem = thisSystem,
): Promise<'rob_run' | 'unrecognized_exe' | 'not_found'> {
  if (system.platform !== 'win32' || processIds([processId]).length === 0) return 'not_found';
  const processes = await runningProcesses(false, processId, system);
  const found = processes.find(({ pid }) => pid === processId);
  if (!found) return 'not_found';
  return ROB_RUN_EXECUTABLE.test(found.name) ? 'rob_run' : 'unrecognized_exe';
}
