import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { aion2Replay } from './aion2-replay';
import { captureSockets, type GameDetection } from './capture-sockets';

const FLOW = {
  localAddress: '192.0.2.10',
  localPort: 51_734,
  remoteAddress: '198.51.100.20',
  remotePort: 13_328,
};
const DETECTION: GameDetection = {
  game: 'running',
  launcher: 'steam',
  service: 'global-candidate',
  serverRegion: null,
  connections: { state: 'found' },
};

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test('notes a listing when it changed, or once a minute', async () => {
  const listed = { gamePids: [7], tcpFlows: [FLOW], udpPorts: [9] };
  let sockets = listed;
  const log = vi.fn();
  const list = captureSockets({
    recorded: null,
    async list(reportSource) {
      reportSource('native');
      return sockets;
    },
    detectGame: async () => DETECTION,
    log,
  });
  const listings = () => log.mock.calls.filter(([event]) => event === 'socket-listing').length;

  expect([await list(), await list()]).toEqual([listed, listed]);
  expect(log.mock.calls).toEqual([
    ['socket-listing', { pids: 1, tcpFlows: 1, udpPorts: 1, source: 'native', durationMs: 0 }],
    [
      'game-detection',
      expect.objectContaining({ game: 'running', launcher: 'steam', connectionState: 'found' }),
    ],
  ]);
  sockets = { ...listed, gamePids: [8] };
  await list();
  expect(listings()).toBe(2);
  vi.advanceTimersByTime(59_999);
  await list();
  expect(listings()).toBe(2);
  vi.advanceTimersByTime(1);
  await list();
  expect(listings()).toBe(3);
});

test('a look that fails says nothing about the game for a minute', async () => {
  const playing = { gamePids: [7], tcpFlows: [FLOW], udpPorts: [] };
  let listed: typeof playing | null = playing;
  const list = captureSockets({
    recorded: null,
    list: async () => listed,
    detectGame: async () => DETECTION,
    log() {},
  });
  await list();
  listed = null;
  vi.advanceTimersByTime(59_999);
  expect(await list()).toEqual(playing);
  vi.advanceTimersByTime(1);
  expect(await list()).toEqual({ gamePids: [], tcpFlows: [], udpPorts: [] });
  listed = playing;
  await list();
  listed = { ...playing, gamePids: [] };
  expect(await list()).toEqual(listed);
});

function fixture(contents: unknown) {
  const path = join(mkdtempSync(join(tmpdir(), 'replay-')), 'replay.json');
  writeFileSync(path, JSON.stringify(contents));
  return path;
}

test('a replay stands for a running game in a development build alone', () => {
  const path = fixture({ flow: FLOW });
  const allowed = { packaged: false, authenticated: true };
  vi.stubEnv('BV_AION2_REPLAY', path);
  expect(aion2Replay(allowed)).toMatchObject({
    sockets: { gamePids: [process.pid], tcpFlows: [FLOW], udpPorts: [] },
    npcapStatus: { service: 'running' },
  });
  for (const [address, permission] of [
    [path, { packaged: true, authenticated: true }],
    [path, { packaged: false }],
    ['replay.json', allowed],
  ] as const) {
    vi.stubEnv('BV_AION2_REPLAY', address);
    expect(aion2Replay(permission)).toBeNull();
    expect(process.env.BV_AION2_REPLAY).toBeUndefined();
  }
});

test.each([
  [{}, 'the fixture has no flow'],
  [{ flow: { ...FLOW, localPort: '1' } }, 'the fixture flow is incomplete'],
])('a replay without a whole connection stops the start: %o', (contents, sentence) => {
  vi.stubEnv('BV_AION2_REPLAY', fixture(contents));
  expect(() => aion2Replay({ packaged: false, authenticated: true })).toThrow(sentence);
});
