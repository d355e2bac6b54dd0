/*
 * Gathers the game's process ids, TCP flows and UDP ports and brings them into one form that the
 * capture can compare. The system's own listing is asked first; on Windows a PowerShell script
 * steps in when that fails or shows a running game without TCP flows. Whichever listing wins is
 * then cut to the limit, cleaned of unusable entries and sorted.
 */
import { isIP } from 'node:net';
import type { Asked } from '@/main/system/steady';
import type { CaptureSockets, TcpFlow } from '@/shared/capture/aion2-collector-protocol';
import { captureAddress } from './capture-address';
import { type GameSystem, thisSystem } from './game-system';
import { linuxGameSockets } from './linux-sockets';
import { linuxProcesses, processIds } from './process-list';
import {
  GAME_PROCESS_NAME,
  gameSocketsViaPowerShell,
  isPort,
  MAX_GAME_ENDPOINTS,
  type SocketListing,
  windowsGameIds,
  windowsGameSockets,
} from './windows-sockets';

async function nativeListing(system: GameSystem): Promise<SocketListing> {
  const windows = system.platform === 'win32';
  const pids = windows
    ? await windowsGameIds(system)
    : (await linuxProcesses(system))
        .filter(({ name }) => name.toLowerCase() === GAME_PROCESS_NAME)
        .map(({ pid }) => pid);
  // Without a game the sockets are not asked for, and the empty lists count as a full answer.
  if (pids.length === 0) return { pids, tcp: [], udp: [] };
  if (windows) return windowsGameSockets(pids, system);
  return { pids, ...(await linuxGameSockets(pids, system)) };
}

async function listSockets(
  system: GameSystem,
): Promise<{ listing: Asked<SocketListing>; source: string }> {
  const native = await nativeListing(system).catch(() => null);
  // The programs may print the state of a connection in a language that nobody here knows.
  const misread = !system.tables() && native?.tcp.length === 0 && native.pids.length > 0;
  const missesFlows = !native || misread;
  if (system.platform === 'win32' && missesFlows) {
    const listing = await gameSocketsViaPowerShell(system).catch(() => null);
    if (listing) return { listing, source: 'powershell' };
  }
  // Also reached when the script failed after a listing without flows; the process ids and UDP
  // ports in it are still of use.
  return { listing: native, source: native ? 'native' : 'none' };
}

/**
 * Gives one flow or none, for flatMap. An address that can't be read has family 0 and is dropped,
 * as is a pair of IPv4 and IPv6.
 */
function captureFlow(flow: TcpFlow): TcpFlow[] {
  const localAddress = captureAddress(flow.localAddress) ?? '';
  const remoteAddress = captureAddress(flow.remoteAddress) ?? '';
  const family = isIP(localAddress);
  if (!family || isIP(remoteAddress) !== family) return [];
  if (!isPort(flow.localPort) || !isPort(flow.remotePort)) return [];
  return [{ ...flow, localAddress, remoteAddress }];
}

/**
 * Keeps the result independent of the order in which the system happened to list the flows.
 */
function inOrder(one: TcpFlow, other: TcpFlow) {
  return (
    one.localAddress.localeCompare(other.localAddress) ||
    one.localPort - other.localPort ||
    one.remoteAddress.localeCompare(other.remoteAddress) ||
    one.remotePort - other.remotePort
  );
}

/** Where Aion 2 talks to its servers: all that the capture may listen to. */
export async function aion2CaptureSockets(
  reportSource?: (source: string) => void,
  system: GameSystem = thisSystem,
): Promise<Asked<CaptureSockets>> {
  const supported = system.platform === 'win32' || system.platform === 'linux';
  const { listing, source } = supported
    ? await listSockets(system)
    : { listing: null, source: 'none' };
  reportSource?.(source);
  // Null says that nobody could look, which differs from empty lists, where no game was found.
  if (!listing) return null;
  return {
    gamePids: processIds(listing.pids),
    tcpFlows: listing.tcp.slice(0, MAX_GAME_ENDPOINTS).flatMap(captureFlow).sort(inOrder),
    udpPorts: [...new Set(listing.udp.filter(isPort))].slice(0, MAX_GAME_ENDPOINTS),
  };
}
