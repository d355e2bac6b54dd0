import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { configureVantorRuntime } from './vantor-runtime';

const applications = mkdtempSync(join(tmpdir(), 'bv-runtime-'));
afterAll(() => rmSync(applications, { recursive: true, force: true }));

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
