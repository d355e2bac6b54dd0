/**
 * Shows every validator a flood of records with random damage: none may make it throw, and none may
 * pass unclean. Takes the number of records for each.
 */
import { availableParallelism } from 'node:os';
import { isMainThread, parentPort, Worker } from 'node:worker_threads';
import { firstUnclean, VALIDATORS } from '../support/validators';

const count = Number(process.argv[2]) || 100_000;
/** What one thread takes on at a time: the longest records would keep a single one busy for long. */
const PORTION = 5000;

interface Portion {
  validator: number;
  from: number;
}

function hunt({ validator, from }: Portion) {
  const known = VALIDATORS[validator]!;
  return firstUnclean(known, Math.min(PORTION, count - from), `${known.name} ${validator} ${from}`);
}

function torture() {
  const portions: Portion[] = [];
  for (const validator of VALIDATORS.keys()) {
    for (let from = 0; from < count; from += PORTION) portions.push({ validator, from });
  }
  const left = VALIDATORS.map(() => count);
  for (let thread = 0; thread < availableParallelism(); thread++) {
    const worker = new Worker(new URL(import.meta.url), { argv: process.argv.slice(2) });
    const next = () => {
      const portion = portions.shift();
      if (portion) worker.postMessage(portion);
      else void worker.terminate();
    };
    worker.on('message', ({ validator, unclean }: Portion & { unclean: string | null }) => {
      const { name } = VALIDATORS[validator]!;
      if (unclean !== null) {
        console.error(`${name} is taken in by ${unclean}`);
        process.exit(1);
      }
      left[validator]! -= PORTION;
      if (left[validator]! <= 0) console.log(`${name} stood ${count} damaged records`);
      next();
    });
    next();
  }
}

if (isMainThread) torture();
else {
  parentPort?.on('message', (portion: Portion) => {
    const unclean = hunt(portion);
    const text = unclean === null ? null : JSON.stringify(unclean);
    parentPort?.postMessage({ ...portion, unclean: text });
  });
}
