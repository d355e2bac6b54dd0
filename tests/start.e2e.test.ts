import { spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { isRunning } from 'stand-ins/shell/app/instance-lock';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ROOT, temporaryFolder } from './support/start-app';

test('one command shows the app, and leaves nothing behind when it is killed', async () => {
  const folder = temporaryFolder();
  const script = spawn(process.execPath, ['scripts/start.mjs', `--user-data-dir=${folder}`], {
    cwd: ROOT,
    env: { ...process.env, BV_SHELL_HEADLESS: '1', BV_BACKEND_URL: undefined },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  onTestFinished(() => void script.kill('SIGKILL'));
  const told = createInterface({ input: script.stdout })[Symbol.asyncIterator]();
  const world = /http:\S+/.exec((await told.next()).value)![0];
  const picture = join(ROOT, 'out/main-window.png');
  expect((await told.next()).value).toContain(picture);
  expect(readFileSync(picture).length).toBeGreaterThan(10_000);
  expect(await isRunning(folder)).toBe(true);

  script.kill('SIGKILL');
  await vi.waitFor(
    async () => {
      expect(await isRunning(folder)).toBe(false);
      await expect(fetch(world)).rejects.toThrow();
    },
    { timeout: 10_000 },
  );
});
