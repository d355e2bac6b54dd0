import { cpSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { installGame, saveByHand } from 'stand-ins/addon/game';
import type { Figure } from '../support/figure';
import { saveLongFights } from '../support/long-fights';
import {
  BOSS_FIGHT,
  type MeasuredApp,
  type Taken,
  takenIn,
  withApp,
  withPlainPage,
} from '../support/measured-app';
import { raiderSave } from '../support/raider-save';
import { ROOT } from '../support/start-app';

const MINUTE = 60_000;
/** What a start leaves to be done must be over. */
const SETTLED = 20_000;
const MB = 1_000_000;

async function minute({ shell }: Pick<MeasuredApp, 'shell'>) {
  await wait(SETTLED);
  return takenIn(MINUTE, shell.taken);
}

/** A page whose only text changes every second, like the home page's times. */
function plainWindow(): Promise<Taken> {
  return withPlainPage(async (page, taken) => {
    await page.setContent('<p></p>');
    await page.evaluate(() => {
      const text = document.querySelector('p')!;
      setInterval(() => {
        text.textContent = new Date().toLocaleTimeString();
      }, 1000);
    });
    await wait(SETTLED);
    return takenIn(MINUTE, taken);
  });
}

/** A player of WoW Forever who raids every evening. */
function raid(folder: string) {
  const client = installGame(join(folder, 'World of Warcraft'));
  const addon = join(client, 'Interface', 'AddOns', 'Brevane');
  cpSync(join(ROOT, 'stand-ins/addon/Brevane'), addon, { recursive: true });
  saveByHand(client, raiderSave());
  writeFileSync(join(folder, 'addon-location.json'), JSON.stringify({ clientPath: client }));
}

async function idle(): Promise<Figure[]> {
  const [plain, home, raider] = await Promise.all([
    plainWindow(),
    withApp({}, minute),
    withApp({ prepare: raid }, minute),
  ]);
  const size = (bytes: number) => `${Math.round(bytes / MB)} MB`;
  return [
    {
      name: `an idle minute, processor time against a window with a clock (${plain.seconds.toFixed(1)} s)`,
      value: home.seconds / plain.seconds,
      limit: 5,
    },
    {
      name: `the home page, memory against a window with a clock (${size(plain.bytes)})`,
      value: home.bytes / plain.bytes,
      limit: 2.2,
    },
    {
      name: 'the same with a saved table of 20 MB, memory against the home page without',
      value: raider.bytes / home.bytes,
      limit: 1.3,
    },
    {
      name: 'the same with a saved table of 20 MB, processor time against the home page without',
      value: raider.seconds / home.seconds,
      limit: 2,
    },
  ];
}

async function fight(): Promise<Figure[]> {
  const taken = await withApp({ env: BOSS_FIGHT }, async (app) => {
    const meter = await app.shell.page(({ url }) => url.includes('widget=meter'));
    await meter.see('Combat', { timeout: 60_000 });
    return minute(app);
  });
  return [
    {
      name: 'a minute of a boss fight, processor time of the app',
      value: taken.seconds,
      limit: 20,
      unit: ' s',
    },
  ];
}

/** Opens Combat on the longest history that there can be, saved by an earlier version. */
async function history(): Promise<Figure[]> {
  let path = '';
  const prepare = (folder: string) => {
    path = saveLongFights(folder, 'mira');
  };
  return withApp({ prepare }, async ({ shell, page }) => {
    await wait(SETTLED);
    const before = (await shell.taken()).bytes;
    let most = before;
    let open = true;
    const watching = (async () => {
      while (open) most = Math.max(most, (await shell.taken()).bytes);
    })();
    const started = performance.now();
    await page.click({ selector: '[aria-label="Combat"]' });
    await page.see('100/100 local fights', { timeout: 60_000 });
    const listed = performance.now() - started;
    open = false;
    await watching;

    const { size } = statSync(path);
    const parsing = performance.now();
    JSON.parse(readFileSync(path, 'utf8'));
    const parsed = performance.now() - parsing;
    return [
      {
        name: `listing 100 long fights, against parsing their ${Math.round(size / MB)} MB`,
        value: listed / parsed,
        limit: 7,
      },
      {
        name: 'listing 100 long fights, memory at the peak against the size of their file',
        value: (most - before) / size,
        limit: 3,
      },
    ];
  });
}

export async function bench(): Promise<Figure[]> {
  return [...(await idle()), ...(await fight()), ...(await history())];
}
