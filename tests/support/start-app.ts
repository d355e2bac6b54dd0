import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { connectShell, type PageClient } from 'stand-ins/shell/control-client';
import { FAILURE } from 'stand-ins/shell/desktop/shell-state';
import { expect, onTestFinished } from 'vitest';
import { findBrowser } from '../../scripts/prepare.mjs';
import { startWorld } from '../../stand-ins/backend/start-world';
import { SIGN_IN_ACCOUNTS } from '../../stand-ins/backend/world/accounts';

/** Built benchmarks lie as deep below it as this file. */
export const ROOT = join(import.meta.dirname, '../..');

export interface AppOptions {
  /** The app's own folder; a new one by default. */
  folder?: string;
  args?: string[];
  env?: Record<string, string>;
  /** A module that the main process loads before the app, to break it on purpose. */
  saboteur?: string;
}

/** The local world for one test. */
export async function openWorld(options?: Parameters<typeof startWorld>[0]) {
  const world = await startWorld({ port: 0, ...options });
  onTestFinished(() => world.stop());
  return world;
}

export type World = Awaited<ReturnType<typeof openWorld>>;

/** A folder that is gone after the test. */
export function temporaryFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'brevane-'));
  // The browser writes its last files after the app has ended.
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 10 }));
  return folder;
}

/** The built app over the local world, without a display. */
export function launch(
  world: Pick<World, 'url' | 'webOrigin' | 'cdnOrigin'>,
  folder: string,
  { args = [], env, saboteur }: AppOptions,
) {
  const imports = ['./out/shell/register.js', ...(saboteur ? [saboteur] : [])];
  const command = [...imports.flatMap((module) => ['--import', module]), 'out/main/index.js'];
  const child = spawn(process.execPath, [...command, `--user-data-dir=${folder}`, ...args], {
    cwd: ROOT,
    stdio: ['ignore', 'pipe', 'pipe'],
    env: {
      ...process.env,
      BV_BROWSER: findBrowser() ?? '',
      BV_SHELL_CONTROL: join(folder, 'control'),
      BV_SHELL_HEADLESS: '1',
      BV_BACKEND_URL: world.url,
      BV_WEB_APP_ORIGIN: world.webOrigin,
      BV_CDN_ORIGIN: world.cdnOrigin,
      BV_ANALYTICS_ORIGIN: world.url,
      ...env,
    },
  });
  return { child, ended: new Promise<number | null>((resolve) => child.once('exit', resolve)) };
}

/** Starts the built app as a player does, without a display, and steers it through its shell. */
export async function startApp(world: World, options: AppOptions = {}) {
  const folder = options.folder ?? temporaryFolder();
  const { child, ended } = launch(world, folder, options);
  const closed = new Promise((resolve) => child.once('close', resolve));
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding('utf8').on('data', (text: string) => {
      output += text;
    });
  }
  onTestFinished(async ({ task }) => {
    child.kill('SIGKILL');
    await closed;
    if (task.result?.state === 'fail') console.log(output);
    // Players would notice none of it at once, or all of it much later.
    expect(output.split('\n').filter((line) => line.startsWith(FAILURE))).toEqual([]);
  });
  const shell = await connectShell(join(folder, 'control'));
  return {
    child,
    ended,
    folder,
    shell,
    output: () => output,
    /** A second start while this one runs; gives its exit code. */
    startAgain: (...args: string[]) => launch(world, folder, { ...options, args }).ended,
    mainWindow: () =>
      shell.page(({ kind, url }) => kind === 'window' && url.includes('index.html')),
  };
}

export type RunningApp = Awaited<ReturnType<typeof startApp>>;

/** Lets the accounts of the local world have seen the tour, which would lie over every screen. */
function skipTour(page: PageClient) {
  const flags = SIGN_IN_ACCOUNTS.map((id) => `bv-vantor:tour:v1:${id}`);
  // Signing out loads the page anew, perhaps at this very moment.
  return page.waitFor(
    `${JSON.stringify(flags)}.every((flag) => (localStorage.setItem(flag, 'done'), true))`,
  );
}

/** Signs in as a player does: one press in the app, one on the web app's page. */
export async function signIn(
  app: Pick<RunningApp, 'shell'>,
  page: PageClient,
  account?: string,
  { tour = false } = {},
) {
  if (!tour) await skipTour(page);
  const known = new Set((await app.shell.pages()).map(({ id }) => id));
  await page.click({ selector: 'button', text: 'Continue with Discord' });
  const browser = await app.shell.page(({ kind, id }) => kind === 'outside' && !known.has(id));
  if (account) await browser.click({ selector: 'summary', text: 'Use another account' });
  await browser.click({ selector: 'button', text: `Continue as ${account ?? ''}` });
}
