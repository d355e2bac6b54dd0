import { readdir, readFile, readlink } from 'node:fs/promises';
import { join } from 'node:path';
import type { TcpFlow } from '@/shared/capture/aion2-collector-protocol';
import { captureAddress } from './capture-address';
import type { GameSystem } from './game-system';

const MAX_PROCESS_SOCKETS = 4096;
const TCP_ESTABLISHED = '01';

/** The numbers under which the kernel's tables list the sockets that a process has open. */
async function socketsOf(folder: string) {
  const files = (await readdir(folder)).slice(0, MAX_PROCESS_SOCKETS);
  const targets = await Promise.all(
    files.map((file) => readlink(join(folder, file)).catch(() => '')),
  );
  return targets.flatMap((target) => /^socket:\[(\d+)\]$/.exec(target)?.[1] ?? []);
}

/** The columns of a kernel table by socket number. */
async function tableRows(path: string) {
  const table = await readFile(path, 'utf8').catch(() => '');
  return table.split('\n').flatMap((line) => {
    const columns = line.trim().split(/\s+/);
    const [slot = '', local = '', remote = '', state = ''] = columns;
    const inode = columns[9] ?? '';
    return /^\d+:$/.test(slot) && /^[1-9]\d*$/.test(inode) ? [{ local, remote, state, inode }] : [];
  });
}

/** The kernel writes an address as words of 32 bits, each with its last byte first. */
function addressText(hex: string) {
  const words = hex.match(/../g) ?? [];
  const bytes = words.map((_, index) => words[(index & ~3) + 3 - (index & 3)] ?? '');
  if (bytes.length === 4) return bytes.map((byte) => Number.parseInt(byte, 16)).join('.');
  const groups = bytes.flatMap((byte, index) => (index % 2 ? [] : `${byte}${bytes[index + 1]}`));
  return captureAddress(groups.join(':'));
}

function endpoint(text: string) {
  const [, hex, port] = /^([\da-f]{8}|[\da-f]{32}):([\da-f]+)$/i.exec(text) ?? [];
  const address = hex && addressText(hex);
  return address && port ? { address, port: Number.parseInt(port, 16) } : null;
}

async function tcpFlows(path: string) {
  const flows = new Map<string, TcpFlow>();
  for (const row of await tableRows(path)) {
    const local = endpoint(row.local);
    const remote = endpoint(row.remote);
    if (row.state !== TCP_ESTABLISHED || !local?.port || !remote?.port) continue;
    flows.set(row.inode, {
      localAddress: local.address,
      localPort: local.port,
      remoteAddress: remote.address,
      remotePort: remote.port,
    });
  }
  return [...flows];
}

async function udpPorts(path: string) {
  const ports = (await tableRows(path)).map(({ local, inode }): [string, number] => [
    inode,
    Number.parseInt(local.slice(local.lastIndexOf(':') + 1), 16),
  ]);
  return [...new Map(ports.filter(([, port]) => port > 0))];
}

/** The open connections of some processes. Fails when none of them lets us look. */
export async function linuxGameSockets(ids: readonly number[], { processFolder }: GameSystem) {
  const lists = await Promise.all(
    ids.map((id) => socketsOf(join(processFolder, String(id), 'fd')).catch(() => null)),
  );
  if (ids.length > 0 && lists.every((list) => list === null))
    throw new Error("The game's open files could not be read.");
  const own = new Set(lists.flatMap((list) => list ?? []));

  const table = (name: string) => join(processFolder, 'net', name);
  const [tcp, udp] = await Promise.all([
    Promise.all(['tcp', 'tcp6'].map((name) => tcpFlows(table(name)))),
    Promise.all(['udp', 'udp6'].map((name) => udpPorts(table(name)))),
  ]);
  const ofGame = <Value>(sockets: [string, Value][][]) =>
    sockets.flat().flatMap(([inode, value]) => (own.has(inode) ? [value] : []));
  return { tcp: ofGame(tcp), udp: ofGame(udp) };
}
