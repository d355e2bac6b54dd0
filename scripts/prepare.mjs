// What every command needs before it can run: the locked packages and a Chromium-family browser.
// Uses Node alone, since it runs before anything is installed.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  accessSync,
  constants,
  existsSync,
  lstatSync,
  readFileSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

const PACKAGES = join(ROOT, 'node_modules');
const STAMP = join(PACKAGES, '.brevane-lock');

/** Installs the locked packages unless the ones on disk came from this very lock file. */
export function installPackages() {
  // A linked folder belongs to another checkout, and installing here would empty it there.
  if (lstatSync(PACKAGES, { throwIfNoEntry: false })?.isSymbolicLink()) return;
  const lock = createHash('sha256')
    .update(readFileSync(join(ROOT, 'package-lock.json')))
    .digest('hex');
  if (existsSync(STAMP) && readFileSync(STAMP, 'utf8') === lock) return;
  console.log('Installing packages …');
  // Install scripts only download programs that this project finds or does without, and npm warns of
  // a Node that only those need newer.
  const args = ['ci', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'];
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm';
  const result = spawnSync(npm, args, {
    cwd: ROOT,
    stdio: ['ignore', 'ignore', 'inherit'],
    shell: process.platform === 'win32',
  });
  if (result.status !== 0) {
    console.error('The packages could not be installed. Check the connection and try again.');
    process.exit(1);
  }
  writeFileSync(STAMP, lock);
}

const NAMES = {
  linux: [
    'chromium',
    'chromium-browser',
    'google-chrome',
    'google-chrome-stable',
    'microsoft-edge',
  ],
  darwin: ['chromium', 'google-chrome'],
  win32: ['chrome.exe', 'msedge.exe', 'chromium.exe'],
};

const PLACES = {
  linux: ['/usr/bin/chromium', '/opt/google/chrome/chrome', '/snap/bin/chromium'],
  darwin: [
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ],
  win32: ['ProgramFiles', 'ProgramFiles(x86)', 'LocalAppData'].flatMap((folder) =>
    ['Google\\Chrome\\Application\\chrome.exe', 'Microsoft\\Edge\\Application\\msedge.exe'].map(
      (program) => join(process.env[folder] ?? 'C:\\', program),
    ),
  ),
};

function runs(path) {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** The browser's program: the one set in BV_BROWSER, one on PATH, or one in its usual place. */
export function findBrowser() {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  const onPath = (/** @type {string} */ name) => folders.map((folder) => join(folder, name));
  const wanted = process.env.BV_BROWSER;
  const candidates = wanted
    ? [wanted, ...onPath(wanted)]
    : [...(NAMES[process.platform] ?? []).flatMap(onPath), ...(PLACES[process.platform] ?? [])];
  return candidates.find(runs) ?? null;
}

function isRootOnDebian() {
  return process.getuid?.() === 0 && existsSync('/etc/debian_version');
}

/** The browser's program, installed first where that is this script's to do. */
export function requireBrowser() {
  const found = findBrowser();
  if (found) return found;
  if (process.env.BV_BROWSER) {
    console.error(`There is no program at "${process.env.BV_BROWSER}", which BV_BROWSER names.`);
    process.exit(1);
  }
  if (isRootOnDebian()) {
    console.log('Installing Chromium …');
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    // The sentence below says what is left to do when this fails.
    for (const args of [['update'], ['install', '-y', 'chromium']])
      spawnSync('apt-get', ['-qq', ...args], { stdio: ['ignore', 'ignore', 'inherit'], env });
    const installed = findBrowser();
    if (installed) return installed;
  }
  console.error(
    'Brevane needs Chromium, Chrome or Edge: install one, or name its program in BV_BROWSER.',
  );
  process.exit(1);
}
