/**
 * Random actions on the UI kit's lists, popups and forms, against plain models of them. Takes the
 * number of runs for each.
 */
import { spawnSync } from 'node:child_process';

const runs = process.argv[2] ?? '100';
const tests = ['node_modules/vitest/vitest.mjs', 'run', 'tessel/bindings/random-'];
// This script was built for production.
const env = { ...process.env, NODE_ENV: 'test', VITE_RANDOM_RUNS: runs };
const { status } = spawnSync(process.execPath, tests, { stdio: 'inherit', env });
process.exitCode = status ?? 1;
