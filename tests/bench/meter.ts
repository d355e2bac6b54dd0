import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { type CDPSession, chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { findBrowser, ROOT } from '../../scripts/prepare.mjs';

const RUNS = 5;
const RUN_MS = 3000;

/** As players get it: React's development build costs several times as much. */
async function buildPage(outDir: string) {
  await build({
    root: join(ROOT, 'tests/bench/meter-page'),
    configFile: false,
    base: './',
    logLevel: 'error',
    resolve: { tsconfigPaths: true },
    plugins: [react(), tailwind()],
    build: { outDir, target: 'chrome140', modulePreload: { polyfill: false } },
  });
  return pathToFileURL(join(outDir, 'index.html')).href;
}

/** React tells this hook of every time it changes the page. */
function countCommits() {
  const page = window as unknown as Record<string, unknown>;
  page.commits = 0;
  page.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberUnmount() {},
    onCommitFiberRoot() {
      page.commits = (page.commits as number) + 1;
    },
  };
}

/** The longest time between two frames, in milliseconds. */
function longestFrame(duration: number) {
  return new Promise<number>((resolve) => {
    let longest = 0;
    let last = performance.now();
    const end = last + duration;
    requestAnimationFrame(function frame(now) {
      longest = Math.max(longest, now - last);
      last = now;
      if (now < end) requestAnimationFrame(frame);
      else resolve(longest);
    });
  });
}

async function usage(session: CDPSession, page: Page) {
  const { metrics } = await session.send('Performance.getMetrics');
  const value = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
  const commits = await page.evaluate<number>('window.commits');
  return { at: value('Timestamp'), busy: value('TaskDuration'), commits };
}

/** One interruption by another program must not decide. */
function middle(values: number[]) {
  return values.sort((one, other) => one - other)[values.length >> 1] ?? 0;
}

export async function meterBench(): Promise<{ name: string; ratio: number; limit: number }[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bv-meter-'));
  const browser = await chromium.launch({
    executablePath: findBrowser() ?? undefined,
    args: ['--no-sandbox', '--allow-file-access-from-files'],
  });
  try {
    const page = await browser.newPage({ viewport: { width: 480, height: 400 } });
    await page.addInitScript(countCommits);
    await page.goto(await buildPage(folder));
    await page.locator('ol > li').nth(7).waitFor();
    const session = await page.context().newCDPSession(page);
    await session.send('Performance.enable');
    await page.waitForTimeout(RUN_MS);

    const shares: number[] = [];
    const renders: number[] = [];
    const frames: number[] = [];
    for (let run = 0; run < RUNS; run += 1) {
      const before = await usage(session, page);
      await page.waitForTimeout(RUN_MS);
      const after = await usage(session, page);
      const seconds = after.at - before.at;
      shares.push((after.busy - before.busy) / seconds);
      renders.push((after.commits - before.commits) / seconds);
      // Asking for every frame costs something itself, so it has a time of its own.
      frames.push(await page.evaluate(longestFrame, RUN_MS));
    }
    return [
      { name: 'live meter: share of one core', ratio: middle(shares), limit: 0.05 },
      { name: 'live meter: React renders a second', ratio: middle(renders), limit: 4.4 },
      { name: 'live meter: longest frame in ms', ratio: middle(frames), limit: 34 },
    ];
  } finally {
    await browser.close();
    rmSync(folder, { recursive: true, force: true });
  }
}
