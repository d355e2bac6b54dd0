import { expect, test, vi } from 'vitest';
import { recordedSystem } from '../../../tests/support/recorded-system';
import { aion2CaptureSockets } from './game-sockets';
import { runningGame } from './running-games';
import { type IpHelper, type Kernel32, windowsTables } from './windows-tables';

vi.mock('electron', () => ({}));

const PROGRAMS = [
  { pid: 4, name: 'System', path: null },
  { pid: 17, name: 'Übung.exe', path: 'C:\\Tools\\Übung.exe' },
  { pid: 4242, name: 'AION2.exe', path: 'C:\\Games\\Aion2\\AION2.exe' },
];

/** Fills in what the caller handed over, as Windows does. */
function kernel(): Kernel32 {
  let next = 0;
  const open = new Set<number>();
  function fill(_snapshot: number, entry: Uint8Array) {
    const program = PROGRAMS[next++];
    if (!program) return 0;
    const bytes = Buffer.from(entry.buffer, entry.byteOffset, entry.length);
    expect(bytes.readUInt32LE(0)).toBe(568);
    bytes.writeUInt32LE(program.pid, 8);
    bytes.write(`${program.name}\0`, 44, 'utf16le');
    return 1;
  }
  return {
    CreateToolhelp32Snapshot: () => 1,
    Process32FirstW: fill,
    Process32NextW: fill,
    OpenProcess(_access, _inherit, pid) {
      if (pid === 4) return 0;
      open.add(pid);
      return pid;
    },
    QueryFullProcessImageNameW(process, _flags, path, length) {
      const { path: text } = PROGRAMS.find(({ pid }) => pid === process)!;
      Buffer.from(path.buffer, path.byteOffset, path.length).write(`${text}\0`, 0, 'utf16le');
      length[0] = text!.length;
      return 1;
    },
    CloseHandle: (handle) => Number(open.delete(handle)),
  };
}

/** A table as Windows lays it out: its rows' numbers, four bytes each, but the addresses and ports. */
const port = (number: number) => [number >> 8, number & 255, 0, 0];
const number = (value: number) => [value & 255, (value >> 8) & 255, 0, 0];
const SIX = [0x20, 1, 0x0d, 0xb8, ...Array(11).fill(0), 7];

const TABLES: Record<string, number[][]> = {
  'tcp 2': [
    [...number(5), 10, 0, 0, 2, ...port(50_001), 203, 0, 113, 9, ...port(443), ...number(4242)],
    [...number(8), 10, 0, 0, 2, ...port(50_002), 203, 0, 113, 9, ...port(443), ...number(4242)],
    [...number(5), 10, 0, 0, 2, ...port(50_003), 203, 0, 113, 9, ...port(443), ...number(17)],
  ],
  'tcp 23': [
    [
      ...[...SIX, ...number(3), ...port(50_004), ...SIX, ...number(0), ...port(7777)],
      ...[...number(5), ...number(4242)],
    ],
  ],
  'udp 2': [[0, 0, 0, 0, ...port(6000), ...number(4242)]],
  'udp 23': [[...SIX, ...number(0), ...port(6001), ...number(17)]],
};

function ipHelper(): IpHelper {
  const read =
    (protocol: string): IpHelper['GetExtendedTcpTable'] =>
    (table, size, _sorted, family) => {
      const rows = TABLES[`${protocol} ${family}`]!;
      const bytes = [...number(rows.length), ...rows.flat()];
      const room = size[0]!;
      size[0] = bytes.length;
      if (!table || room < bytes.length) return 122;
      table.set(bytes);
      return 0;
    };
  return { GetExtendedTcpTable: read('tcp'), GetExtendedUdpTable: read('udp') };
}

test('Windows tells of the game and its connections without starting a program', async () => {
  const { system, asked } = recordedSystem({ tables: windowsTables(kernel(), ipHelper()) });
  expect(await runningGame([], system)).toMatchObject({ id: 'aion2', pids: [4242] });

  system.tables = () => windowsTables(kernel(), ipHelper());
  expect(await aion2CaptureSockets(undefined, system)).toEqual({
    gamePids: [4242],
    tcpFlows: [
      {
        localAddress: '10.0.0.2',
        localPort: 50_001,
        remoteAddress: '203.0.113.9',
        remotePort: 443,
      },
      {
        localAddress: '2001:db8::7',
        localPort: 50_004,
        remoteAddress: '2001:db8::7',
        remotePort: 7777,
      },
    ],
    udpPorts: [6000],
  });
  expect(asked).toEqual([]);
  expect(system.tables()!.processes()).toEqual(PROGRAMS.map(({ pid, name }) => ({ pid, name })));
});

test('what Windows itself does not tell, its programs are asked for', async () => {
  const failing = {
    ...windowsTables(kernel(), ipHelper()),
    processes() {
      throw new Error('access denied');
    },
  };
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const scripts = { 'Get-Process': '[{"Id":7,"ProcessName":"AION2"}]' };
  const { system } = recordedSystem({ tables: failing, scripts });
  expect(await runningGame([], system)).toMatchObject({ id: 'aion2', pids: [7] });
});
