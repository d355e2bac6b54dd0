import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { recordedSystem } from '../../../tests/support/recorded-system';
import { linuxProcesses } from './process-list';
import {
  gameStillRunning,
  gamesSideBySide,
  robRunProcessMatch,
  runningApps,
  runningGame,
  warcraftForeverPresence,
} from './running-games';

vi.mock('electron', () => ({}));

let folder = '';
const children = new Set<ChildProcess>();

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'games-'));
});

afterEach(() => {
  for (const child of children) child.kill('SIGKILL');
  children.clear();
  rmSync(folder, { recursive: true, force: true });
  vi.unstubAllEnvs();
});

/** A process that looks like the program at `path`. */
async function play(path: string, uid?: number) {
  const script = 'console.log("up"); setInterval(() => {}, 1000)';
  const child = spawn(process.execPath, ['-e', script], {
    argv0: path,
    stdio: ['ignore', 'pipe', 'ignore'],
    uid,
  });
  children.add(child);
  await once(child.stdout, 'data');
  return child;
}

interface Listed {
  Id?: number;
  ProcessName?: unknown;
  Path?: string | null;
  MainWindowTitle?: string;
}

const windows = (processes: Listed[]) =>
  recordedSystem({ scripts: { 'Get-Process': JSON.stringify(processes) } });

test.runIf(process.platform === 'linux')(
  'a game that starts and ends on this machine is noticed',
  async () => {
    const game = await play(`Z:\\games\\${folder}\\aion2.EXE`);
    const found = await runningGame([]);
    expect(found).toMatchObject({ id: 'aion2', label: 'Aion 2', source: 'known' });
    expect(found?.pids).toContain(game.pid);
    const own = { id: null, label: 'Mine', pids: [game.pid ?? 0], source: 'custom' as const };
    expect(gameStillRunning(own)).toBe(true);
    game.kill('SIGKILL');
    await once(game, 'exit');
    expect(gameStillRunning(own)).toBe(false);
    expect(gameStillRunning({ ...own, pids: [...own.pids, process.pid] })).toBe(true);
  },
);

test.runIf(process.platform === 'linux' && process.getuid?.() === 0)(
  'nobody else on the machine plays the player’s games',
  async () => {
    const path = `${folder}/deep.exe`;
    await play(path, 65_534);
    const own = await play(path);
    const found = (await linuxProcesses()).filter((process) => process.path === path);
    expect(found.map(({ pid }) => pid)).toEqual([own.pid]);
  },
);

test('known games come before the player’s own, and those before what stores have installed', async () => {
  const library = join(folder, 'steamapps');
  mkdirSync(library);
  writeFileSync(
    join(library, 'appmanifest_7.acf'),
    '"AppState" { "installdir"  "HollowDeep"\n "name"\t\t"Hollow Deep" }',
  );
  // Whoever reads it waits for good.
  if (process.platform !== 'win32') execFileSync('mkfifo', [join(library, 'appmanifest_1.acf')]);
  const stored = { Id: 9, ProcessName: 'deep', Path: `${library}/common/HollowDeep/deep.exe` };
  const shipping = `${library}/common/HollowDeep/Binaries/Win64/deep-Win64-Shipping.exe`;
  const second = { Id: 12, ProcessName: 'deep-Win64-Shipping', Path: shipping };
  const other = { Id: 13, ProcessName: 'deep', Path: `${library}/common/HollowDeeper/deep.exe` };
  const tool = { Id: 8, ProcessName: 'vr', Path: `${library}/common/SteamVR/vr.exe` };
  const custom = { Id: 7, ProcessName: 'RIFT', Path: null };
  const known = [
    { Id: 30, ProcessName: 'aion2' },
    { Id: 4, ProcessName: 'AION2' },
    { ProcessName: 'AION2' },
  ];
  const games = [{ processName: 'rift.EXE', label: 'Rift' }];

  const find = (processes: Listed[]) => runningGame(games, windows(processes).system);
  expect(await find([tool, stored, custom, ...known])).toEqual({
    id: 'aion2',
    label: 'Aion 2',
    pids: [4, 30],
    source: 'known',
  });
  expect(await find([stored, custom])).toMatchObject({
    label: 'Rift',
    pids: [7],
    source: 'custom',
  });
  expect(await find([tool, stored, other, second])).toMatchObject({
    label: 'Hollow Deep',
    pids: [9, 12],
    source: 'library',
  });
  const steamPlay = ['SteamLinuxRuntime_sniper/wrap', 'Proton - Experimental/files/bin/wineserver'];
  const runners = steamPlay.map((path) => ({
    ProcessName: 'x',
    Path: `${library}/common/${path}`,
  }));
  expect(await find([...runners, stored])).toMatchObject({ label: 'Hollow Deep' });
  expect(await find([tool, { ProcessName: 5 }])).toBeNull();
});

test('of several games, all are known', async () => {
  const sideBySide = async (...games: Listed[]) => {
    await runningGame([], windows(games).system);
    return gamesSideBySide().map(({ label, pids }) => [label, ...pids]);
  };
  const wow = { Id: 9, ProcessName: 'Wow', Path: '/games/Wow.exe' };
  expect(await sideBySide({ Id: 7, ProcessName: 'AION2' }, wow)).toEqual([
    ['World of Warcraft', 9],
    ['Aion 2', 7],
  ]);
  const programs = ['Studio/studio', 'Hollow Deep/start', 'hollow deep/deep'].map((path, at) => ({
    Id: 20 + at,
    ProcessName: 'x',
    Path: `D:/Epic Games/${path}.exe`,
  }));
  expect(await sideBySide(...programs)).toEqual([
    ['Studio', 20],
    ['Hollow Deep', 21, 22],
  ]);
});

