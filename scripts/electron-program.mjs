// The program that runs the app for players. Where it can't be had, the stand-in shell takes over.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from './prepare.mjs';

const PACKAGE = join(ROOT, 'node_modules/electron');
/** Kept with the packages, so that a new installation tries again. */
const REFUSED = join(ROOT, 'node_modules/.cache/electron-refused');

function installed() {
  const name = join(PACKAGE, 'path.txt');
  if (!existsSync(name)) return null;
  const program = join(PACKAGE, 'dist', readFileSync(name, 'utf8'));
  return existsSync(program) ? program : null;
}

/** Electron's program, downloaded on first use; null where that is refused. */
export function electronProgram() {
  const found = installed();
  if (found || existsSync(REFUSED) || process.env.ELECTRON_SKIP_BINARY_DOWNLOAD) return found;
  console.log('Looking for Electron …');
  spawnSync(process.execPath, [join(PACKAGE, 'install.js')], { stdio: 'ignore', timeout: 300_000 });
  const fetched = installed();
  if (!fetched) {
    mkdirSync(join(REFUSED, '..'), { recursive: true });
    writeFileSync(REFUSED, '');
  }
  return fetched;
}
