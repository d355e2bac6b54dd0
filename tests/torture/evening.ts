/**
 * Plays random evenings in the running app, with what goes wrong in real life: what a player has seen
 * once has to stay, and belongs to nobody else.
 */
import { copyFileSync, mkdtempSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { saveByHand } from 'stand-ins/addon/game';
import { listings } from 'stand-ins/backend/world/market';
import { createRandom } from 'stand-ins/backend/world/random';
import { connectShell, waitFor } from 'stand-ins/shell/control-client';
import { FAILURE } from 'stand-ins/shell/desktop/shell-state';
import { startWorld } from '../../stand-ins/backend/start-world';
import { gameComputer, SHIPPED_ADDON } from '../support/game-computer';
import { launch, ROOT, signIn } from '../support/start-app';

const STEPS = 25;
/** What changes all the time is written every few seconds. */
const WRITTEN_MS = 6000;
const HOUR = 3_600_000;
const CHARACTERS = { Mira: 'Miravel', Tamsin: 'Tamsin' };
type Player = keyof typeof CHARACTERS;

/** What somebody has, and how much of it, which never gets less. */
type Belongings = Map<string, number>;

/** The fights that were shown to their end. They are to be in the history soon. */
const FOLLOW_FIGHTS = `
  window.ended ??= new Map();
  bvVantor.onAion2Meter(({ encounter }) => {
    if (encounter?.state === 'finalized') ended.set('own fight of ' + encounter.firstHitAt, 1);
  });`;
const FARM = `bvOverlay.farmingSession().then((one) => one ?? bvOverlay.commandFarming('start'))`;
const FIGHTS = `bvVantor.getAion2CombatHistory().then(({ combats, favorites, publications }) => [
  ...combats.map(({ scope, snapshot }) => [scope + ' fight of ' + snapshot.firstHitAt, 1]),
  ...[...favorites, ...Object.keys(publications)].map((key) => ['mark of ' + key, 1]),
])`;
const SESSIONS = `Promise.all([
  bvOverlay.farmingSession(), bvOverlay.farmingHistory(), bvOverlay.getAion2Pvp(),
]).then(([farming, farmed, { current, history }]) => [
  ...[farming, ...farmed].filter((one) => one?.items.length > 0).map(({ startedAt, items }) =>
    ['farming of ' + startedAt, items.reduce((sum, { pickups }) => sum + pickups, 0)]),
  ...[current, ...history].filter((one) => one?.sent > 0).map(({ id, sent }) => ['PvP ' + id, sent]),
])`;

/** What another game saves of a player who gives things away: each is to be offered once. */
function savedGifts(count: number) {
  const hex = (text: string) => Buffer.from(text).toString('hex');
  const code = (gift: string) =>
    ['BVM1', hex('Mirawen'), hex('Emberfall'), 910010, 1, hex('item:910010'), hex(gift)].join(':');
  const at = Math.floor(Date.now() / 1000);
  const gifts = Array.from(
    { length: count },
    (_, place) => `{ ["id"] = "gift-${place}", ["at"] = ${at}, ["kind"] = "marketOffer",
      ["code"] = "${code(`Gift ${place}`)}", ["offer"] = "gift" },`,
  );
  return `BrevaneDB = {
    ["character"] = { ["name"] = "Mirawen" }, ["guild"] = { ["name"] = "The Long Way Home" },
    ["intents"] = { ${gifts.join('')} },
  }`;
}

async function play(evening: string) {
  const random = createRandom(evening);
  const folder = mkdtempSync(join(tmpdir(), 'brevane-evening-'));
  const local = await startWorld();
  const troubleFile = join(folder, 'trouble.json');
  const game = gameComputer();
  game.installAddon();
  copyFileSync(game.locationPath, join(folder, 'addon-location.json'));
  let gifts = 0;
  const told: string[] = [];
  let output = '';
  let player: Player = 'Mira';
  /** One setting: what it may be after all that has happened. */
  let volumes: number[] = [];
  let trouble: { full?: boolean; held?: string } = {};
  let clock = 0;
  let seen: Record<Player, Belongings> = { Mira: new Map(), Tamsin: new Map() };
  /** The same when all of it was on the disk. */
  let safe = structuredClone({ seen, volumes });

  function make(next: typeof trouble) {
    trouble = next;
    writeFileSync(troubleFile, JSON.stringify({ ...trouble, clock }));
  }

  async function start() {
    const { child, ended } = launch(local, folder, {
      env: {
        NODE_OPTIONS: '--import ./tests/support/trouble.mjs',
        BV_TROUBLE: troubleFile,
        BV_ADDON_SOURCE_PATH: join(SHIPPED_ADDON, '..'),
        BV_OVERLAY_FAKE_GAME: 'Aion 2',
        BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
        BV_AION2_AUTHENTICATED_REPLAY: '1',
        BV_COLLECTOR_PLAY: JSON.stringify({ durationMs: 4000, pauseMs: 1000 }),
      },
    });
    for (const stream of [child.stdout, child.stderr])
      stream.setEncoding('utf8').on('data', (text: string) => {
        output += text;
      });
    const shell = await connectShell(join(folder, 'control'));
    const page = await shell.page(({ url }) => url.includes('index.html'));
    return { child, ended, shell, page, overlay: page };
  }

  async function enter() {
    await app.page.see(CHARACTERS[player], { timeout: 30_000 });
    app.overlay = await app.shell.page(({ url }) => url.includes('widget=toolbar'));
    await app.page.evaluate(FOLLOW_FIGHTS);
    await app.overlay.evaluate(FARM);
  }

  async function look(): Promise<Belongings> {
    // A history that is held says so, and shows nothing.
    const fights = await app.page.evaluate<[string, number][]>(FIGHTS).catch((error) => {
      if (!trouble.held) throw error;
      return [...seen[player]].filter(([what]) => /fight|mark/.test(what));
    });
    return new Map([...fights, ...(await app.overlay.evaluate<[string, number][]>(SESSIONS))]);
  }

  const offered = () =>
    local.world
      .table(listings)
      .all()
      .filter(({ itemName }) => itemName.startsWith('Gift')).length;

  async function check() {
    if (offered() > gifts) throw new Error(`${offered()} of ${gifts} gifts are offered.`);
    const own = seen[player];
    const others = seen[player === 'Mira' ? 'Tamsin' : 'Mira'];
    let now: Belongings = new Map();
    const lost = () => [...own].filter(([what, amount]) => (now.get(what) ?? 0) < amount);
    const isWhole = async () => {
      now = await look();
      return lost().length === 0;
    };
    await waitFor(isWhole).catch((cause) => {
      throw new Error(`${player} lost ${JSON.stringify(lost())}`, { cause });
    });
    const chosen = `[${volumes}].find((volume) => volume === settings.alertVolume) + 1`;
    const found = `bvOverlay.getStatus().then(({ settings }) => ${chosen})`;
    volumes = [(await app.overlay.waitFor<number>(found)) - 1];
    for (const [what, amount] of now) {
      if (others.has(what)) throw new Error(`${player} has the ${what} of somebody else.`);
      own.set(what, amount);
    }
  }

  async function calmDown() {
    make({});
    const ended = await app.page.evaluate<[string, number][]>('[...ended]');
    for (const [what, amount] of ended) seen[player].set(what, amount);
    await check();
    const before = structuredClone({ seen, volumes });
    await wait(WRITTEN_MS);
    safe = before;
  }

  /** Ends the app and starts it again, which a virus scanner likes to look at. */
  async function restart(end: () => unknown) {
    local.world.setOnline(true);
    await end();
    await app.ended;
    seen = structuredClone(safe.seen);
    volumes.push(...safe.volumes);
    make(random.chance(0.3) ? { held: 'json$' } : {});
    app = await start();
    await enter();
    make({});
    await check();
  }

  const fight = (act: string) =>
    app.page
      .evaluate(`bvVantor.getAion2CombatHistory().then(({ combats: [fight] }) =>
        fight && bvVantor.${act})`)
      .catch((error: Error) => told.push(`  refused: ${error.message.split('\n')[0]}`));

  const steps: Record<string, () => unknown> = {
    'play on': () => wait(random.int(1000, 8000)),
    'farm anew': () => app.overlay.evaluate(`bvOverlay.commandFarming('start')`),
    'mark a fight': () => fight('favoriteAion2Combat(fight.sourceKey, true)'),
    'back up a fight': () => fight('backUpAion2Combat(fight.sourceKey)'),
    async 'change a setting'() {
      // Never 60: that is in force as long as the player's own can't be read.
      volumes = [random.int(0, 50)];
      // A sudden end may come between this choice and the next.
      safe.volumes.push(...volumes);
      await app.overlay.evaluate(`bvOverlay.updateSettings({ alertVolume: ${volumes} })`);
    },
    async 'give something away in another game'() {
      const text = savedGifts(++gifts);
      // The app may look while the game still writes.
      saveByHand(game.client, text.slice(0, random.int(0, text.length)));
      await wait(random.pick([0, 10, 5000]));
      saveByHand(game.client, text);
    },
    'start the app twice': () => launch(local, folder, {}).ended,
    'lose the connection': () => local.world.setOnline(false),
    'get it back': () => local.world.setOnline(true),
    async 'set the clock'() {
      clock = random.pick([-HOUR, 0, HOUR]);
      make(trouble);
    },
    'calm down': calmDown,
    'fill the disk': () => calmDown().then(() => make({ full: true })),
    'hold files': () =>
      calmDown().then(() => make({ held: random.pick(['json$', 'combats', 'settings']) })),
    async 'let somebody else play'() {
      local.world.setOnline(true);
      await app.page.click({ selector: '[data-tour=account]' });
      await app.page.click({ selector: 'button', text: 'Sign out' });
      player = player === 'Mira' ? 'Tamsin' : 'Mira';
      await app.page.see('Continue with Discord');
      await signIn(app, app.page, player);
      await enter();
      // What is held shows nothing of this player until it can be read.
      make({ full: trouble.full });
    },
    quit: () => calmDown().then(() => restart(app.shell.quit)),
    'shut the computer down': () => calmDown().then(() => restart(app.shell.endSession)),
    'kill the app': () => restart(() => app.child.kill('SIGKILL')),
  };

  make({});
  let app = await start();
  try {
    await signIn(app, app.page);
    await enter();
    await steps['change a setting']!();
    await calmDown();
    for (let step = 0; step < STEPS; step++) {
      const next = random.pick(Object.keys(steps));
      told.push(next);
      await steps[next]!();
      await check();
    }
    if (player !== 'Mira') await steps['let somebody else play']!();
    await calmDown();
    local.world.setOnline(true);
    await waitFor(() => offered() === gifts, { timeout: 90_000, what: `${gifts} offered gifts` });
    const failures = output.split('\n').filter((line) => line.startsWith(FAILURE));
    if (failures.length > 0) throw new Error(failures.join('\n'));
    console.log(`${evening}: nothing lost of ${seen.Mira.size} and ${seen.Tamsin.size} things`);
  } catch (error) {
    writeFileSync(join(folder, 'output.txt'), output);
    console.error(`${evening}, in ${folder}:\n${told.join('\n')}\n`, error);
    process.exitCode = 1;
    return;
  } finally {
    app.child.kill('SIGKILL');
    await app.ended;
    await local.stop();
    game.dispose();
  }
  await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
}

const [count = 3, first = 1] = process.argv.slice(2).map(Number);
for (let at = first; at < first + count && !process.exitCode; at++) await play(`evening ${at}`);
process.exit();
