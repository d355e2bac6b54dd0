import { windowsLibrary, windowsOnly } from '@/main/system/windows-library';
import type { TcpFlow } from '@/shared/capture/aion2-collector-protocol';

type Handle = number;

/** What is called in the system's libraries. Lists are filled by the call. */
export interface Kernel32 {
  CreateToolhelp32Snapshot(what: number, processId: number): Handle;
  Process32FirstW(snapshot: Handle, entry: Uint8Array): number;
  Process32NextW(snapshot: Handle, entry: Uint8Array): number;
  OpenProcess(access: number, inherit: number, processId: number): Handle;
  /** The length counts characters. */
  QueryFullProcessImageNameW(
    process: Handle,
    flags: number,
    path: Uint8Array,
    length: Uint32Array,
  ): number;
  CloseHandle(handle: Handle): number;
}

type ReadTable = (
  table: Uint8Array | null,
  size: Uint32Array,
  sorted: number,
  family: number,
  kind: number,
  reserved: number,
) => number;

export interface IpHelper {
  GetExtendedTcpTable: ReadTable;
  GetExtendedUdpTable: ReadTable;
}

export interface WindowsTables {
  /** Every program that runs. */
  processes(): { pid: number; name: string }[];
  /** Where a process was started from; null when Windows keeps it to itself. */
  programPath(processId: number): string | null;
  /** The established connections of some processes, and the ports where they hear of datagrams. */
  sockets(processIds: readonly number[]): { tcp: TcpFlow[]; udp: number[] };
}

const SNAPSHOT_OF_PROCESSES = 2;
/** All that it takes to ask for the path, also of a game that runs as administrator. */
const QUERY_LIMITED_INFORMATION = 0x1000;
const MAX_PATH_CHARACTERS = 4096;

/** PROCESSENTRY32W, as 64-bit programs know it. */
const ENTRY = { bytes: 568, processId: 8, name: 44 };

const AF_INET = 2;
const AF_INET6 = 23;
const TCP_CONNECTIONS_WITH_OWNER = 4;
const UDP_WITH_OWNER = 1;
const ESTABLISHED = 5;
const BUFFER_TOO_SMALL = 122;
const READ_ATTEMPTS = 5;

function textAt(bytes: Buffer, start: number) {
  const text = bytes.toString('utf16le', start);
  const end = text.indexOf('\0');
  return end < 0 ? text : text.slice(0, end);
}

function programPath(kernel32: Kernel32, processId: number) {
  const process = kernel32.OpenProcess(QUERY_LIMITED_INFORMATION, 0, processId);
  if (!process) return null;
  try {
    const path = Buffer.alloc(MAX_PATH_CHARACTERS * 2);
    const length = new Uint32Array([MAX_PATH_CHARACTERS]);
    const found = kernel32.QueryFullProcessImageNameW(process, 0, path, length);
    return found ? textAt(path, 0) || null : null;
  } finally {
    kernel32.CloseHandle(process);
  }
}

function listProcesses(kernel32: Kernel32) {
  const snapshot = kernel32.CreateToolhelp32Snapshot(SNAPSHOT_OF_PROCESSES, 0);
  if (snapshot === -1) throw new Error('Windows lists no processes.');
  try {
    const entry = Buffer.alloc(ENTRY.bytes);
    entry.writeUInt32LE(ENTRY.bytes, 0);
    const found: { pid: number; name: string }[] = [];
    let more = kernel32.Process32FirstW(snapshot, entry);
    while (more) {
      found.push({ pid: entry.readUInt32LE(ENTRY.processId), name: textAt(entry, ENTRY.name) });
      more = kernel32.Process32NextW(snapshot, entry);
    }
    return found;
  } finally {
    kernel32.CloseHandle(snapshot);
  }
}

