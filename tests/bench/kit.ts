import type { CDPSession, Page } from 'playwright-core';
import { withBuiltPage } from '../support/built-page';

const FRAME_MS = 1000 / 60;
const RUNS = 6;

interface KitPage {
  show(what: 'kit' | 'plain' | 'everything'): void;
  renderAgain(): void;
  writes: string[];
}

const show = (page: Page, what: 'kit' | 'plain' | 'everything') =>
  page.evaluate((each) => (window as unknown as KitPage).show(each), what);

/** What the page's thread has worked so far, in ms, apart from the browser's own layout. */
async function worked(session: CDPSession) {
  const { metrics } = await session.send('Performance.getMetrics');
  const value = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
  return 1000 * (value('TaskDuration') - value('LayoutDuration') - value('RecalcStyleDuration'));
}

/** All that follows from a key belongs to it, so the next one waits until two frames are drawn. */
const settled = (page: Page) =>
  page.evaluate(
    () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))),
  );

const STEPS = {
  opens: ['ArrowDown'],
  'filters on a key': ['w', 'a', '1', '2'],
  'moves its highlight': ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown'],
};

type Step = keyof typeof STEPS;

/** The work that each step takes per key, in ms. */
async function listWork(page: Page, session: CDPSession, what: 'kit' | 'plain') {
  const best = { opens: Infinity, 'filters on a key': Infinity, 'moves its highlight': Infinity };
  await show(page, what);
  await page.locator('input').focus();
  for (let run = 0; run < RUNS; run += 1) {
    for (const [step, keys] of Object.entries(STEPS) as [Step, string[]][]) {
      await settled(page);
      const before = await worked(session);
      for (const key of keys) {
        await page.keyboard.press(key);
        await settled(page);
      }
      const work = ((await worked(session)) - before) / keys.length;
      // Whatever else the machine does can only add to it.
      best[step] = Math.min(best[step], work);
      console.log(what, run, step, work.toFixed(1));
    }
    await page.locator('input').fill('');
    await page.keyboard.press('Escape');
    await settled(page);
  }
  return best;
}

/** Notes every attribute and style that a script writes, also to the value that it has. */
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

/** How often idle components write while the page around them is used. */
async function idleWrites(page: Page) {
  await show(page, 'everything');
  const apart = page.getByLabel('Apart');
  await apart.click();
  await page.waitForTimeout(1500);
  await page.evaluate(watchWrites);
  await page.keyboard.type('hello');
  for (let x = 0; x < 20; x += 1) await page.mouse.move(5 + x, 5);
  await page.mouse.wheel(0, 300);
  await page.evaluate(() => (window as unknown as KitPage).renderAgain());
  await page.waitForTimeout(500);
  return page.evaluate(() => (window as unknown as KitPage).writes);
}

export function bench(): Promise<{ name: string; ratio: number; limit: number }[]> {
  return withBuiltPage('kit-page', { width: 1000, height: 800 }, async (page) => {
    const session = await page.context().newCDPSession(page);
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    const plain = await listWork(page, session, 'plain');
    const kit = await listWork(page, session, 'kit');
    console.log(plain, kit);
    const steps = Object.keys(STEPS) as Step[];
    const writes = await idleWrites(page);
    console.log(writes.length, [...new Set(writes)]);
    return [
      ...steps.map((step) => ({
        name: `list of 10,000 items, work when it ${step}, against plain code`,
        ratio: kit[step] / plain[step],
        limit: 10,
      })),
      {
        name: 'idle components, attributes and styles written',
        ratio: writes.length,
        limit: 0,
      },
    ];
  });
}
