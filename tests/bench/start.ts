import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { flags } from 'stand-ins/shell/browser/chromium';
import { connectShell } from 'stand-ins/shell/control-client';
import { startWorld } from '../../stand-ins/backend/start-world';
import type { Figure } from '../support/figure';
import { withPlainPage } from '../support/measured-app';
import { launch, ROOT, signIn } from '../support/start-app';

const RUNS = 5;
/** A start is over by then. */
const BUSY_MS = 6000;

/** When a page showed something for the first time, by the clock that all processes share. */
const FIRST_CONTENT = `new Promise((resolve) => {
  new PerformanceObserver((list) => {
    const paint = list.getEntriesByName('first-contentful-paint')[0];
    if (paint) resolve(performance.timeOrigin + paint.startTime);
  }).observe({ type: 'paint', buffered: true });
})`;

async function inFolder<T>(work: (folder: string) => Promise<T>) {
  const folder = mkdtempSync(join(tmpdir(), 'brevane-start-'));
  try {
    return await work(folder);
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
}

async function end(child: ChildProcess) {
  const ended = new Promise((resolve) => child.once('exit', resolve));
  child.kill('SIGTERM');
  await ended;
}

/** From the start of the browser alone to a page that holds a single word. */
function emptyPage() {
  return inFolder(async (folder) => {
    const shown = new Promise<number>((resolve) => {
      server.on('request', (request, response) => {
        response.end();
        const time = new URL(request.url ?? '', 'http://localhost').searchParams.get('shown');
        if (time) resolve(Number(time));
      });
    });
    const { port } = server.address() as AddressInfo;
    const page = join(folder, 'page.html');
    writeFileSync(
      page,
      `<p>Hello</p><script>${FIRST_CONTENT}.then((time) => {
        new Image().src = 'http://127.0.0.1:${port}/?shown=' + time;
      })</script>`,
    );
    const args = flags(join(folder, 'profile')).filter(
      (flag) => !/^--(app|remote-debugging-pipe|window-)/.test(flag),
    );
    const started = Date.now();
    const browser = spawn(process.env.BV_BROWSER ?? '', [...args, pathToFileURL(page).href], {
      stdio: 'ignore',
    });
    const time = (await shown) - started;
    server.removeAllListeners('request');
    await end(browser);
    return time;
  });
}

type World = Awaited<ReturnType<typeof startWorld>>;

/** From the press that signs a newcomer in to the first fight on the screen. */
function firstFight(world: World) {
  return inFolder(async (folder) => {
    const { child, ended } = launch(world, folder, {
      env: {
        BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
        BV_AION2_AUTHENTICATED_REPLAY: '1',
      },
    });
    child.stdout.resume();
    child.stderr.resume();
    try {
      const shell = await connectShell(join(folder, 'control'));
      const page = await shell.page(({ url }) => url.includes('index.html'));
      await page.see('Continue with Discord');
      const started = Date.now();
      await signIn({ shell }, page);
      await page.see('Current fight', { timeout: 60_000 });
      return Date.now() - started;
    } finally {
      child.kill();
      await ended;
    }
  });
}

/** The name of the signed-in player's character, which the home page shows. */
const AT_HOME = `new Promise((resolve) => {
  const look = () =>
    document.body.innerText.includes('Miravel') ? resolve(Date.now()) : setTimeout(look, 5);
  look();
})`;

/** What the app took of a processor until it had come to rest, each time that it was started. */
const busy: number[] = [];

/** Starts the app for somebody who has signed in before; answers when their home was there. */
async function home(world: World, folder: string) {
  const started = Date.now();
  const { child, ended } = launch(world, folder, {});
  child.stdout.resume();
  child.stderr.resume();
  const shell = await connectShell(join(folder, 'control'));
  const page = await shell.page(({ url }) => url.includes('index.html'));
  const time = (await page.evaluate<number>(AT_HOME)) - started;
  await wait(started + BUSY_MS - Date.now());
  busy.push((await shell.taken()).seconds);
  await shell.quit();
  await ended;
  return time;
}

async function signInFirst(world: World, folder: string) {
  const { child, ended } = launch(world, folder, {});
  child.stdout.resume();
  child.stderr.resume();
  const shell = await connectShell(join(folder, 'control'));
  const page = await shell.page(({ url }) => url.includes('index.html'));
  await signIn({ shell }, page);
  await page.see('Miravel');
  await shell.quit();
  await ended;
}

/** The middle of several times: one interruption must not decide. */
async function typical(measure: () => Promise<number>) {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run += 1) times.push(await measure());
  return times.sort((a, b) => a - b)[RUNS >> 1] ?? 0;
}

/** What the browser alone takes of a processor in the same time. */
function emptyBusy() {
  const started = Date.now();
  return withPlainPage(async (_page, taken) => {
    await wait(started + BUSY_MS - Date.now());
    return (await taken()).seconds;
  });
}

const server = createServer();

export async function bench(): Promise<Figure[]> {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const world = await startWorld({ port: 0 });
  try {
    const empty = await typical(emptyPage);
    const app = await inFolder(async (folder) => {
      await signInFirst(world, folder);
      return typical(() => home(world, folder));
    });
    const plain = await typical(emptyBusy);
    return [
      {
        name: `a player’s home after ${Math.round(app)} ms, against an empty page after ${Math.round(empty)} ms`,
        value: app / empty,
        limit: 5,
      },
      {
        name: `processor time of the first six seconds, against an empty page (${plain.toFixed(1)} s)`,
        value: Math.min(...busy) / plain,
        limit: 1.5,
      },
      {
        name: 'a fight on the screen after a newcomer has signed in',
        value: (await firstFight(world)) / 1000,
        limit: 10,
        unit: ' s',
      },
    ];
  } finally {
    await world.stop();
    server.close();
  }
}
