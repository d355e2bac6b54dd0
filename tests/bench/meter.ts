import type { CDPSession, Page } from 'playwright-core';
import { withBuiltPage } from '../support/built-page';
import type { Figure } from '../support/figure';

const RUN_MS = 3000;
const RUNS = 16;
const FRAME_RUNS = 3;
const RECORDING_MS = 30_000;
const VIEWPORT = { width: 480, height: 400 };

/** How the meter looks, and which of its texts change with each push. */
export interface RecordedMeter {
  html: string;
  attributes: [name: string, value: string][];
  texts: [at: number, text: string][][];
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

async function record(duration: number): Promise<RecordedMeter> {
  const root = document.getElementById('root')!;
  function read() {
    const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    const texts: string[] = [];
    while (walker.nextNode()) texts.push((walker.currentNode as Text).data);
    return texts;
  }
  const html = document.body.innerHTML;
  const first = read();
  let last = first;
  const texts: RecordedMeter['texts'] = [];
  const end = performance.now() + duration;
  while (performance.now() < end) {
    await new Promise((resolve) => setTimeout(resolve, 100));
    const next = read();
    // Where texts come and go, the others have other places.
    if (next.length !== first.length) continue;
    texts.push(
      next.flatMap((text, at) => (text === last[at] ? [] : [[at, text] as const])) as never,
    );
    last = next;
  }
  const attributes = [...document.documentElement.attributes].map(
    ({ name, value }): [string, string] => [name, value],
  );
  return { html, attributes, texts };
}

/** What the page's processes and the graphics have taken of a processor so far, in seconds. */
async function drawn(session: CDPSession) {
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  return processInfo
    .filter(({ type }) => type === 'renderer' || type === 'GPU')
    .reduce((sum, { cpuTime }) => sum + cpuTime, 0);
}

async function measure(page: Page, plain: Page): Promise<Figure[]> {
  await page.locator('ol > li').nth(7).waitFor();
  await page.waitForTimeout(RUN_MS);
  const meter = await page.evaluate(record, RECORDING_MS);
  await plain.evaluate((recorded) => {
    (window as unknown as { play(meter: RecordedMeter): void }).play(recorded);
  }, meter);
  await page.waitForTimeout(RUN_MS);

  // Both at the same moments, so that whatever else the machine does is the same for both.
  const pages = [page, plain];
  const sessions = await Promise.all(
    pages.map((one) => one.context().browser()!.newBrowserCDPSession()),
  );
  const read = () => Promise.all(sessions.map(drawn));
  const before = await read();
  const renders = await page.evaluate<number>('window.commits');
  await page.waitForTimeout(RUNS * RUN_MS);
  const [own, bare] = (await read()).map((taken, at) => taken - before[at]!);
  const rendered = (await page.evaluate<number>('window.commits')) - renders;

  // Asking for every frame costs something itself, so it has a time of its own.
  const frames: number[] = [];
  for (let run = 0; run < FRAME_RUNS; run += 1) {
    frames.push(await page.evaluate(longestFrame, RUN_MS));
  }
  return [
    {
      name: 'live meter, page and graphics against the same bars, texts and glides in plain code',
      value: own! / bare!,
      limit: 1,
    },
    {
      name: 'live meter, React renders a second',
      value: rendered / ((RUNS * RUN_MS) / 1000),
      limit: 5,
    },
    // Whatever else the machine does can only add to this figure.
    { name: 'live meter, longest frame', value: Math.min(...frames), limit: 33, unit: ' ms' },
  ];
}

export function bench() {
  return withBuiltPage(
    'meter-page',
    VIEWPORT,
    (page) => withBuiltPage('plain-meter-page', VIEWPORT, (plain) => measure(page, plain)),
    countCommits,
  );
}
