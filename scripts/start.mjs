// Starts the app with everything it needs around it. `--dev` serves the pages as they are edited;
// every other argument goes to the app.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { openSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { electronProgram, sandboxArguments } from './electron-program.mjs';
import { installPackages, ROOT, requireBrowser } from './prepare.mjs';

const parent = process.ppid;
const dev = process.argv.includes('--dev');
const args = process.argv.slice(2).filter((argument) => argument !== '--dev');
const headless =
  process.env.BV_SHELL_HEADLESS === '1' ||
  (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY);

installPackages();
// Electron can't do without a display.
const electron = headless ? null : electronProgram();
const browser = electron ? undefined : requireBrowser();

const { buildChanged, sourcesOf } = await import('./build.mjs');
/** Everything but the pages, which the page server builds as they are asked for. */
const PROGRAMS = ['main', 'bridge', 'shell', 'backend', 'collector'];
await buildChanged(dev ? PROGRAMS : undefined);

const LOG = join(ROOT, 'out/app.log');
writeFileSync(LOG, '');
// Appended to, since a second start writes here beside the first.
const log = openSync(LOG, 'a');
/** Through it this script sees the main window. Paths of sockets have to be short. */
const control =
  process.platform === 'win32'
    ? `\\\\.\\pipe\\brevane-${process.pid}`
    : join(tmpdir(), `brevane-${process.pid}.sock`);

/** Named in full: a second start of the app may come from any folder. */
const SHELL = new URL('../out/shell/register.js', import.meta.url).href;

const PATIENCE = { timeout: 60_000, what: 'the main window' };

/** @type {(() => unknown)[]} */
const stops = [];
let ending = false;

/** @param {number} code */
async function end(code) {
  if (ending) return;
  ending = true;
  for (const stop of stops.reverse()) await stop();
  process.exit(code);
}

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => void end(0));
// Killed, npm ends its shell and forgets what runs in there.
if (process.env.npm_lifecycle_event)
  setInterval(() => process.ppid !== parent && end(0), 500).unref();

/**
 * Starts a program that also ends when this script is killed: then what joins them closes.
 * @param {string} program
 * @param {string[]} programArgs
 * @param {Record<string, string | undefined>} env
 * @param {'channel' | 'input'} link
 */
function run(program, programArgs, env, link) {
  const child = spawn(program, programArgs, {
    cwd: ROOT,
    stdio: link === 'channel' ? ['ignore', log, log, 'ipc'] : ['pipe', log, log],
    env,
  });
  const ended = new Promise((resolve) => child.once('exit', resolve));
  stops.push(() => {
    // Windows knows no signal that a program could answer.
    if (process.platform === 'win32' && child.connected) child.disconnect();
    else child.kill();
    return ended;
  });
  return child;
}

/** The local world: its address, once it can be reached. */
async function startWorld() {
  const sessions = join(ROOT, 'out/sessions.json');
  const args = ['out/backend/serve.js', '--sessions', sessions];
  const world = run(process.execPath, args, process.env, 'channel');
  world.once('exit', () => void fail('The local world has ended.'));
  const [url] = await once(world, 'message');
  return url;
}

async function servePages() {
  const { createServer } = await import('vite');
  const server = await createServer({
    configFile: join(ROOT, 'vite.config.ts'),
    logLevel: 'warn',
  });
  await server.listen();
  stops.push(() => server.close());
  tellOfEdits(server.watcher);
  return server.resolvedUrls?.local[0];
}

/** Says which edits the running programs don't have yet. */
function tellOfEdits(/** @type {import('vite').FSWatcher} */ watcher) {
  const sources = sourcesOf(PROGRAMS);
  /** @type {Set<string>} */
  const edited = new Set();
  /** @type {NodeJS.Timeout | undefined} */
  let telling;
  watcher.add(sources);
  watcher.on('change', (file) => {
    if (file.includes('.test.') || !sources.some((source) => file.startsWith(source))) return;
    edited.add(relative(ROOT, file));
    clearTimeout(telling);
    telling = setTimeout(() => {
      const [first, ...others] = edited;
      const files = others.length > 0 ? `${first} and ${others.length} more` : first;
      console.log(`Edited: ${files}. The main process has that after the next "npm run dev".`);
      edited.clear();
    }, 200);
  });
}

/** @param {string} what */
function fail(what) {
  if (ending) return;
  console.error(what);
  const last = readFileSync(LOG, 'utf8').trimEnd().split('\n').slice(-5);
  console.error(`The last lines of ${LOG}:\n${last.join('\n')}`);
  return end(1);
}

async function start() {
  /** @type {Record<string, string | undefined>} */
  const env = { ...process.env, BV_BROWSER: browser, BV_SHELL_CONTROL: control };
  if (!env.BV_BACKEND_URL) {
    const world = await startWorld();
    env.BV_BACKEND_URL = world;
    env.BV_WEB_APP_ORIGIN ??= world;
    env.BV_CDN_ORIGIN ??= world;
    env.BV_ANALYTICS_ORIGIN ??= world;
    // Nobody plays in this world, so a recorded connection stands for the game's.
    env.BV_AION2_REPLAY ??= join(ROOT, 'stand-ins/collector/replay.json');
    env.BV_AION2_AUTHENTICATED_REPLAY ??= '1';
  }
  env.BV_ADDON_SOURCE_PATH ??= join(ROOT, 'stand-ins/addon');
  if (dev) env.BV_PAGE_SERVER = await servePages();

  // On Linux, Electron's pages take the number of a channel for their own, and end. On Windows it
  // has no input.
  const link = process.platform === 'linux' ? 'input' : 'channel';
  if (link === 'input') env.BV_ENDS_WITH_INPUT = '1';
  const app = electron
    ? run(electron, [ROOT, ...sandboxArguments(electron), ...args], env, link)
    : run(process.execPath, ['--import', SHELL, 'out/main/index.js', ...args], env, link);
  let open = false;
  app.once('exit', (code) => {
    if (code !== 0) return fail('Brevane has ended with an error.');
    if (!open && !ending) console.log('Brevane was running already: its window is in front now.');
    return end(0);
  });

  const page = await mainWindow();
  open = true;
  console.log(`Brevane runs in ${electron ?? browser}, its guilds at ${env.BV_BACKEND_URL}`);
  if (!headless) return console.log(`What it has to say goes to ${LOG}`);
  const picture = join(ROOT, 'out/main-window.png');
  await page.waitFor(`document.querySelector('h1') !== null`, PATIENCE);
  // What is still on its way pulses.
  const complete = `!document.getAnimations().some((one) => one.animationName === 'pulse')`;
  await page.waitFor(complete, { timeout: 5000 }).catch(() => {});
  await page.screenshot(picture);
  console.log(`There is no display, so here is a picture of the main window: ${picture}`);
}

/** Waits for the main window. With Electron, only the log tells of it. */
async function mainWindow() {
  const steering = new URL('../out/shell/control.js', import.meta.url).href;
  const { connectShell, waitFor } = await import(steering);
  if (electron)
    return waitFor(() => readFileSync(LOG, 'utf8').includes('[main-window] loaded'), PATIENCE);
  const shell = await connectShell(control, PATIENCE);
  return shell.page((/** @type {{ kind: string }} */ { kind }) => kind === 'window', PATIENCE);
}

start().catch((error) => fail(error.message));
