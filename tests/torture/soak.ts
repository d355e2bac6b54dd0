/**
 * Lets somebody play and look around for some minutes, at ten times the pace of people, and watches
 * what the main process and the pages hold on to: none may hold more and more. Takes the minutes, and
 * some before them to get warm.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { PageClient } from 'stand-ins/shell/control-client';
import { BOSS_FIGHT, type MeasuredApp, withApp } from '../support/measured-app';

const PLACES = ['Home', 'Today', 'Activities', 'Loot', 'Guild', 'Combat', 'Character'];
const OTHERS = ['Notifications', 'In-game overlay', 'Settings'];
const MB = 1_000_000;
/** Every screen has been seen by then, and what runs often is compiled. */
const WARM_ROUNDS = 4;
/** What may come on top of that: a screen that stays behind at each visit is far more. */
const MOST_GROWTH = { heapBytes: 5 * MB, nodes: 1500, listeners: 300 };

const minutes = Number(process.argv[2]) || 5;

type Sizes = typeof MOST_GROWTH;

/** Presses whatever a selector finds, as long as it changes nothing for others. */
const pressEach = (page: PageClient, selector: string, most: number) =>
  page.evaluate(`(async () => {
    const refuse = /delete|remove|sign out|leave|quit|restart|kick|reset|withdraw|cancel|clear/i;
    for (let at = 0; at < ${most}; at += 1) {
      const found = document.querySelectorAll(${JSON.stringify(selector)})[at];
      if (!found) return;
      if (!refuse.test(found.textContent + found.ariaLabel)) found.click();
      await new Promise((resolve) => setTimeout(resolve, 150));
    }
  })()`);

async function lookAround(page: PageClient) {
  for (const place of [...PLACES, ...OTHERS]) {
    await pressEach(page, `nav button[aria-label^="${place}"]`, 1);
    await wait(300);
    await pressEach(page, '[role=tab]', 12);
    await pressEach(page, 'main li button', 2);
    await page.evaluate(
      `document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))`,
    );
  }
}

function nameOf(url: string | null) {
  if (!url) return 'main process';
  const widget = new URL(url).searchParams.get('widget');
  return widget ?? (url.includes('index.html') ? 'main window' : 'stage');
}

/** Views keep the details of the last fights at hand for ten seconds. */
const LET_GO_MS = 15_000;

const playFights = (page: PageClient, on: boolean) =>
  page.evaluate(`bvVantor.updateOverlaySettings({ damageMeter: ${on} })`);

/** All pages in the same state and without a fight, so that only what is held too long can differ. */
async function held({ shell, page }: MeasuredApp) {
  await pressEach(page, 'nav button[aria-label^="Home"]', 1);
  await playFights(page, false);
  await page.evaluate('bvVantor.clearAion2Combats()');
  await wait(LET_GO_MS);
  const all = await shell.held();
  await playFights(page, true);
  return new Map<string, Sizes>(all.map(({ url, ...sizes }) => [nameOf(url), sizes]));
}

const text = ({ heapBytes, nodes, listeners }: Sizes) =>
  `${(heapBytes / MB).toFixed(1)} MB, ${nodes} nodes, ${listeners} listeners`;

async function soak(app: MeasuredApp) {
  for (let round = 0; round < WARM_ROUNDS; round += 1) await lookAround(app.page);
  const before = await held(app);
  const end = performance.now() + minutes * 60_000;
  let rounds = 0;
  for (; performance.now() < end; rounds += 1) await lookAround(app.page);
  const after = await held(app);
  const grown: string[] = [];
  for (const [name, sizes] of after) {
    const known = before.get(name);
    if (!known) continue;
    console.log(`${name}: ${text(known)}, then ${text(sizes)}`);
    for (const what of Object.keys(MOST_GROWTH) as (keyof Sizes)[]) {
      if (sizes[what] - known[what] > MOST_GROWTH[what]) grown.push(`${name}, ${what}`);
    }
  }
  if (grown.length > 0) throw new Error(`It grows: ${grown.join('; ')}`);
  console.log(`Nothing grew in ${rounds} looks at all places during fights.`);
}

/** Long fights, of which only the last seconds are played. */
const FIGHTS = { durationMs: 150_000, underwayMs: 147_000, pauseMs: 1000 };
const env = { ...BOSS_FIGHT, BV_COLLECTOR_PLAY: JSON.stringify(FIGHTS) };
await withApp({ env }, soak);
