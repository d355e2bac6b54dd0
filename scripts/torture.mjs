// Long runs that break things on purpose: `npm run torture [NAME] [COUNT]`. Those that draw their
// steps by lot also take the number of the first one, so that one that failed can be repeated.
import { spawnSync } from 'node:child_process';
import { buildScripts } from './run-built.mjs';

const [name, ...args] = process.argv.slice(2);
let failed = false;
for (const script of await buildScripts('tests/torture', name ? [name] : [])) {
  console.log(`\n${script.name}`);
  const { status } = spawnSync(process.execPath, [script.file, ...args], { stdio: 'inherit' });
  failed ||= status !== 0;
}
process.exit(failed ? 1 : 0);
