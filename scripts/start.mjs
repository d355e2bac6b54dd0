// Starts the app with everything it needs around it. `--dev` serves the pages as they are edited;
// every other argument goes to the app.
import { spawn } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { installPackages, ROOT, requireBrowser } from './prepare.mjs';

installPackages();
const browser = requireBrowser();
const args = process.argv.slice(2).filter((argument) => argument !== '--dev');
const dev = process.argv.includes('--dev');

const { buildChanged } = await import('./build.mjs');
await buildChanged(dev ? ['main', 'bridge', 'shell', 'backend', 'collector'] : undefined);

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

/** @param {number} port */
function isFree(port) {
  return new Promise((resolve) => {
    const probe = createServer()
      .once('error', () => resolve(false))
      .listen(port, '127.0.0.1', () => probe.close(() => resolve(true)));
  });
}

/** The guild data's server. An own port keeps a second checkout out of the way. */
async function startWorld() {
  const port = (await isFree(4180)) ? 4180 : 0;
  const world = spawn(process.execPath, ['out/backend/serve.js', '--port', String(port)], {
    cwd: ROOT,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  stops.push(() => world.kill());
  const lines = createInterface({ input: world.stdout });
  for await (const line of lines) {
    lines.on('line', (text) => console.log(text));
    return line;
  }
  throw new Error('The local world did not start.');
}

async function servePages() {
  const { createServer: createPageServer } = await import('vite');
  const server = await createPageServer({ configFile: join(ROOT, 'vite.config.ts') });
  await server.listen();
  stops.push(() => server.close());
  return server.resolvedUrls?.local[0];
}

/** @type {Record<string, string | undefined>} */
const env = { ...process.env, BV_BROWSER: browser };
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

const { electronProgram } = await import('./electron-program.mjs');
const electron = electronProgram();
const headless =
  env.BV_SHELL_HEADLESS === '1' ||
  (process.platform === 'linux' && !env.DISPLAY && !env.WAYLAND_DISPLAY);
if (headless) env.BV_SHELL_CONTROL ??= join(ROOT, 'out', `control-${process.pid}`);

const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
const app = electron
  ? spawn(electron, [ROOT, ...asRoot, ...args], { cwd: ROOT, stdio: 'inherit', env })
  : spawn(process.execPath, ['--import', './out/shell/register.js', 'out/main/index.js', ...args], {
      cwd: ROOT,
      stdio: 'inherit',
      env,
    });
const ended = new Promise((resolve) => app.once('exit', resolve));
app.once('exit', (code) => void end(code ?? 0));
stops.push(async () => {
  app.kill('SIGTERM');
  await ended;
});

console.log(
  `Brevane runs in ${electron ? 'Electron' : browser}, its guilds at ${env.BV_BACKEND_URL}`,
);

if (headless && !electron) {
  const { connectShell } = await import(new URL('../out/shell/control.js', import.meta.url).href);
  const shell = await connectShell(env.BV_SHELL_CONTROL);
  const page = await shell.page((/** @type {{ kind: string }} */ { kind }) => kind === 'window');
  await page.waitFor(`document.querySelector('h1')`);
  const picture = join(ROOT, 'out', 'main-window.png');
  mkdirSync(join(ROOT, 'out'), { recursive: true });
  await page.screenshot(picture);
  shell.disconnect();
  console.log(`There is no display, so here is a picture of the main window: ${picture}`);
}
