import { EventEmitter } from 'node:events';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { performance } from 'node:perf_hooks';
import { setTimeout as wait } from 'node:timers/promises';
import { deserialize, serialize } from 'node:v8';
import type { BrowserWindow } from 'electron';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { createCollector } from '@/main/app/start/aion2-collector-wiring';
import { followMainMeter } from '@/main/app/window/main-meter';
import { Aion2CombatHistory } from '@/main/fights/history/aion2-combat-history';
import { fightFile } from '@/main/fights/history/saved-fights';
import { installEncounterControls } from '@/main/fights/meter/aion2-meter-controls';
import { createMeterLog } from '@/main/support/meter-log';
import { capturePartyEncounter } from '@/shared/fights/aion2-party-meter';
import { testChannels } from '../support/channel-tester';
import type { Figure } from '../support/figure';
import { historyOf, saveLongFights } from '../support/long-fights';

const TEN_MINUTES = 600_000;
const MANY_FIGHTS = 500;

const openHistory = (directory: string, userId: string) =>
  new Aion2CombatHistory({ directory, appVersion: '1.0.0', userId });

/** The middle of several times, in milliseconds: one interruption must not decide. */
const middle = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1] ?? 0;

function timed(work: () => unknown) {
  const start = performance.now();
  work();
  return performance.now() - start;
}

function validation() {
  const text = JSON.stringify(sampleFight({ durationMs: TEN_MINUTES }).party());
  const parsing: number[] = [];
  const validating: number[] = [];
  for (let run = 0; run < 30; run++) {
    let message: unknown;
    parsing.push(timed(() => (message = JSON.parse(text))));
    validating.push(timed(() => capturePartyEncounter(message)));
  }
  return {
    name: `validating ${Math.round(text.length / 1000)} kB of a party fight, against parsing them`,
    value: middle(validating) / middle(parsing),
    limit: 0.4,
  };
}

/** A main window that is on screen; `pushed` hears of everything that its page was sent. */
function shownWindow(pushed: () => void) {
  const page = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    send(...message: unknown[]) {
      // What the shell does with it.
      serialize(message);
      pushed();
    },
  });
  const window = Object.assign(new EventEmitter(), {
    webContents: page,
    isDestroyed: () => false,
    isVisible: () => true,
    isMinimized: () => false,
  });
  return window as unknown as BrowserWindow;
}

/** The meter as the app sets it up, over a collector that the caller speaks for. */
async function openMeter(folder: string, history: Aion2CombatHistory, pushed: () => void) {
  let hear = (_message: unknown) => {};
  const addresses = { localAddress: '10.0.0.2', remoteAddress: '203.0.113.9' };
  const tcpFlows = [{ ...addresses, localPort: 50_000, remotePort: 443 }];
  const sockets = { gamePids: [process.pid], tcpFlows, udpPorts: [] };
  const meterLog = createMeterLog(() => {});
  const collector = createCollector({
    directory: folder,
    history: () => history,
    startProcess: () => ({
      kill: () => true,
      postMessage() {},
      on(event: string, listener: (value: never) => void) {
        if (event === 'message') hear = listener as typeof hear;
      },
    }),
    log() {},
    logEncounter: meterLog.logEncounter,
    logParty: meterLog.logParty,
    meter: () => controls,
    tellWidgets() {},
    forgetFieldBossMap() {},
    characterSeen() {},
  });
  const publish = followMainMeter(shownWindow(pushed), () => null);
  const controls = installEncounterControls(testChannels(), {
    sessionUser: () => 'mira',
    meterEnabled: () => true,
    keepLastFight: () => false,
    meterSkipsFight: () => false,
    collector: () => collector,
    hudHidden: { current: () => true, remember() {} },
    overlayAllowed: () => false,
    showOverlay() {},
    npcapRunning: async () => true,
    captureBlocked: async () => null,
    readyCollector: collector.ready,
    sockets: async () => sockets,
    processRunning: () => true,
    log() {},
    publish(status) {
      meterLog.recordMeterReading(status);
      publish(status);
    },
  });
  void collector.ready();
  const { platform, arch } = process;
  hear({ protocol: 1, kind: 'status', phase: 'ready', capture: 'not-started', platform, arch });
  collector.startAutomaticEncounter(sockets);
  return {
    hear: (message: unknown) => hear(message),
    close() {
      controls.dispose();
      collector.stop();
    },
  };
}

