import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { flags } from 'stand-ins/shell/browser/chromium';
import { filledBytes } from 'stand-ins/shell/browser/process-figures';
import { connectShell, type PageClient, type ShellClient } from 'stand-ins/shell/control-client';
import { startWorld } from '../../stand-ins/backend/start-world';
import { launch, ROOT, signIn } from './start-app';

export interface MeasuredApp {
  shell: ShellClient;
  /** The main window's page. */
  page: PageClient;
}

interface Setting {
  env?: Record<string, string>;
  /** Puts files into the app's folder before it starts. */
  prepare?(folder: string): void;
}

/** A boss fight that goes on and on. */
export const BOSS_FIGHT = {
  BV_OVERLAY_FAKE_GAME: 'Aion 2',
  BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
  BV_AION2_AUTHENTICATED_REPLAY: '1',
  BV_COLLECTOR_PLAY: JSON.stringify({ fights: ['boss'], pauseMs: 0 }),
};

/** Lets Mira sign in to the built app, and ends it after the work. */
export async function withApp<Result>(
  { env = {}, prepare }: Setting,
  work: (app: MeasuredApp) => Promise<Result>,
): Promise<Result> {
  const folder = mkdtempSync(join(tmpdir(), 'brevane-measured-'));
  prepare?.(folder);
  const world = await startWorld({ port: 0 });
  const { child, ended } = launch(world, folder, { env });
  child.stdout.resume();
  child.stderr.resume();
  try {
    const shell = await connectShell(join(folder, 'control'));
    const page = await shell.page(({ url }) => url.includes('index.html'));
    await signIn({ shell }, page);
    await page.see('Miravel', { timeout: 60_000 });
    return await work({ shell, page });
  } finally {
    child.kill();
    await ended;
    await world.stop();
    await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
}

export interface Taken {
  /** Of a processor. */
  seconds: number;
  /** Of memory. */
  bytes: number;
}

/** The same browser with a single empty page, which the app is compared with. */
export async function withPlainPage<Result>(
  work: (page: Page, taken: () => Promise<Taken>) => Promise<Result>,
): Promise<Result> {
  const browser = await chromium.launch({
    executablePath: process.env.BV_BROWSER,
    args: flags('').filter((flag) => !/^--(app|user-data-dir|remote-debugging|window-)/.test(flag)),
  });
  try {
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    const session = await browser.newBrowserCDPSession();
    return await work(page, async () => {
      const { processInfo } = await session.send('SystemInfo.getProcessInfo');
      return {
        seconds: processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0),
        bytes: processInfo.reduce((sum, { id }) => sum + filledBytes(id), 0),
      };
    });
  } finally {
    await browser.close();
  }
}

/** What something takes in a while: its processor time then, and its memory at the end. */
export async function takenIn(ms: number, read: () => Promise<Taken>): Promise<Taken> {
  const before = await read();
  await wait(ms);
  const after = await read();
  return { seconds: after.seconds - before.seconds, bytes: after.bytes };
}
