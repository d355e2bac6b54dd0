import { existsSync, mkdirSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { configureVantorRuntime } from './vantor-runtime';

const applications = mkdtempSync(join(tmpdir(), 'bv-runtime-'));
afterAll(() => rmSync(applications, { recursive: true, force: true }));
/** An earlier version has left it open to everybody. */
mkdirSync(join(applications, 'second'), { mode: 0o755 });

test.each([
  ['the default folder', 'Brevane', null, '@brevane/bv-vantor'],
  ['a folder chosen on the command line', 'elsewhere', null, 'elsewhere'],
  ['a named profile', 'elsewhere', 'second', 'second'],
])('from %s', (_case, before, profile, after) => {
  const paths: Record<string, string> = {
    appData: applications,
    userData: join(applications, before),
    sessionData: join(applications, before),
  };
  configureVantorRuntime(
    {
      getName: () => 'Brevane',
      getPath: (name) => paths[name] ?? '',
      setPath: (name, path) => void Object.assign(paths, { [name]: path }),
    },
    { profile },
  );
  expect([paths.userData, paths.sessionData]).toEqual(Array(2).fill(join(applications, after)));
  expect(existsSync(join(applications, after))).toBe(after !== 'elsewhere');
});

test.skipIf(process.platform === 'win32')('no other user of the machine can look inside', () => {
  for (const folder of ['@brevane', '@brevane/bv-vantor', 'second'])
    expect(statSync(join(applications, folder)).mode & 0o077).toBe(0);
});
