// What every command needs before it can run: the locked packages and a Chromium-family browser.
// Uses Node alone, since it runs before anything is installed.
import { execFileSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { accessSync, constants, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

const STAMP = join(ROOT, 'node_modules', '.brevane-lock');

/** Installs the locked packages unless the ones on disk came from this very lock file. */
export function installPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(join(ROOT, 'package-lock.json')))
    .digest('hex');
  if (existsSync(STAMP) && readFileSync(STAMP, 'utf8') === lock) return;
  console.log('Installing packages …');
  // Install scripts only download programs that this project finds or does without.
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm';
  const result = spawnSync(npm, ['ci', '--ignore-scripts', '--no-audit', '--no-fund'], {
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
    return true;
  } catch {
    return false;
  }
}

/** The browser's program: the one set in BV_BROWSER, one on PATH, or one in its usual place. */
export function findBrowser() {
  if (process.env.BV_BROWSER) return process.env.BV_BROWSER;
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  const onPath = (NAMES[process.platform] ?? []).flatMap((name) =>
    folders.map((folder) => join(folder, name)),
  );
  return [...onPath, ...(PLACES[process.platform] ?? [])].find(runs) ?? null;
}

function isRootOnDebian() {
  return process.getuid?.() === 0 && existsSync('/etc/debian_version');
}

/** The browser's program, installed first where that is this script's to do. */
export function requireBrowser() {
  const found = findBrowser();
  if (found) return found;
  if (isRootOnDebian()) {
    console.log('Installing Chromium …');
    const options = { stdio: ['ignore', 'ignore', 'inherit'] };
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    try {
      execFileSync('apt-get', ['update', '-qq'], { ...options, env });
      execFileSync('apt-get', ['install', '-y', '-qq', 'chromium'], { ...options, env });
    } catch {
      // The sentence below says what is left to do.
    }
    const installed = findBrowser();
    if (installed) return installed;
  }
  console.error(
    'Brevane needs Chromium, Chrome or Edge: install one, or name its program in BV_BROWSER.',
  );
  process.exit(1);
}
