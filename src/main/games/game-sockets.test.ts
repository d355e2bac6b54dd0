import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import { type RecordedAnswers, recordedSystem } from '../../../tests/support/recorded-system';
import { captureAddress } from './capture-address';
import { aion2GameDetection } from './game-detection';
import { aion2CaptureSockets } from './game-sockets';

vi.mock('electron', () => ({}));

// A zone such as %12 is cut off, and both spellings of a mapped address end as plain IPv4: the
// groups 102 and 304 split into the bytes 1, 2 and 3, 4.
test.each([
  ['fe80::1%12', 'fe80::1'],
  ['::FFFF:1.2.3.4', '1.2.3.4'],
  ['::ffff:0102:0304', '1.2.3.4'],
  ['2001:0db8:0000:0000:0000:0000:0000:0001', '2001:db8::1'],
  ['203.0.113.9', '203.0.113.9'],
  ['somewhere', null],
  ['', null],
])('the address %s is written %s', (address, written) => {
  expect(captureAddress(address)).toBe(written);
});

const children = new Set<ChildProcess>();

// Runs after a failed test too, so that a child with open sockets doesn't outlive it.
afterEach(() => {
  for (const child of children) child.kill('SIGKILL');
  children.clear();
});

test.runIf(process.platform === 'linux')(
  'the connections of a game on this machine are found',
  async () => {
    const server = createServer();
    server.listen(0, '127.0.0.1');
    await once(server, 'listening');
    const { port } = server.address() as AddressInfo;
    // Only passed as argv0: the process is Node, but it gives this Windows path as its own name,
    // the way the lookup needs to see it.
    const program = 'Z:\\steam\\steamapps\\common\\AION2 Live\\Aion2\\Binaries\\Win64\\AION2.exe';
    // Prints only once the TCP connection stands and the UDP port is bound, so both sockets exist
    // by the time the parent has read the line.
    const script = `
      const flow = require('net').connect(${port}, '127.0.0.1', () => {
        const socket = require('dgram').createSocket('udp6');
        socket.bind(0, () => console.log(JSON.stringify([flow.localPort, socket.address().port])));
      });`;
    const game = spawn(process.execPath, ['-e', script], {
      argv0: program,
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    children.add(game);
    const [localPort, udpPort] = JSON.parse(String((await once(game.stdout, 'data'))[0]));

    const sources: string[] = [];
    const sockets = await aion2CaptureSockets((source) => sources.push(source));
    expect(sources).toEqual(['native']);
    expect(sockets?.gamePids).toContain(game.pid);
    expect(sockets?.udpPorts).toContain(udpPort);
    expect(sockets?.tcpFlows).toContainEqual({
      localAddress: '127.0.0.1',
      localPort,
      remoteAddress: '127.0.0.1',
      remotePort: port,
    });

    const detection = await aion2GameDetection();
    expect(detection).toMatchObject({ game: 'running', launcher: 'steam' });
    expect(detection.connections.endpoints).toContainEqual({ address: '127.0.0.1', port });
    server.close();
  },
);

const GAME = '"AION2.exe","4242","Console","1","9,000 K"\r\n';
/**
 * Only 50000 and 50001 should come through. The others are a closing connection, one of process 17
 * and one that pairs an IPv4 address with an IPv6 one. The first two stand in reverse, so the
 * expected order also proves the sorting.
 */
const TCP = [
  '',
  '  Proto  Local Address          Foreign Address        State           PID',
  '  TCP    192.168.1.5:50001      203.0.113.9:443        HERGESTELLT     4242',
  '  TCP    192.168.1.5:50000      203.0.113.9:443        ESTABLISHED     4242',
  '  TCP    192.168.1.5:50002      203.0.113.9:443        TIME_WAIT       4242',
  '  TCP    192.168.1.5:50003      203.0.113.9:443        ESTABLISHED     17',
  '  TCP    192.168.1.5:50004      [2001:db8::1]:443      ESTABLISHED     4242',
].join('\r\n');
/**
 * Port 6000 is bound for both address families and must be listed once; 6001 belongs to another
 * process.
 */
const UDP = [
  '  UDP    0.0.0.0:6000           *:*                                    4242',
  '  UDP    [::]:6000              *:*                                    4242',
  '  UDP    0.0.0.0:6001           *:*                                    17',
].join('\r\n');
const FALLBACK = JSON.stringify({
  pids: [4242],
  tcp: [
    { LocalAddress: '::ffff:10.0.0.2', LocalPort: 1, RemoteAddress: '10.0.0.3', RemotePort: 2 },
    { LocalAddress: null },
  ],
  udp: [7],
});

// Each row gives the answers, the source that should be reported and the local ports. An empty
// list means that no game runs, undefined that nobody could tell. In the translated case the
// programs do answer, but a known game without a single readable connection has to lead to the
// script.
test.each<[string, RecordedAnswers, string, number[] | undefined]>([
  [
    'the programs made for it',
    { programs: { tasklist: GAME, 'p tcp': TCP, 'p udp': UDP } },
    'native',
    [50000, 50001],
  ],
  [
    'a script when the states are in another language',
    {
      programs: {
        tasklist: GAME,
        'p tcp': TCP.replaceAll(/ESTAB\w+|HERG\w+/g, 'NAWIĄZANO'),
        'p udp': UDP,
      },
      scripts: { 'Get-NetTCPConnection': FALLBACK },
    },
    'powershell',
    [1],
  ],
  [
    'a script when the programs fail',
    { scripts: { 'Get-NetTCPConnection': FALLBACK } },
    'powershell',
    [1],
  ],
  [
    'nothing but the programs while no game runs',
    { programs: { tasklist: 'INFO: No tasks are running.' } },
    'native',
    [],
  ],
  ['nothing that works', {}, 'none', undefined],
  ['nothing on macOS', { platform: 'darwin' }, 'none', undefined],
])('Windows is asked through %s', async (_, answers, source, ports) => {
  const sources: string[] = [];
  const { system } = recordedSystem(answers);
  const sockets = await aion2CaptureSockets((used) => sources.push(used), system);
  expect(sources).toEqual([source]);
  expect(sockets?.tcpFlows.map(({ localPort }) => localPort)).toEqual(ports);
  expect(sockets?.gamePids).toEqual(ports?.length ? [4242] : ports);
  // Left out for the script, whose recorded UDP port is 7.
  if (source === 'native' && ports?.length) expect(sockets?.udpPorts).toEqual([6000]);
});

// The limit is 20: the twentieth connection is still listed without a mark, and the twenty-first
// only sets truncated.
test.each([
  [0, 'none', 0, false],
  [20, 'found', 20, false],
  [21, 'found', 20, true],
])('of %i connections the window hears of %s', async (count, state, listed, truncated) => {
  // Different ports keep the rows distinct, so the count can't shrink because two are alike.
  const rows = Array.from({ length: count }, (_, index) => ({
    RemoteAddress: '203.0.113.9',
    RemotePort: index + 1,
  }));
  const { system } = recordedSystem({
    scripts: {
      'Get-Process': '[{"Id":4242,"ProcessName":"AION2","Path":"C:\\\\Aion2\\\\AION2.exe"}]',
      'Get-NetTCPConnection': count ? JSON.stringify(rows) : '',
    },
  });
  const { connections, ...rest } = await aion2GameDetection(system);
  expect(connections).toMatchObject({ state, truncated });
  expect(connections.endpoints).toHaveLength(listed);
  expect(rest).toEqual({
    game: 'running',
    launcher: 'unknown',
    service: 'unknown',
    serverRegion: null,
  });
});

// Three degrees of not knowing: the game runs but its connections can't be read, the processes can
// be listed but hold no game, and nothing answers at all.
test('detection says what it could not look at', async () => {
  const game = { 'Get-Process': '[{"Id":4242,"ProcessName":"AION2"}]' };
  const without = await aion2GameDetection(recordedSystem({ scripts: game }).system);
  expect(without).toMatchObject({ game: 'running', connections: { state: 'unavailable' } });
  const quiet = await aion2GameDetection(recordedSystem({ scripts: { 'Get-P': '' } }).system);
  expect(quiet).toMatchObject({ game: 'not-running', connections: { state: 'not-checked' } });
  const broken = await aion2GameDetection(recordedSystem({}).system);
  expect(broken).toMatchObject({ game: 'unavailable', connections: { state: 'unavailable' } });
});
