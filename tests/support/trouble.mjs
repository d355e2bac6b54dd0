// Makes trouble for a process while it runs, as the file in BV_TROUBLE says: `full` leaves no room for
// the files beside it, `held` is a pattern of those that a virus scanner has open, and `clock` tells
// how far the system's clock was set, in milliseconds.
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { dirname } from 'node:path';

const file = process.env.BV_TROUBLE ?? '';
const { readFileSync } = fs;

/** @type {{ full?: boolean, held?: string, clock?: number }} */
let trouble = {};

function look() {
  try {
    trouble = JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // It is being written.
  }
}

const isSpared = (/** @type {unknown} */ place) =>
  typeof place === 'string' && (place === file || dirname(place) !== dirname(file));

/**
 * @param {boolean} writes
 * @param {unknown[]} places paths and open files
 */
function refuse(writes, places) {
  look();
  if (places.some(isSpared)) return;
  const { full, held } = trouble;
  const isHeld = held && places.some((place) => String(place).match(held));
  const code = isHeld ? 'EBUSY' : 'ENOSPC';
  if (isHeld || (full && writes)) throw Object.assign(new Error(`${code}: trouble`), { code });
}

/**
 * @param {any} owner
 * @param {boolean} writes
 * @param {string[]} names
 */
function spoil(owner, writes, names) {
  for (const name of names) {
    const act = owner[name];
    const places = /rename|copy/.test(name) ? 2 : 1;
    owner[name] = (/** @type {unknown[]} */ ...args) => {
      const tryIt = () => {
        refuse(writes, args.slice(0, places));
        return act.apply(owner, args);
      };
      return name.endsWith('Sync') ? tryIt() : Promise.resolve().then(tryIt);
    };
  }
}

spoil(fs, false, ['readFileSync', 'openSync', 'renameSync', 'rmSync']);
spoil(fs, true, ['writeFileSync', 'appendFileSync', 'copyFileSync']);
spoil(fs.promises, false, ['open', 'readFile', 'rename', 'rm', 'truncate']);
spoil(fs.promises, true, ['writeFile', 'appendFile']);
syncBuiltinESMExports();

look();
setInterval(look, 50).unref();
const SystemDate = Date;
const now = () => SystemDate.now() + (trouble.clock ?? 0);
globalThis.Date = class extends SystemDate {
  constructor(/** @type {[]} */ ...args) {
    super(...(args.length > 0 ? args : /** @type {[]} */ (/** @type {unknown} */ ([now()]))));
  }

  static now() {
    return now();
  }
};
