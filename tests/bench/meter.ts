import type { CDPSession, Page } from 'playwright-core';
import { withBuiltPage } from '../support/built-page';
import type { Figure } from '../support/figure';

const RUNS = 10;
const FRAME_RUNS = 3;
const RUN_MS = 3000;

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

/** What the page's thread has worked so far, in seconds, and how often React has drawn. */
async function usage(session: CDPSession, page: Page) {
  const { metrics } = await session.send('Performance.getMetrics');
  return {
    at: performance.now() / 1000,
    worked: metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0,
    renders: await page.evaluate<number>('window.commits'),
  };
}

async function measure(page: Page): Promise<Figure[]> {
  await page.locator('ol > li').nth(7).waitFor();
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  await page.waitForTimeout(RUN_MS);

  const shares: number[] = [];
  const renders: number[] = [];
  const frames: number[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    const before = await usage(session, page);
    await page.waitForTimeout(RUN_MS);
    const after = await usage(session, page);
    const seconds = after.at - before.at;
    shares.push((after.worked - before.worked) / seconds);
    renders.push((after.renders - before.renders) / seconds);
  }
  // Asking for every frame costs something itself, so it has a time of its own.
  for (let run = 0; run < FRAME_RUNS; run += 1) {
    frames.push(await page.evaluate(longestFrame, RUN_MS));
  }
  // Whatever else the machine does can only add to these figures.
  return [
    { name: 'live meter, of one core', value: Math.min(...shares) * 100, limit: 5, unit: '%' },
    { name: 'live meter, React renders a second', value: Math.min(...renders), limit: 4.2 },
    { name: 'live meter, longest frame', value: Math.min(...frames), limit: 33, unit: ' ms' },
  ];
}

export function bench() {
  return withBuiltPage('meter-page', { width: 480, height: 400 }, measure, countCommits);
}
