import type { CDPSession, Page } from 'playwright-core';
import { withBuiltPage } from '../support/built-page';
import type { Figure } from '../support/figure';

const FRAME_MS = 1000 / 60;
const RUNS = 8;

interface KitPage {
  show(what: 'kit' | 'plain' | 'everything'): void;
  rest(): void;
  writes: string[];
}

interface Step {
  name: string;
  keys: string[];
  /** How much more work than the plainest code does. */
  limit: number;
}

const STEPS: Step[] = [
  { name: 'open it', keys: ['ArrowDown'], limit: 6 },
  { name: 'filter it on a key', keys: ['w', 'a', '1', '2'], limit: 5 },
  { name: 'move its highlight', keys: Array(5).fill('ArrowDown'), limit: 2.5 },
];

const show = (page: Page, what: 'kit' | 'plain' | 'everything') =>
  page.evaluate((each) => (window as unknown as KitPage).show(each), what);

const rest = (page: Page) => page.evaluate(() => (window as unknown as KitPage).rest());

/** What the page's thread has worked so far, in ms, apart from the browser's own layout. */
async function worked(session: CDPSession) {
  const { metrics } = await session.send('Performance.getMetrics');
  const value = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
  return 1000 * (value('TaskDuration') - value('LayoutDuration') - value('RecalcStyleDuration'));
}

/** All that follows from a key belongs to it, until two more frames are drawn. */
const settled = (page: Page) =>
  page.evaluate(
    () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))),
  );

/** The work of each step per key, in ms. */
async function listWork(page: Page, session: CDPSession, what: 'kit' | 'plain') {
  // Whatever else the machine does can only add to it.
  const least = STEPS.map(() => Number.POSITIVE_INFINITY);
  await show(page, what);
  const input = page.getByRole('combobox');
  await input.focus();
  for (let run = 0; run < RUNS; run += 1) {
    for (const [at, { keys }] of STEPS.entries()) {
      await rest(page);
      await settled(page);
      const before = await worked(session);
      for (const key of keys) {
        await page.keyboard.press(key);
        await settled(page);
      }
      const work = ((await worked(session)) - before) / keys.length;
      least[at] = Math.min(least[at]!, work);
    }
    await input.fill('');
    await page.keyboard.press('Escape');
  }
  return least;
}

/** Notes every attribute and style that a script writes, even if nothing changes by that. */
function watchWrites() {
  const page = window as unknown as KitPage;
  page.writes = [];
  const watch = (owner: object, name: string) => {
    const methods = owner as Record<string, (...given: unknown[]) => unknown>;
    const original = methods[name]!;
    methods[name] = function (this: unknown, ...given) {
      page.writes.push(`${name} ${given[0]}`);
      return original.apply(this, given);
    };
  };
  for (const name of ['setAttribute', 'removeAttribute', 'toggleAttribute']) {
    watch(Element.prototype, name);
  }
  for (const name of ['setProperty', 'removeProperty']) watch(CSSStyleDeclaration.prototype, name);
  new MutationObserver((changes) => {
    for (const { attributeName } of changes) page.writes.push(`attribute ${attributeName}`);
  }).observe(document, { attributes: true, subtree: true });
}

/** What idle components write while the page around them is used. */
async function idleWrites(page: Page) {
  await show(page, 'everything');
  await page.getByLabel('Apart').click();
  await rest(page);
  // Until the popup that the click has closed is gone.
  await page.waitForTimeout(1000);
  await page.evaluate(watchWrites);
  await page.keyboard.type('hello');
  for (let x = 0; x < 20; x += 1) await page.mouse.move(5 + x, 5);
  await page.mouse.wheel(0, 300);
  await page.waitForTimeout(500);
  await rest(page);
  return page.evaluate(() => (window as unknown as KitPage).writes);
}

export function bench(): Promise<Figure[]> {
  return withBuiltPage('kit-page', { width: 1000, height: 800 }, async (page) => {
    const session = await page.context().newCDPSession(page);
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    const plain = await listWork(page, session, 'plain');
    const kit = await listWork(page, session, 'kit');
    const writes = await idleWrites(page);
    if (writes.length) console.log('written by idle components:', ...new Set(writes));
    return [
      ...STEPS.map(({ name }, at) => ({
        name: `list of 10,000 items, frames to ${name}`,
        value: kit[at]! / FRAME_MS,
        limit: 1,
      })),
      ...STEPS.map(({ name, limit }, at) => ({
        name: `list of 10,000 items, work to ${name} against plain code`,
        value: kit[at]! / plain[at]!,
        limit,
      })),
      {
        name: 'idle components, attributes and styles written',
        value: writes.length,
        limit: 0,
      },
    ];
  });
}