test('the simulated game runs as long as the environment names it', async () => {
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', ' aion 2 ');
  const game = { id: 'aion2', label: 'Aion 2', pids: [], source: 'simulated' } as const;
  expect(await runningGame([])).toEqual(game);
  expect(gameStillRunning({ ...game, pids: [] })).toBe(true);
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', '1');
  expect(await runningGame([])).toMatchObject({ id: null, label: 'Test game' });
  vi.stubEnv('BV_OVERLAY_FAKE_GAME', '');
  expect(gameStillRunning({ ...game, pids: [] })).toBe(false);
});

test('a WoW Forever client has a presence of its own and is not World of Warcraft', async () => {
  const client = join(folder, '_forever_');
  const flavour = (product: string) =>
    writeFileSync(join(client, '.flavor.info'), `Product Flavor!STRING:0\n${product}\n`);
  mkdirSync(client);
  const look = async (pid: number | undefined, path: string | null) => {
    const entry = `${pid} ${path}`;
    const system = recordedSystem({ platform: 'darwin', programs: { 'ps -xo': entry } }).system;
    return [(await runningGame([], system))?.id, warcraftForeverPresence()];
  };

  const program = join(client, 'World of Warcraft.app/Contents/MacOS/World of Warcraft');
  expect(await look(process.pid, program)).toEqual([undefined, 'running']);
  expect(await look(process.pid, join(client, 'Wow.exe'))).toEqual([undefined, 'running']);
  flavour('wow_classic');
  expect(await look(process.pid, join(client, 'Wow.exe'))).toEqual(['wow', 'closed']);
  flavour('wowf');
  expect(await look(process.pid, join(client, 'Wow.exe'))).toEqual([undefined, 'running']);
  writeFileSync(join(client, '.flavor.info'), 'nonsense');
  expect(await look(process.pid, join(client, 'Wow.exe'))).toEqual(['wow', 'unknown']);
});

test('a client without a path, and a failed look, leave the presence open', async () => {
  await runningGame([], windows([]).system);
  expect(warcraftForeverPresence()).toBe('closed');
  await runningGame([], windows([{ Id: 5, ProcessName: 'WowClassicB-arm64', Path: null }]).system);
  expect(warcraftForeverPresence()).toBe('unknown');
  await runningGame([], windows([]).system);
  const broken = recordedSystem({ scripts: { 'Get-Process': 'no JSON' } });
  await expect(runningGame([], broken.system)).rejects.toThrow();
  expect(warcraftForeverPresence()).toBe('unknown');
  const elsewhere = recordedSystem({ platform: 'freebsd' });
  await expect(runningGame([], elsewhere.system)).rejects.toThrow('unavailable on this platform');
});

test('the player chooses among programs with a window, games first', async () => {
  const { system, asked } = windows([
    { Id: 1, ProcessName: 'explorer', MainWindowTitle: 'Files' },
    { Id: 2, ProcessName: 'écho', MainWindowTitle: ' Écho ' },
    { Id: 3, ProcessName: 'note', MainWindowTitle: '' },
    { Id: 4, ProcessName: 'Drift', MainWindowTitle: 'Zzz' },
    { Id: 5, ProcessName: 'drift', Path: 'D:\\XboxGames\\Drift King\\Content\\drift.exe' },
  ]);
  expect(await runningApps(system)).toEqual([
    { processName: 'drift.exe', label: 'Drift King', likelyGame: true },
    { processName: 'écho.exe', label: 'Écho', likelyGame: false },
    { processName: 'note.exe', label: 'note', likelyGame: false },
  ]);
  // Without it, the console's code page would garble such names.
  expect(asked[0]).toContain('[Console]::OutputEncoding = [System.Text.Encoding]::UTF8');
});

test('on macOS the player chooses among applications', async () => {
  const programs = [
    '  1 /sbin/launchd',
    ' 20 /Applications/Rift.app/Contents/MacOS/rift',
    ' 21 /Applications/Rift.app/Contents/Helper.app/Contents/MacOS/Helper',
    ' 22 /System/Applications/Maps.app/Contents/MacOS/Maps',
    ' 23 /Applications/Brevane.app/Contents/MacOS/Brevane',
    'nonsense',
  ].join('\n');
  const { system } = recordedSystem({ platform: 'darwin', programs: { 'ps -xo': programs } });
  expect(await runningApps(system)).toEqual([
    { processName: 'rift', label: 'Rift', likelyGame: false },
  ]);
});

test.each([
  ['RobRun', 'rob_run'],
  ['rob_run', 'rob_run'],
  ['VUD ODO', 'rob_run'],
  ['RobRun-Win64-Shipping', 'rob_run'],
  ['RobRunner', 'unrecognized_exe'],
])('a window of %s.exe is %s', async (ProcessName, match) => {
  const { system } = windows([{ Id: 77, ProcessName }]);
  expect(await robRunProcessMatch(77, system)).toBe(match);
  expect(await robRunProcessMatch(78, system)).toBe('not_found');
  expect(await robRunProcessMatch(-1, system)).toBe('not_found');
});
