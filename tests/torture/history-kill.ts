/**
 * Kills a process that saves fights as fast as it can, again and again, and looks after each time
 * whether every fight that was reported saved is still there. Takes the number of kills.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync, writeSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as wait } from 'node:timers/promises';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import {
  Aion2CombatHistory,
  type CombatHistoryOptions,
} from '@/main/fights/history/aion2-combat-history';
import { LOCAL_FIGHTS } from '@/shared/fights/aion2-combat-summary';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';

const FOLDER = 'BV_TORTURE_FOLDER';
const LONGEST_LIFE_MS = 800;
const MOST_FAVORITES = 20;

const open = (directory: string, kept?: CombatHistoryOptions['kept']) =>
  new Aion2CombatHistory({ directory, appVersion: '1.0.0', userId: 'torture', kept });

/** The same fight at another time, which makes it another fight. */
function startingAt<Reading extends EncounterSnapshot>(reading: Reading, startedAt: number) {
  return { ...reading, firstHitAt: startedAt, lastHitAt: startedAt + reading.elapsedMs };
}

/** Saves fights until it is killed, and reports each thing once the history says it is done. */
async function saveForever(folder: string) {
  const report = (what: string, startedAt: number) => writeSync(1, `${what} ${startedAt}\n`);
  let savedKey = '';
  const history = open(folder, ({ sourceKey }) => {
    savedKey = sourceKey;
  });
  const samples = [20_000, 40_000, 90_000].map((durationMs) => sampleFight({ durationMs }));
  const fights = samples.map((sample) => {
    const finished = sample.own();
    const { elapsedMs } = finished;
    const running = { ...finished, state: 'active' as const, reason: null, elapsedMs };
    return { running, own: finished, party: sample.party() };
  });
  let favorites = (await history.favorites()).length;
  for (let i = 0; ; i++) {
    const startedAt = Date.now() * 1000 + (i % 1000);
    const { running, own, party } = fights[i % fights.length]!;
    if (i % 2 === 0) {
      await history.checkpoint(startingAt(running, startedAt));
      report('noted', startedAt);
      await history.remember(startingAt(own, startedAt));
    } else {
      await history.rememberParty(startingAt(party, startedAt));
    }
    report('saved', startedAt);
    if (i % 5 === 0 && favorites < MOST_FAVORITES) {
      await history.setFavorite(savedKey, true);
      favorites++;
      report('favorite', startedAt);
    }
  }
}

async function killOnce(folder: string, reported: Map<string, Set<number>>) {
  const child: ChildProcess = spawn(process.execPath, [...process.execArgv, process.argv[1]!], {
    env: { ...process.env, [FOLDER]: folder },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const ended = new Promise((resolve) => child.once('close', resolve));
  const lines = createInterface({ input: child.stdout! });
  const begun = new Promise((resolve) => lines.once('line', resolve));
  lines.on('line', (line) => {
    const [what, startedAt] = line.split(' ');
    reported.get(what ?? '')?.add(Number(startedAt));
  });
  // Half of them end while they still put in order what the one before has left.
  if (Math.random() < 0.5) await Promise.race([begun, ended]);
  await wait(Math.random() * LONGEST_LIFE_MS);
  child.kill('SIGKILL');
  await ended;
}

async function check(folder: string, reported: Map<string, Set<number>>) {
  const history = open(folder);
  const times = (await history.combats()).map(({ snapshot }) => snapshot.firstHitAt ?? 0);
  const problems: string[] = [];
  const notice = history.status();
  if (notice) problems.push(notice);
  if (new Set(times).size < times.length) problems.push('A fight is there twice.');
  const damaged = readdirSync(folder).filter((file) => file.includes('.corrupt-'));
  if (damaged.length > 0) problems.push(`Set aside as damaged: ${damaged}`);

  // A full history gives up its oldest fights, but never a favorite.
  const favorites = reported.get('favorite')!;
  const others = times.filter((time) => !favorites.has(time));
  const oldest = times.length < LOCAL_FIGHTS ? 0 : Math.min(...others);
  for (const [what, startTimes] of reported) {
    for (const time of startTimes) {
      const expected = what === 'favorite' || time >= oldest;
      if (expected && !times.includes(time)) problems.push(`Lost: ${what} ${time}`);
    }
  }
  if ((await history.favorites()).length < favorites.size)
    problems.push('A favorite lost its mark.');
  return { problems, fights: times.length };
}

async function torture(kills: number) {
  const folder = mkdtempSync(join(tmpdir(), 'brevane-torture-'));
  const reported = new Map(['noted', 'saved', 'favorite'].map((what) => [what, new Set<number>()]));
  for (let kill = 1; kill <= kills; kill++) {
    await killOnce(folder, reported);
    const { problems, fights } = await check(folder, reported);
    if (problems.length > 0) {
      console.error(`After kill ${kill}, in ${folder}:\n${problems.join('\n')}`);
      process.exitCode = 1;
      return;
    }
    if (kill % 20 === 0) console.log(`${kill} kills, ${fights} fights in the history`);
  }
  rmSync(folder, { recursive: true });
  const [noted, saved, favorites] = [...reported.values()].map((times) => times.size);
  console.log(
    `Nothing lost in ${kills} kills: ${saved} fights saved, ${noted} noted while running, ${favorites} favorites.`,
  );
}

const folder = process.env[FOLDER];
if (folder) await saveForever(folder);
else await torture(Number(process.argv[2]) || 200);
