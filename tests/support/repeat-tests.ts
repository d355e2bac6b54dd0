import { spawnSync } from 'node:child_process';

/** Repeats tests that choose their steps at random: the command line says how many runs, from which on. */
export function repeatTests(usually: number, ...tests: string[]) {
  const command = ['node_modules/vitest/vitest.mjs', 'run', '--reporter=verbose', ...tests];
  const [VITE_RANDOM_RUNS = `${usually}`, VITE_FIRST_RUN = '1'] = process.argv.slice(2);
  // This script was built for production.
  const env = { ...process.env, NODE_ENV: 'test', VITE_RANDOM_RUNS, VITE_FIRST_RUN };
  const { status } = spawnSync(process.execPath, command, { stdio: 'inherit', env });
  process.exitCode = status ?? 1;
}