/** The rows of a table, which begins with their number. */
function rows(read: ReadTable, family: number, kind: number, rowBytes: number): Buffer[] {
  const size = new Uint32Array([0]);
  let table: Buffer | null = null;
  for (let attempt = 0; attempt < READ_ATTEMPTS; attempt += 1) {
    const failure = read(table, size, 0, family, kind, 0);
    if (failure === 0 && table) {
      const bytes = table;
      return Array.from({ length: bytes.readUInt32LE(0) }, (_, row) =>
        bytes.subarray(4 + row * rowBytes, 4 + (row + 1) * rowBytes),
      );
    }
    if (failure !== 0 && failure !== BUFFER_TOO_SMALL) break;
    // It may have grown by the next call.
    table = Buffer.alloc((size[0] ?? 0) + 16 * rowBytes);
    size[0] = table.length;
  }
  throw new Error('Windows lists no connections.');
}

const ipv4 = (row: Buffer, at: number) => row.subarray(at, at + 4).join('.');

function ipv6(row: Buffer, at: number) {
  const groups = Array.from({ length: 8 }, (_, group) => row.readUInt16BE(at + group * 2));
  return groups.map((group) => group.toString(16)).join(':');
}

/** Where the fields of a row lie, for each kind of address. */
const TCP = [
  { family: AF_INET, bytes: 24, state: 0, owner: 20, local: 4, remote: 12, address: ipv4 },
  { family: AF_INET6, bytes: 56, state: 48, owner: 52, local: 0, remote: 24, address: ipv6 },
].map((row) => {
  // Behind an address of the newer kind stands the card that it belongs to.
  const port = row.family === AF_INET ? 4 : 20;
  return { ...row, localPort: row.local + port, remotePort: row.remote + port };
});
const UDP = [
  { family: AF_INET, bytes: 12, port: 4, owner: 8 },
  { family: AF_INET6, bytes: 28, port: 20, owner: 24 },
];

export function windowsTables(kernel32: Kernel32, ipHelper: IpHelper): WindowsTables {
  return {
    processes: () => listProcesses(kernel32),
    programPath: (processId) => programPath(kernel32, processId),
    sockets(processIds) {
      const ofGame = (owner: number) => (row: Buffer) =>
        processIds.includes(row.readUInt32LE(owner));
      const tcp = TCP.flatMap((field) =>
        rows(ipHelper.GetExtendedTcpTable, field.family, TCP_CONNECTIONS_WITH_OWNER, field.bytes)
          .filter(ofGame(field.owner))
          // Ports have their first byte first, unlike all other numbers.
          .filter((row) => row.readUInt32LE(field.state) === ESTABLISHED)
          .map((row) => ({
            localAddress: field.address(row, field.local),
            localPort: row.readUInt16BE(field.localPort),
            remoteAddress: field.address(row, field.remote),
            remotePort: row.readUInt16BE(field.remotePort),
          })),
      );
      const udp = UDP.flatMap((field) =>
        rows(ipHelper.GetExtendedUdpTable, field.family, UDP_WITH_OWNER, field.bytes)
          .filter(ofGame(field.owner))
          .map((row) => row.readUInt16BE(field.port)),
      );
      return { tcp, udp };
    },
  };
}

const boundTables = windowsOnly(() => {
  const table: [result: string, args: string[]] = [
    'uint32_t',
    ['uint8_t *', 'uint32_t *', 'int32_t', 'uint32_t', 'int32_t', 'uint32_t'],
  ];
  const kernel32 = windowsLibrary<Kernel32>('kernel32.dll', {
    CreateToolhelp32Snapshot: ['intptr_t', ['uint32_t', 'uint32_t']],
    Process32FirstW: ['int32_t', ['intptr_t', 'uint8_t *']],
    Process32NextW: ['int32_t', ['intptr_t', 'uint8_t *']],
    OpenProcess: ['intptr_t', ['uint32_t', 'int32_t', 'uint32_t']],
    QueryFullProcessImageNameW: ['int32_t', ['intptr_t', 'uint32_t', 'uint8_t *', 'uint32_t *']],
    CloseHandle: ['int32_t', ['intptr_t']],
  });
  const ipHelper = windowsLibrary<IpHelper>('iphlpapi.dll', {
    GetExtendedTcpTable: table,
    GetExtendedUdpTable: table,
  });
  return windowsTables(kernel32, ipHelper);
}, '[games] Windows can only be asked through its programs');

/** Null where Windows can only be asked through its programs. */
export const systemTables = () => (process.arch === 'ia32' ? null : boundTables());
