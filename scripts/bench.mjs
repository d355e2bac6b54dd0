// Measures the app against the plainest code for the same work: `npm run bench [NAME ...]`.
import { buildScripts } from './run-built.mjs';

const scripts = await buildScripts('tests/bench', process.argv.slice(2));
let slow = 0;
for (const { module } of scripts) {
  const { bench } = await module();
  /** @type {import('../tests/support/figure').Figure[]} */
  const figures = await bench();
  for (const { name, value, limit, unit = '' } of figures) {
    const kept = value <= limit;
    if (!kept) slow += 1;
    const measured = `${value.toFixed(unit === '%' ? 1 : 2)}${unit}`.padStart(9);
    console.log(
      `${kept ? ' ' : '✗'}${measured} of at most ${`${limit}${unit}`.padEnd(6)}  ${name}`,
    );
  }
}
process.exit(slow > 0 ? 1 : 0);
