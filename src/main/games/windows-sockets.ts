import { isIP } from 'node:net';
import type { TcpFlow } from '@/shared/capture/aion2-collector-protocol';
import { list, made, maybe, named, number, only, record, text, where } from '@/shared/readers';
import { isWholeBetween } from '@/shared/value-rules';
import { captureAddress } from './capture-address';
import { askPowershell, asList, fromTables, type GameSystem } from './game-system';
import { processIds } from './process-list';

export const MAX_GAME_ENDPOINTS = 20;
export const GAME_PROCESS_NAME = 'aion2.exe';

/** Windows prints the state of a connection in its own language. */
const ESTABLISHED_STATES = [
  'ESTABLISHED',
  'HERGESTELLT',
  'ESTABLECIDO',
  'ESTABELECIDO',
  'ÉTABLI',
  'УСТАНОВЛЕНО',
];

const KIB = 1024;
const MIB = 1024 * KIB;

/** What one way of looking found, as it stands. */
export interface SocketListing {
  pids: number[];
  tcp: TcpFlow[];
  udp: number[];
}

export const isPort = (value: unknown): value is number => isWholeBetween(value, 1, 65535);

export async function windowsGameIds(system: GameSystem): Promise<number[]> {
  const listed = fromTables(system, (tables) => tables.processes());
  if (listed) {
    const own = listed.filter(({ name }) => name.toLowerCase() === GAME_PROCESS_NAME);
    return processIds(own.map(({ pid }) => pid));
  }
  const filter = `IMAGENAME eq ${GAME_PROCESS_NAME}`;
  const args = ['/FI', filter, '/FO', 'CSV', '/NH'];
  const printed = await system.run('tasklist.exe', args, 64 * KIB);
  return printed.split('\n').flatMap((line) => {
    const [, name, id] = /^"([^"]*)","(\d+)"/.exec(line.trim()) ?? [];
    return name?.toLowerCase() === GAME_PROCESS_NAME ? processIds([Number(id)]) : [];
  });
}

function endpointParts(text: string) {
  const [, address, port] = /^(.+):(\d+)$/.exec(text) ?? [];
  const plain = address?.replace(/^\[(.*)\]$/, '$1');
  if (!plain || !captureAddress(plain) || !isPort(Number(port))) return null;
  return { address: plain, port: Number(port) };
}

function tcpFlow(fields: string[], ids: ReadonlySet<string>): TcpFlow[] {
  const [protocol, local = '', remote = '', state = '', owner = ''] = fields;
  if (fields.length !== 5 || protocol !== 'TCP' || !ids.has(owner)) return [];
  if (!ESTABLISHED_STATES.includes(state.toUpperCase())) return [];
  const [from, to] = [endpointParts(local), endpointParts(remote)];
  if (!from || !to) return [];
  return [
    {
      localAddress: from.address,
      localPort: from.port,
      remoteAddress: to.address,
      remotePort: to.port,
    },
  ];
}

function udpPort(fields: string[], ids: ReadonlySet<string>): number[] {
  const [protocol, local = '', , owner = ''] = fields;
  if (fields.length !== 4 || protocol !== 'UDP' || !ids.has(owner)) return [];
  const endpoint = endpointParts(local);
  return endpoint ? [endpoint.port] : [];
}

export async function windowsGameSockets(
  pids: number[],
  system: GameSystem,
): Promise<SocketListing> {
  const found = fromTables(system, (tables) => tables.sockets(pids));
  if (found) {
    const tcp = found.tcp.slice(0, MAX_GAME_ENDPOINTS + 1);
    return { pids, tcp, udp: found.udp.slice(0, MAX_GAME_ENDPOINTS) };
  }
  const ids = new Set(pids.map(String));
  const listed = async (protocol: string) => {
    const printed = await system.run('netstat.exe', ['-a', '-n', '-o', '-p', protocol], 4 * MIB);
    return printed.split('\n').map((line) => line.trim().split(/\s+/));
  };
  const [tcp, udp] = await Promise.all([listed('tcp'), listed('udp')]);
  return {
    pids,
    tcp: tcp.flatMap((fields) => tcpFlow(fields, ids)).slice(0, MAX_GAME_ENDPOINTS + 1),
    udp: udp.flatMap((fields) => udpPort(fields, ids)).slice(0, MAX_GAME_ENDPOINTS),
  };
}

const FIRST_CONNECTIONS = `Select-Object -First ${MAX_GAME_ENDPOINTS + 1}`;

/** Slower than the programs made for it, but the same in every language. */
const LIST_SOCKETS = [
  '$ids = @(Get-Process -Name aion2 -ErrorAction SilentlyContinue | ForEach-Object { $_.Id })',
  '$tcp = @()',
  '$udp = @()',
  `if ($ids.Count -gt 0) { $tcp = @(Get-NetTCPConnection -State Established -ErrorAction Stop | Where-Object { $ids -contains $_.OwningProcess } | ${FIRST_CONNECTIONS} LocalAddress, LocalPort, RemoteAddress, RemotePort)`,
  `$udp = @(Get-NetUDPEndpoint -ErrorAction SilentlyContinue | Where-Object { $ids -contains $_.OwningProcess } | Select-Object -First ${MAX_GAME_ENDPOINTS} | ForEach-Object { $_.LocalPort }) }`,
  '[PSCustomObject]@{ pids = $ids; tcp = $tcp; udp = $udp } | ConvertTo-Json -Compress -Depth 3',
].join('; ');

const flow = made(
  record({ LocalAddress: text, LocalPort: number, RemoteAddress: text, RemotePort: number }),
  (listed): TcpFlow => ({
    localAddress: listed.LocalAddress,
    localPort: listed.LocalPort,
    remoteAddress: listed.RemoteAddress,
    remotePort: listed.RemotePort,
  }),
);
const listing = record({
  pids: made(list(number), processIds),
  tcp: list(flow),
  udp: list(number),
});
const readListing = maybe(named('sockets', listing));

export async function gameSocketsViaPowerShell(system: GameSystem): Promise<SocketListing | null> {
  return readListing(await askPowershell(system, LIST_SOCKETS, MIB));
}

const endpoint = made(
  record({ RemoteAddress: where(text, (address) => isIP(address) > 0), RemotePort: only(isPort) }),
  ({ RemoteAddress: address, RemotePort: port }) => ({ address, port }),
);
const readEndpoints = named('endpoints', list(endpoint));

/** The far ends of the connections of some processes, and how many there were at first sight. */
export async function windowsGameEndpoints(ids: readonly number[], system: GameSystem) {
  const script = [
    `$ids = @(${ids.join(', ')})`,
    `Get-NetTCPConnection -State Established -ErrorAction Stop | Where-Object { $ids -contains $_.OwningProcess } | ${FIRST_CONNECTIONS} RemoteAddress, RemotePort | ConvertTo-Json -Compress`,
  ].join('; ');
  const rows = asList(await askPowershell(system, script, MIB));
  return { endpoints: readEndpoints(rows), seen: rows.length };
}
