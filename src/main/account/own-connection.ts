import { readFile } from 'node:fs/promises';
import type { Socket } from 'node:net';

const inHex = (port = 0) => port.toString(16).toUpperCase().padStart(4, '0');

/**
 * Whether a program of the player's own has come to a port of 127.0.0.1. Linux keeps nobody else on
 * the machine from doing that, and shows him the address that a browser was opened with.
 */
export async function isOwnConnection({ localPort, remotePort }: Socket): Promise<boolean> {
  const tables = ['/proc/net/tcp', '/proc/net/tcp6'];
  const sockets = await Promise.all(tables.map((path) => readFile(path, 'utf8').catch(() => '')));
  // Other systems have no such tables.
  if (!sockets.some(Boolean)) return true;
  // Its end of the connection, ours, four columns that don't matter, and its user.
  const visitor = new RegExp(
    `0100007F:${inHex(remotePort)} \\w*0100007F:${inHex(localPort)}(?: +\\S+){4} +(\\d+)`,
  );
  return visitor.exec(sockets.join(''))?.[1] === String(process.getuid?.());
}
