// The program that runs the app for players. Where it can't be had, the stand-in shell takes over.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { ROOT } from './prepare.mjs';

const PACKAGE = join(ROOT, 'node_modules/electron');
/** Written when Electron could not be downloaded. Kept with the packages, as what it speaks of. */
const REFUSED = join(ROOT, 'node_modules/.cache/electron-refused');
const TRIED_AGAIN_AFTER_MS = 24 * 60 * 60 * 1000;

function installed() {
  const name = join(PACKAGE, 'path.txt');
  if (!existsSync(name)) return null;
  const program = join(PACKAGE, 'dist', readFileSync(name, 'utf8'));
  return existsSync(program) ? program : null;
}

/** Why there is no use in a download now; null when it is worth a try. */
function refusal() {
  if (process.env.ELECTRON_SKIP_BINARY_DOWNLOAD) return 'ELECTRON_SKIP_BINARY_DOWNLOAD is set';
  const { engines } = JSON.parse(readFileSync(join(PACKAGE, 'package.json'), 'utf8'));
  const [needed = ''] = engines.node.match(/[\d.]+/) ?? [];
  if (needed.localeCompare(process.versions.node, undefined, { numeric: true }) > 0)
    return `its installer needs Node ${needed}, and this is ${process.versions.node}`;
  const age = existsSync(REFUSED) ? Date.now() - statSync(REFUSED).mtimeMs : Infinity;
  if (age < TRIED_AGAIN_AFTER_MS)
    return `${readFileSync(REFUSED, 'utf8')}. It is tried again tomorrow, or without ${REFUSED}`;
  return null;
}

/** Null when Electron is there, else why not. */
function download() {
  console.log('Downloading Electron …');
  const { stderr, error } = spawnSync(process.execPath, [join(PACKAGE, 'install.js')], {
    stdio: ['ignore', 'ignore', 'pipe'],
    encoding: 'utf8',
    timeout: 300_000,
  });
  if (installed()) return null;
  const [cause] = error ? [error.message] : (stderr.match(/.*Error.*/) ?? ['it could not be had']);
  mkdirSync(dirname(REFUSED), { recursive: true });
  writeFileSync(REFUSED, cause.trim());
  return refusal();
}

/** Electron's program, downloaded on first use. Says why when there is none, and answers null. */
export function electronProgram() {
  const found = installed();
  if (found) return found;
  const reason = refusal() ?? download();
  if (reason) console.log(`Without Electron: ${reason}.`);
  return installed();
}

/** @param {string} file */
const holds = (file, value) => existsSync(file) && readFileSync(file, 'utf8').trim() === value;

/** Some systems keep programs from making a sandbox, and Electron ends there unless it needs none. */
export function sandboxArguments(program) {
  if (process.platform !== 'linux') return [];
  const isRoot = process.getuid?.() === 0;
  const isRestricted =
    holds('/proc/sys/kernel/apparmor_restrict_unprivileged_userns', '1') ||
    holds('/proc/sys/kernel/unprivileged_userns_clone', '0') ||
    holds('/proc/sys/user/max_user_namespaces', '0');
  const { uid, mode } =
    statSync(join(dirname(program), 'chrome-sandbox'), { throwIfNoEntry: false }) ?? {};
  const hasHelper = uid === 0 && (mode & 0o7777) === 0o4755;
  return isRoot || (isRestricted && !hasHelper) ? ['--no-sandbox'] : [];
}
