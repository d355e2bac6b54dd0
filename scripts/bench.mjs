// Measures the app against the plainest code for the same work: `npm run bench [NAME ...]`.
import { buildScripts } from './run-built.mjs';

const scripts = await buildScripts('tests/bench', process.argv.slice(2));
let slow = 0;
for (const { module } of scripts) {
  const { bench } = await module();
  for (const { name, ratio, limit } of await bench()) {
    const kept = ratio <= limit;
    if (!kept) slow += 1;
    console.log(`${kept ? ' ' : '✗'} ${ratio.toFixed(2).padStart(7)} of at most ${limit}  ${name}`);
  }
}
process.exit(slow > 0 ? 1 : 0);