/** How long the main thread works from a reading's arrival until the page was sent its figures. */
async function arrivalToPush(folder: string) {
  const history = openHistory(folder, 'mira');
  let pushed = () => {};
  const meter = await openMeter(folder, history, () => pushed());
  const fight = sampleFight({ durationMs: TEN_MINUTES });
  const times = { light: [] as number[], whole: [] as number[] };
  for (let atMs = 15_000; atMs <= TEN_MINUTES; atMs += 5000) {
    const whole = atMs % 30_000 === 0;
    const readings = [
      { kind: 'encounter', snapshot: fight.own(atMs, { whole }) },
      { kind: 'party', snapshot: fight.party(atMs, { whole }) },
    ];
    for (const reading of readings) {
      const message = JSON.parse(JSON.stringify({ protocol: 1, ...reading }));
      // The details of the reading before have gone out by then.
      await wait(10);
      await history.flush();
      const arrived = performance.eventLoopUtilization();
      const active = await new Promise<number>((resolve) => {
        pushed = () => resolve(performance.eventLoopUtilization(arrived).active);
        meter.hear(message);
      });
      pushed = () => {};
      const handing = timed(() => deserialize(serialize(message)));
      times[whole ? 'whole' : 'light'].push(active / handing);
    }
  }
  meter.close();
  await history.flush();
  const line = (what: string, all: number[], limit: number): Figure => ({
    name: `${what}, work of the main thread from its arrival to its push against copying it`,
    value: middle(all),
    limit,
  });
  return [
    line('a reading', times.light, 15),
    line('a reading with all its detail', times.whole, 0.8),
  ];
}

async function openingHistory(folder: string) {
  const path = join(folder, 'many.json');
  writeFileSync(path, historyOf(MANY_FIGHTS, 60_000));
  const opening: number[] = [];
  const parsing: number[] = [];
  for (let run = 0; run < 5; run++) {
    parsing.push(timed(() => JSON.parse(readFileSync(path, 'utf8'))));
    const start = performance.now();
    const pieces = await fightFile({ path }, MANY_FIGHTS).pieces();
    if (pieces.length !== MANY_FIGHTS) throw new Error('The history was not read.');
    opening.push(performance.now() - start);
  }
  return {
    name: `opening a history of ${MANY_FIGHTS} fights, against parsing its file`,
    value: middle(opening) / middle(parsing),
    limit: 2.2,
  };
}

/** The longest that nothing else gets its turn while some work goes on, in milliseconds. */
async function longestHold(work: () => Promise<unknown>) {
  let longest = 0;
  let last = performance.now();
  let done = false;
  const look = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    if (!done) setImmediate(look);
  };
  setImmediate(look);
  await work();
  done = true;
  return longest;
}

function filesIn(folder: string) {
  const names = readdirSync(folder);
  return new Map(names.map((name) => [name, statSync(join(folder, name))]));
}

/** How many bytes went into a folder's files: all of one that was replaced, or what one grew by. */
function writtenSince(before: ReturnType<typeof filesIn>, folder: string) {
  let written = 0;
  for (const [name, { ino, size }] of filesIn(folder)) {
    const known = before.get(name);
    written += known?.ino === ino ? size - known.size : size;
  }
  return written;
}

/** One more fight, when there are as many long ones as there can be. */
async function saving(folder: string): Promise<Figure[]> {
  const own = join(folder, 'full');
  mkdirSync(own);
  saveLongFights(own, 'full');
  const history = openHistory(own, 'full');
  await history.listed();
  const fight = sampleFight({ durationMs: TEN_MINUTES }).party();
  const holds: number[] = [];
  const written: number[] = [];
  for (let run = 0; run < 9; run++) {
    const startedAt = Date.now() + run * TEN_MINUTES;
    const later = { ...fight, firstHitAt: startedAt, lastHitAt: startedAt + fight.elapsedMs };
    let text = '';
    const serialising = timed(() => {
      text = JSON.stringify(later);
    });
    const before = filesIn(own);
    holds.push((await longestHold(() => history.rememberParty(later))) / serialising);
    written.push(writtenSince(before, own) / Buffer.byteLength(text));
  }
  return [
    {
      name: 'saving a long fight, longest hold-up against serialising it',
      value: middle(holds),
      limit: 2.5,
    },
    {
      name: 'saving a long fight beside 100 others, bytes written against its own',
      value: Math.max(...written),
      limit: 2,
    },
  ];
}

export async function bench(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'brevane-fights-'));
  const { info } = console;
  console.info = () => {};
  try {
    return [
      validation(),
      ...(await arrivalToPush(folder)),
      await openingHistory(folder),
      ...(await saving(folder)),
    ];
  } finally {
    console.info = info;
    rmSync(folder, { recursive: true });
  }
}
