// Everything that must hold before a change lands: format and lint, types, then every test.
import { spawnSync } from 'node:child_process';
import { installPackages, ROOT, requireBrowser } from './prepare.mjs';

// Comes first, since three of the steps below run programs out of node_modules.
installPackages();
const browser = requireBrowser();

/**
 * Paths are relative to ROOT, and arguments of the command reach Vitest alone.
 */
const STEPS = [
  [
    'Format and lint',
    'node_modules/@biomejs/biome/bin/biome',
    ['ci', '--diagnostic-level=error', '.'],
  ],
  ['Types', 'node_modules/typescript/bin/tsc', ['--noEmit']],
  ['Build', 'scripts/build.mjs', []],
  ['Tests', 'node_modules/vitest/vitest.mjs', ['run', ...process.argv.slice(2)]],
];

for (const [name, program, args] of STEPS) {
  console.log(`\n${name}`);
  const { status } = spawnSync(process.execPath, [program, ...args], {
    cwd: ROOT,
    stdio: 'inherit',
    env: { ...process.env, BV_BROWSER: browser },
  });
  // The first failure ends the run with that step's own code. A step killed by a signal has status
  // null, which becomes 1.
  if (status !== 0) process.exit(status ?? 1);
}
