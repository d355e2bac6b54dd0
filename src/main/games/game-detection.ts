/*
 * Finds running game clients by process name and reports their launcher and remote endpoints. A
 * failed socket lookup costs only the connections, while a failed process listing makes the whole
 * answer unavailable. Each platform has its own lookup, and both yield endpoints with a count of
 * what was seen.
 */
import type { Aion2GameDetection, GameConnections } from '@/shared/capture/aion2-game-detection';
import { type GameSystem, thisSystem } from './game-system';
import { linuxGameSockets } from './linux-sockets';
import { forwardSlashes, processIds, runningProcesses } from './process-list';
import { GAME_PROCESS_NAME, MAX_GAME_ENDPOINTS, windowsGameEndpoints } from './windows-sockets';

/**
 * Expects forward slashes and exactly one folder, of whatever name, between common and aion2, so
 * "steamapps/common/AION2 Live/Aion2/Binaries/Win64/AION2.exe" matches.
 */
const STEAM_CLIENT = /(?:^|\/)steamapps\/common\/[^/]+\/aion2\/binaries\/win64\/aion2\.exe$/i;

const noConnections = (state: GameConnections['state']): GameConnections => ({
  endpoints: [],
  state,
  truncated: false,
});

async function endpointsOf(ids: readonly number[], system: GameSystem) {
  if (system.platform === 'win32') return windowsGameEndpoints(ids, system);
  const { tcp } = await linuxGameSockets(ids, system);
  const endpoints = tcp.map((flow) => ({ address: flow.remoteAddress, port: flow.remotePort }));
  return { endpoints, seen: tcp.length };
}

async function connectionsOf(ids: readonly number[], system: GameSystem): Promise<GameConnections> {
  try {
    // The count is kept apart from the list because the list is cut: with a limit of 20, 21
    // connections give 20 endpoints and truncated set.
    const { endpoints, seen } = await endpointsOf(ids, system);
    return {
      endpoints: endpoints.slice(0, MAX_GAME_ENDPOINTS),
      state: endpoints.length > 0 ? 'found' : 'none',
      truncated: seen > MAX_GAME_ENDPOINTS,
    };
  } catch {
    return noConnections('unavailable');
  }
}

async function detect(system: GameSystem): Promise<Aion2GameDetection> {
  const clients = (await runningProcesses(false, undefined, system)).filter(
    ({ name }) => name.toLowerCase() === GAME_PROCESS_NAME,
  );
  const fromSteam = clients.some(({ path }) => STEAM_CLIENT.test(forwardSlashes(path ?? '')));
  const ids = processIds(clients.map(({ pid }) => pid));
  // A client whose id can't be used still counts as running, with its connections unavailable;
  // not-checked means that there was no client to look at.
  const withoutIds = noConnections(clients.length > 0 ? 'unavailable' : 'not-checked');
  return {
    connections: ids.length > 0 ? await connectionsOf(ids, system) : withoutIds,
    game: clients.length > 0 ? 'running' : 'not-running',
    launcher: fromSteam ? 'steam' : 'unknown',
    service: fromSteam ? 'global-candidate' : 'unknown',
    serverRegion: null,
  };
}

/** Looks for the player's Aion 2 on this machine. Never fails. */
export async function aion2GameDetection(
  system: GameSystem = thisSystem,
): Promise<Aion2GameDetection> {
  const unavailable: Aion2GameDetection = {
    connections: noConnections('unavailable'),
    game: 'unavailable',
    launcher: 'unknown',
    service: 'unknown',
    serverRegion: null,
  };
  if (system.platform !== 'win32' && system.platform !== 'linux') return unavailable;
  // Reached when the processes can't be listed, as connectionsOf deals with its own failures.
  return detect(system).catch(() => unavailable);
}
