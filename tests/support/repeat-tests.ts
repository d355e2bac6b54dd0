import { spawnSync } from 'node:child_process';

/** Repeats tests that choose their steps at random, as often as the command line says. */
export function repeatTests(usually: number, ...tests: string[]) {
  const command = ['node_modules/vitest/vitest.mjs', 'run', ...tests];
  // This script was built for production.
  const runs = process.argv[2] ?? `${usually}`;
  const env = { ...process.env, NODE_ENV: 'test', VITE_RANDOM_RUNS: runs };
  const { status } = spawnSync(process.execPath, command, { stdio: 'inherit', env });
  process.exitCode = status ?? 1;
}
