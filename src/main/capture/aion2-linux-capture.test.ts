import { spawnSync } from 'node:child_process';
import {
  chmodSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { sha256 } from '@/main/system/sha256';
import {
  CAPTURE_HELPER,
  exitCode,
  type GrantMachine,
  grantScript,
  installLinuxCaptureAccess,
  linuxCaptureAllowed,
  linuxCaptureStatus,
} from './aion2-linux-capture';

let folder = '';
let helper = '';
const publish = vi.fn();

beforeEach(() => {
  publish.mockClear();
  folder = mkdtempSync(join(tmpdir(), 'linux-capture-'));
  helper = join(folder, 'shipped');
  writeFileSync(helper, 'helper');
  return () => rmSync(folder, { recursive: true });
});

test.each([
  [0, 'running'],
  [3, 'missing'],
  [1, 'stopped'],
  [-1, 'stopped'],
])('a check that ends with %i means %s', async (code, service) => {
  const status = await linuxCaptureStatus(helper, async () => code);
  expect(status).toMatchObject({ service, adminOnly: null });
  expect(linuxCaptureAllowed()).toBe(code === 0);
});

test('a check that a busy machine breaks off takes nothing back', async () => {
  await linuxCaptureStatus(helper, async () => 0);
  expect((await linuxCaptureStatus(helper, async () => -1)).service).toBe('unavailable');
  expect(linuxCaptureAllowed()).toBe(true);
});

test('nothing runs when no helper is installed', async () => {
  const check = vi.fn(async () => 0);
  expect((await linuxCaptureStatus(join(folder, 'gone'), check)).service).toBe('missing');
  expect([check.mock.calls.length, linuxCaptureAllowed()]).toEqual([0, false]);
});

test('programs that end in any way have an exit code', async () => {
  const run = (script: string, timeout = 5000) => exitCode('/bin/sh', ['-c', script], timeout);
  expect(await Promise.all([run('exit 0'), run('exit 126'), run('sleep 5', 50)])).toEqual([
    0, 126, -1,
  ]);
  expect(await exitCode(join(folder, 'gone'), [], 5000)).toBe(-2);
});

function access(change: Partial<GrantMachine> = {}, shipped: string | null = helper) {
  const machine = { platform: 'linux', userId: 1000, check: async () => 0, grant: async () => 0 };
  return installLinuxCaptureAccess(publish, shipped, { ...machine, ...change } as GrantMachine);
}

test('the helper is staged for the grant and cleared away', async () => {
  const staged: string[] = [];
  const grant = vi.fn(async (path: string) => {
    staged.push(path, readFileSync(path, 'utf8'), (statSync(path).mode & 0o777).toString(8));
    return 0;
  });
  const linux = access({ grant });
  const [outcome, second] = await Promise.all([linux.start(), linux.start()]);
  expect([second, outcome]).toEqual([
    { phase: 'opening', version: '' },
    { phase: 'launched', version: '' },
  ]);
  expect(grant.mock.calls).toEqual([[staged[0], 1000, sha256('helper')]]);
  expect(staged.slice(1)).toEqual(['helper', '755']);
  expect(readdirSync(tmpdir())).not.toContain(dirname(staged[0]!).split('/').at(-1));
});

test.each([
  ['permission-declined', { grant: async () => 126 }],
  ['permission-prompt-missing', { grant: async () => 127 }],
  ['permission-prompt-missing', { grant: async () => -2 }],
  ['permission-not-granted', { grant: async () => 70 }],
  ['permission-not-granted', { check: async () => 1 }],
  ['permission-not-granted', { userId: -1 }],
  ['permission-not-granted', { platform: 'darwin' as const }],
])('%s: %o', async (reason, change) => {
  expect(await access(change).start()).toEqual({ phase: 'failed', reason });
});

test('a build without the helper grants nothing', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const failed = { phase: 'failed', reason: 'permission-not-granted' };
  expect(await access({}, null).start()).toEqual(failed);
  expect(await access({}, join(folder, 'gone')).start()).toEqual(failed);
});

test.skipIf(process.getuid?.() !== 0)('the script installs the helper for its users', () => {
  const tools = join(folder, 'tools');
  const run = (user: string, path = `${tools}:${process.env.PATH}`) => {
    const setup = ['bv-capture-setup', helper, user, sha256('helper')];
    return spawnSync('/bin/sh', ['-c', grantScript(folder), ...setup], { env: { PATH: path } })
      .status;
  };
  spawnSync('mkdir', [tools]);
  writeFileSync(join(tools, 'setcap'), `#!/bin/sh\necho "$1" > "${folder}/capability"\n`);
  chmodSync(join(tools, 'setcap'), 0o755);

  expect([run('1000'), run('1001'), run('1000'), run('1000; id'), run('')]).toEqual([
    0, 0, 0, 71, 71,
  ]);
  expect(readFileSync(join(folder, 'etc/brevane/capture-users'), 'utf8')).toBe('1000\n1001\n');
  expect(readFileSync(join(folder, CAPTURE_HELPER), 'utf8')).toBe('helper');
  expect(readdirSync(dirname(join(folder, CAPTURE_HELPER)))).toEqual(['bv-capture']);
  expect(readFileSync(join(folder, 'capability'), 'utf8')).toBe('cap_net_raw=p\n');
  expect(run('1000', '/nowhere')).toBe(70);

  writeFileSync(helper, 'what another program put there meanwhile');
  expect(run('1000')).toBe(71);
  expect(readFileSync(join(folder, CAPTURE_HELPER), 'utf8')).toBe('helper');
});
