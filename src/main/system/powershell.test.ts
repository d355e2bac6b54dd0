import { execFile } from 'node:child_process';
import { win32 } from 'node:path';
import { expect, test, vi } from 'vitest';
import { thisSystem } from '@/main/games/game-system';
import { powershell } from './powershell';

vi.mock('electron', () => ({}));

vi.mock('node:child_process', () => ({
  execFile: vi.fn((_program, _args, _limits, done) => done(null, { stdout: 'printed' })),
}));

test('a program beside the app never runs in the place of one of Windows itself', async () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  vi.stubEnv('SystemRoot', 'D:\\Windows');
  const limits = { timeout: 1, maxBuffer: 1 };
  expect(await powershell('Get-Process', limits)).toBe('printed');
  await thisSystem.run('tasklist.exe', [], 1);
  const programs = vi.mocked(execFile).mock.calls.map(([program]) => win32.parse(program));
  expect(programs).toMatchObject([
    { dir: 'D:\\Windows\\System32\\WindowsPowerShell\\v1.0', base: 'powershell.exe' },
    { dir: 'D:\\Windows\\System32', base: 'tasklist.exe' },
  ]);
});
