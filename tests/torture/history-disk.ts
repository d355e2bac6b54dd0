/**
 * Lets a history write where it can't: on a disk that is full, at another point each time, and in a
 * folder that can only be read. Every failure has to have its sentence, and nothing that was there
 * may be lost. Takes the number of full disks.
 */
import { spawnSync } from 'node:child_process';
import { chmodSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { Aion2CombatHistory } from '@/main/fights/history/aion2-combat-history';

const FOLDER = 'BV_TORTURE_FOLDER';
const NOT_SAVED = 'Combat history could not be saved. Your existing file has been kept.';
const NOBODY = 65_534;
const FIGHTS = 5;
/** The shell counts the size that it allows a file in blocks. */
const BLOCK = 512;

type Outcomes = Record<'save' | 'mark' | 'delete', string | null>;

const open = (directory: string) =>
  new Aion2CombatHistory({ directory, appVersion: '1.0.0', userId: 'torture' });
const sample = sampleFight({ durationMs: 60_000 }).own();
const startingAt = (startedAt: number) => ({
  ...sample,
  firstHitAt: startedAt,
  lastHitAt: startedAt + sample.elapsedMs,
});

/** Tries everything that writes, and tells what became of it. */
async function tryAll(folder: string) {
  // The right to write anywhere would hide what a folder forbids.
  if (process.getuid?.() === 0) process.setuid?.(NOBODY);
  const history = open(folder);
  const outcome = (work: Promise<unknown>) =>
    work.then(
      () => null,
      (error: Error) => error.message,
    );
  const [newest, , oldest] = (await history.combats()).map(({ sourceKey }) => sourceKey);
  const outcomes: Outcomes = {
    save: await outcome(history.remember(startingAt(Date.now()))),
    mark: await outcome(history.setFavorite(newest!, true)),
    delete: await outcome(history.remove(oldest!)),
  };
  process.stdout.write(JSON.stringify(outcomes));
}

async function state(folder: string) {
  const history = open(folder);
  const times = (await history.combats()).map(({ snapshot }) => snapshot.firstHitAt);
  return { times, favorites: (await history.favorites()).length, notice: history.status() };
}

async function runWith(limit: string, mode: number) {
  const folder = mkdtempSync(join(tmpdir(), 'brevane-torture-'));
  const history = open(folder);
  for (let fight = 1; fight <= FIGHTS; fight++) await history.remember(startingAt(fight * 1e6));
  for (const file of readdirSync(folder)) chmodSync(join(folder, file), 0o666);
  chmodSync(folder, mode);
  const before = await state(folder);

  const script = `${limit} exec "$0" "$@"`;
  const args = ['-c', script, process.execPath, ...process.execArgv, process.argv[1]!];
  const { stdout, stderr } = spawnSync('/bin/sh', args, {
    env: { ...process.env, [FOLDER]: folder },
    encoding: 'utf8',
  });
  const outcomes: Outcomes = JSON.parse(stdout || 'null') ?? { save: stderr };
  const after = await state(folder);

  const problems = Object.entries(outcomes)
    .filter(([, message]) => message !== null && message !== NOT_SAVED)
    .map(([what, message]) => `${what}: ${message}`);
  const expected = before.times.length + Number(!outcomes.save) - Number(!outcomes.delete);
  // A fight that could not be written goes along with the next write that succeeds.
  const late = outcomes.save && after.times.length === expected + 1;
  if (after.times.length !== expected && !late) problems.push(`${after.times.length} fights`);
  if (after.favorites !== Number(!outcomes.mark)) problems.push('The mark is not what was told.');
  if (after.notice) problems.push(after.notice);
  if (Object.values(outcomes).every(Boolean) && !isDeepStrictEqual(after, before)) {
    problems.push('Something changed although everything failed.');
  }
  const leftOver = readdirSync(folder).filter((file) => /\.(tmp|corrupt-\d+)$/.test(file));
  if (leftOver.length > 0) problems.push(`Left behind: ${leftOver}`);
  if (problems.length > 0) {
    console.error(`With "${limit}" in ${folder}:\n${problems.join('\n')}`);
    process.exit(1);
  }
  const [file = ''] = readdirSync(folder).filter((name) => name.endsWith('.json'));
  const size = readFileSync(join(folder, file)).length;
  rmSync(folder, { recursive: true });
  return { size, failures: Object.values(outcomes).filter(Boolean).length };
}

async function torture(disks: number) {
  const { size } = await runWith('', 0o777);
  let failures = 0;
  for (let disk = 0; disk < disks; disk++) {
    const room = Math.floor((Math.random() * size * 1.3) / BLOCK);
    failures += (await runWith(`ulimit -f ${disk === 0 ? 0 : room};`, 0o777)).failures;
  }
  console.log(`${disks} full disks refused ${failures} writes; nothing was lost.`);
  const readOnly = await runWith('', 0o555);
  if (readOnly.failures < 3) throw new Error('The folder could be written to.');
  console.log('A folder that can only be read stayed as it was.');
}

const folder = process.env[FOLDER];
if (folder) await tryAll(folder);
else await torture(Number(process.argv[2]) || 40);
