import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { appendFile, truncate } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { sha256 } from '@/main/system/sha256';
import type { DiagnosticContext } from '@/shared/capture/aion2-diagnostics';
import {
  type ListedCombat,
  LOCAL_FAVORITES,
  LOCAL_FIGHTS,
  listedCombat,
  newestFirst,
  retainedCombats,
} from '@/shared/fights/aion2-combat-summary';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';

import { Aion2CombatHistory, type CombatHistoryOptions } from './aion2-combat-history';
import { partyFight } from './stored-fight';

const NOT_SAVED = 'Combat history could not be saved. Your existing file has been kept.';
const sample = sampleFight({ durationMs: 20_000 });
const finished = sample.own();

vi.mock('node:fs/promises', async (load) => {
  const fs = await load<typeof import('node:fs/promises')>();
  return { ...fs, appendFile: vi.fn(fs.appendFile), truncate: vi.fn(fs.truncate) };
});

let folder = '';
let file = '';

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'fights-'));
  file = join(folder, `aion2-combats-${sha256('mira')}.json`);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => rmSync(folder, { recursive: true }));
});

const open = (options: Partial<CombatHistoryOptions> = {}) =>
  new Aion2CombatHistory({ directory: folder, appVersion: '1.2.3', userId: 'mira', ...options });

/** The sample fight as if it had begun at another time. */
function fightAt(startedAt: number): EncounterSnapshot {
  return { ...finished, firstHitAt: startedAt, lastHitAt: startedAt + finished.elapsedMs };
}

function running(startedAt: number, elapsedMs: number): EncounterSnapshot {
  const { detail: _, ...figures } = fightAt(startedAt);
  const rates = { dps: (figures.damage * 1000) / elapsedMs, hps: 0, healing: 0 };
  const lastHitAt = startedAt + elapsedMs;
  return { ...figures, ...rates, state: 'active', reason: null, elapsedMs, lastHitAt };
}

/** A file with this many small fights, the newest first. */
function fill(count: number) {
  const { detail: _, ...snapshot } = finished;
  const combats = Array.from({ length: count }, (_, i) => {
    const firstHitAt = 1_000_000 - i * 1000;
    return {
      version: 1,
      scope: 'own',
      sourceKey: sha256(`fight ${i}`),
      adapterVersion: '1.0.0',
      snapshot: { ...snapshot, firstHitAt, lastHitAt: firstHitAt + snapshot.elapsedMs },
    };
  });
  writeFileSync(file, JSON.stringify(combats));
  return combats;
}

const startTimes = async (history: Aion2CombatHistory) =>
  (await history.combats()).map(({ snapshot }) => snapshot.firstHitAt);

/** Lets no fight be written until the returned function is called. */
function fillDisk() {
  const full = Object.assign(new Error('The disk is full.'), { code: 'ENOSPC' });
  vi.mocked(appendFile).mockRejectedValue(full);
  return () => void vi.mocked(appendFile).mockReset();
}

const copies = () => readdirSync(folder).filter((name) => name.includes('.corrupt-'));

test('a first run has an empty history', async () => {
  const history = open();
  expect(history.footprint()).toEqual({ savedFights: null, historyBytes: null });
  expect(await history.combats()).toEqual([]);
  expect(await history.favorites()).toEqual([]);
  expect(await history.publications()).toEqual({});
  expect(history.footprint()).toEqual({ savedFights: 0, historyBytes: 0 });
  expect(readdirSync(folder)).toEqual([]);
  expect(() => open({ userId: '' })).toThrow('requires a Brevane account');
});

test('finished fights are kept once each, newest first, for the next process too', async () => {
  const kept = vi.fn();
  const history = open({ kept });
  const { name, classId, serverId } = sample.party().members[0]!;
  const identity = { name: name!, serverId: serverId!, classId };
  await history.remember(fightAt(5000), identity);
  const revision = await history.revision();
  await history.rememberParty(sample.party(), { name, combatPower: 400_000 }, identity);
  await history.remember(fightAt(9000), { ...identity, name: 'Somebody' });
  await history.remember(fightAt(5000), identity);
  await history.remember({ ...fightAt(1), state: 'active', reason: null });
  expect(kept).toHaveBeenCalledTimes(4);
  expect(await history.revision()).toBeGreaterThan(revision);

  const next = open();
  const combats = await next.combats();
  expect(combats).toEqual(await history.combats());
  expect(combats.map(({ scope, snapshot }) => [scope, snapshot.ownServerId])).toEqual([
    ['party', serverId],
    ['own', null],
    ['own', serverId],
  ]);
  expect(combats[0]).toMatchObject({ adapterVersion: '1.2.3', snapshot: { ownKey: 'member-1' } });
  expect(next.footprint()).toEqual({
    savedFights: 3,
    historyBytes: readFileSync(file).length,
  });
});

test('a reader takes a long list bit by bit, and whole fights one by one', async () => {
  fill(LOCAL_FIGHTS - 1);
  const history = open();
  await history.rememberParty(sample.party());
  const all = await history.combats();
  expect(all[0]?.snapshot.detail).toBeDefined();

  const held = new Set<unknown>();
  const listed: ListedCombat[] = [];
  for (let portion = 0; portion < 2; portion++) {
    const { combats, order } = await history.listedBeyond(held);
    expect(order).toEqual(all.map(({ sourceKey }) => sourceKey));
    for (const { sourceKey } of combats) held.add(sourceKey);
    listed.push(...combats);
  }
  expect(listed).toEqual(all.map(listedCombat));
  expect((await history.listedBeyond(held)).combats).toEqual([]);
});

test('a new fight leaves the long file alone until no game runs', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  fill(LOCAL_FIGHTS);
  let playing = true;
  const history = open({ gameRuns: () => playing });
  await history.listed();
  const before = readFileSync(file);
  await history.remember(fightAt(2_000_000));
  await history.remember(fightAt(3_000_000));
  vi.advanceTimersByTime(600_000);
  await history.flush();
  expect(readFileSync(file)).toEqual(before);
  const times = await startTimes(history);
  expect([times.length, ...times.slice(0, 3)]).toEqual([100, 3_000_000, 2_000_000, 1_000_000]);

  playing = false;
  vi.advanceTimersByTime(60_000);
  await history.flush();
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual(await history.combats());
  expect(existsSync(`${file}.recent`)).toBe(false);
  expect(await startTimes(history)).toEqual(times);
});

test.each<[string, (recent: string) => unknown]>([
  ['while it wrote the next fight', (recent) => `${recent}{"version":1,"sco`],
  ['before the oldest fight had made room', (recent) => recent.replace(/\[.*\]\n$/, '')],
  [
    'before it forgot what it had merged',
    async (recent) => {
      await open().listed();
      return recent;
    },
  ],
])('a process that ends %s loses nothing', async (_when, left) => {
  fill(LOCAL_FIGHTS);
  const history = open();
  await history.remember(fightAt(2_000_000));
  const before = await history.combats();
  const recent = readFileSync(`${file}.recent`, 'utf8');
  writeFileSync(`${file}.recent`, `${await left(recent)}`);
  expect(await open().combats()).toEqual(before);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual(before);
  expect(copies()).toEqual([]);
});

test('the list needs none of the fights, and the one that is opened shows that it is damaged', async () => {
  const [first] = fill(3);
  utimesSync(file, 1e9, 1e9);
  await open().listed();
  const { length } = JSON.stringify(first);
  writeFileSync(
    file,
    readFileSync(file, 'utf8').replace(JSON.stringify(first), ' '.repeat(length)),
  );
  utimesSync(file, 1e9, 1e9);
  const history = open();
  expect(await history.listed()).toHaveLength(3);
  expect(copies()).toHaveLength(0);
  expect(await history.combat(first!.sourceKey)).toBeNull();
  expect(copies()).toHaveLength(1);
});

test('the order of the members in a key follows no language', () => {
  const { detail: _, ownKey: __, ...party } = sample.party();
  const names = ['a', 'B', 'c', 'D', 'e', 'F', 'g', 'H'];
  const members = party.members.map((member, i) => ({ ...member, key: names[i]! }));
  const ordered = ['B', 'D', 'F', 'H', 'a', 'c', 'e', 'g'].map((key) => {
    const { name, classId } = members.find((member) => member.key === key)!;
    return [key, name, classId];
  });
  const fight = partyFight({ ...party, members }, null, null, '1');
  expect(fight?.sourceKey).toBe(sha256(JSON.stringify(['party', party.firstHitAt, ordered])));
});

test('nobody else of the same name is given the own combat power', () => {
  const { members, ...party } = sample.party();
  const name = members[0]!.name!;
  const namesakes = members.map((member, i) => ({
    ...member,
    name,
    serverId: 1301 + i,
    combatPower: null,
  }));
  const identity = { name, serverId: 1302, classId: null };
  const own = { name, combatPower: 400_000 };
  const fight = partyFight({ ...party, members: namesakes }, own, identity, '1')!;
  const known = fight.snapshot.members.filter(({ combatPower }) => combatPower !== null);
  expect(known.map(({ key }) => key)).toEqual([fight.snapshot.ownKey]);

  // The character known last may be another one than the meter's, on another server.
  const alone = { ...party, members: namesakes.slice(0, 1) };
  const former = partyFight(alone, own, { ...identity, name: 'Somebody' }, '1')!;
  expect(former.snapshot.members[0]!.combatPower).toBe(400_000);
});

test('the oldest fights make room, favorites never', () => {
  const fights = Array.from({ length: LOCAL_FIGHTS + 2 }, (_, i) => ({
    sourceKey: String(i),
    snapshot: { firstHitAt: i || null },
  }));
  const retained = retainedCombats(newestFirst(fights), ['0', '2']);
  const kept = retained.map(({ sourceKey }) => Number(sourceKey));
  expect(kept).toHaveLength(LOCAL_FIGHTS);
  expect(kept.slice(-3)).toEqual([4, 2, 0]);
});

test('a full history keeps its oldest favorite', async () => {
  const oldest = fill(LOCAL_FIGHTS).at(-1)!.sourceKey;
  const history = open();
  await history.setFavorite(oldest, true);
  await history.remember(fightAt(2_000_000));
  expect((await history.combats()).at(-1)?.sourceKey).toBe(oldest);
});

test.each([
  ['a torn file', () => readFileSync(file, 'utf8').slice(0, -20)],
  ['an empty file', () => ''],
  ['something else', () => '{"version":1}'],
  ['too many fights', () => JSON.stringify(fill(LOCAL_FIGHTS + 1))],
])('%s is set aside once and never overwritten', async (_what, damage) => {
  fill(3);
  const text = damage();
  writeFileSync(file, text);
  const history = open();
  await history.remember(fightAt(7000));
  const notice =
    'Your saved fight history was damaged. A copy was kept and new fights will be saved again.';
  expect([history.status(), history.status()]).toEqual([notice, notice]);
  const later = performance.now() + 60_000;
  const aMinuteOn = vi.spyOn(performance, 'now').mockReturnValue(later);
  expect(history.status()).toBeNull();
  aMinuteOn.mockRestore();
  expect(await startTimes(history)).toEqual([7000]);
  expect(copies().map((copy) => readFileSync(join(folder, copy), 'utf8'))).toEqual([text]);
});

test('damaged fights are set aside, the others stay', async () => {
  const [first, second, ...others] = fill(10);
  const combats = [
    { ...first, snapshot: { ...first?.snapshot, elapsedMs: 'long' } },
    { ...second, scope: 'guild' },
    ...others,
  ];
  const text = JSON.stringify(combats);
  writeFileSync(file, text);
  const history = open();
  expect(await history.combats()).toHaveLength(8);
  expect(history.status()).toBe(
    '2 damaged fights could not be read and were set aside. A copy was kept.',
  );
  expect(copies().map((copy) => readFileSync(join(folder, copy), 'utf8'))).toEqual([text]);
  expect(await open().combats()).toHaveLength(8);
  expect(copies()).toHaveLength(1);
});

test('a damaged fight that has just been added is set aside once, even alone', async () => {
  writeFileSync(`${file}.recent`, 'half a fight\n');
  for (const _start of ['first', 'second']) expect(await open().listed()).toEqual([]);
  expect(copies()).toHaveLength(1);
});

test('a history that something else laid out anew is read and added to', async () => {
  const combats = fill(2).map(({ version, ...rest }) => ({ ...rest, version }));
  writeFileSync(file, JSON.stringify(combats, null, 2));
  const history = open();
  await history.remember(fightAt(2_000_000));
  expect(await startTimes(history)).toEqual([2_000_000, 1_000_000, 999_000]);
  // An older version of the app leaves the index as it was.
  await open().listed();
  fill(4);
  expect(await open().listed()).toHaveLength(4);
  expect(copies()).toEqual([]);
});

test('a fight that could not be written is saved as soon as it can be', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const kept = vi.fn();
  const history = open({ kept });
  await history.remember(fightAt(1000));
  await history.checkpoint(running(2000, 20_000));
  const diskHasRoom = fillDisk();
  await expect(history.remember(fightAt(2000))).rejects.toThrow(NOT_SAVED);
  // All that is left of it if the app ends now.
  expect(existsSync(`${file}.checkpoint`)).toBe(true);
  expect([history.status(), history.status()]).toEqual([NOT_SAVED, NOT_SAVED]);
  expect(await startTimes(history)).toEqual([2000, 1000]);
  expect(await startTimes(open())).toEqual([1000]);
  expect(history.saving()).toBe(true);
  await history.flush();
  expect(history.saving()).toBe(true);

  vi.advanceTimersByTime(60_000);
  await history.flush();
  diskHasRoom();
  vi.advanceTimersByTime(10_000);
  expect(await startTimes(history)).toEqual([2000, 1000]);
  await history.remember(fightAt(3000));
  expect(await startTimes(history)).toEqual([3000, 2000, 1000]);
  expect([history.status(), history.saving()]).toEqual([null, false]);
  expect(kept.mock.calls.map(([{ snapshot }]) => snapshot.firstHitAt)).toEqual([1000, 2000, 3000]);
});

test('a fight is saved though a virus scanner still looks at the one before', async () => {
  const history = open();
  await history.remember(fightAt(1000));
  vi.mocked(truncate).mockRejectedValueOnce(Object.assign(new Error(), { code: 'EBUSY' }));
  await history.remember(fightAt(2000));
  expect(await startTimes(open())).toEqual([2000, 1000]);
});

test('a fight that waits to be written is listed, and can be deleted', async () => {
  const history = open();
  await history.remember(fightAt(1000));
  await history.checkpoint(running(2000, 20_000));
  const revision = await history.revision();
  const diskHasRoom = fillDisk();
  await expect(history.remember(fightAt(2000))).rejects.toThrow(NOT_SAVED);
  expect(await history.revision()).not.toBe(revision);
  const [{ sourceKey }] = (await history.listed()) as [ListedCombat];
  expect((await history.combat(sourceKey))?.snapshot).toMatchObject(fightAt(2000));
  await expect(history.remove(sourceKey)).rejects.toThrow(NOT_SAVED);
  expect(await startTimes(history)).toEqual([2000, 1000]);
  diskHasRoom();
  await history.remove(sourceKey);
  expect(history.status()).toBeNull();
  expect(await startTimes(open())).toEqual([1000]);
  await history.remember(fightAt(3000));
  expect(await startTimes(history)).toEqual([3000, 1000]);
});

test('nothing is left when all is deleted while one fight too many waits to be written', async () => {
  fill(LOCAL_FIGHTS);
  const history = open();
  const diskHasRoom = fillDisk();
  await expect(history.remember(fightAt(2_000_000))).rejects.toThrow(NOT_SAVED);
  diskHasRoom();
  await history.clear();
  expect(await startTimes(history)).toEqual([]);
});

test('favorites are marked, counted and kept when everything else is deleted', async () => {
  const keys = fill(LOCAL_FAVORITES + 2).map(({ sourceKey }) => sourceKey);
  const history = open();
  for (const key of keys.slice(0, LOCAL_FAVORITES)) await history.setFavorite(key, true);
  const revision = await history.revision();
  await history.setFavorite(keys[0]!, true);
  expect(await history.revision()).toBe(revision);
  await expect(history.setFavorite(keys.at(-1)!, true)).rejects.toThrow(
    'Up to 50 fights on this PC can be favorites. Unfavorite one first.',
  );
  await expect(history.setFavorite(sha256('gone'), true)).rejects.toThrow('no longer on this PC');
  await expect(history.setFavorite('../x', true)).rejects.toThrow('Invalid combat key');

  expect(await history.clear()).toEqual({ removed: 2, kept: LOCAL_FAVORITES });
  expect(await history.clear()).toEqual({ removed: 0, kept: LOCAL_FAVORITES });
  await history.remove(keys[0]!);
  expect(await history.favorites()).toEqual(keys.slice(1, LOCAL_FAVORITES));
  expect(JSON.parse(readFileSync(`${file}.favorites`, 'utf8'))).not.toContain(keys[0]);
});

test('a deleted favorite is gone, also when the list of them can not be written', async () => {
  const [fight, other] = fill(2).map(({ sourceKey }) => sourceKey);
  const history = open();
  await history.setFavorite(fight!, true);
  mkdirSync(`${file}.favorites.tmp`);
  await history.remove(fight!);
  expect((await history.combats()).map(({ sourceKey }) => sourceKey)).toEqual([other]);
  expect(await history.favorites()).toEqual([]);
});

test.each(['favorites', 'publications'])(
  'an unreadable list of %s changes nothing',
  async (name) => {
    const [fight] = fill(LOCAL_FIGHTS);
    const key = fight!.sourceKey;
    const history = open();
    // Reading a folder fails like reading a locked file: it says nothing about the contents.
    mkdirSync(`${file}.${name}`);
    const before = readFileSync(file, 'utf8');
    await expect(history.remove(key)).rejects.toThrow(NOT_SAVED);
    await expect(history.clear()).rejects.toThrow(NOT_SAVED);
    if (name === 'favorites') {
      await expect(history.setFavorite(key, true)).rejects.toThrow('could not be read');
      await expect(history.remember(fightAt(5e6))).rejects.toThrow(NOT_SAVED);
    } else {
      const publication = { uploadId: 'a', published: false };
      await expect(history.recordPublication(key, publication)).rejects.toThrow(NOT_SAVED);
    }
    expect(readFileSync(file, 'utf8')).toBe(before);
  },
);

const context: DiagnosticContext = {
  version: 1,
  metadata: {
    vantorVersion: '1.2.3',
    platform: 'linux',
    arch: 'x64',
    osRelease: '6.1',
    sessionId: 'a1',
    collectorProtocol: 1,
  },
  fromAt: 1000,
  toAt: 5000,
  truncated: false,
  entries: [{ at: 1000, event: 'capture-start', fields: { phase: 'ready' } }],
  latest: {},
};

test('a fight takes its copy and its support context along when it goes', async () => {
  const history = open({ supportContext: (firstHitAt) => (firstHitAt === 2000 ? null : context) });
  for (const time of [1000, 2000, 3000]) await history.remember(fightAt(time));
  const [newest, middle, oldest] = (await history.combats()).map(({ sourceKey }) => sourceKey);
  const publication = { uploadId: 'upload1', published: true };
  for (const key of [oldest, newest, sha256('gone')]) {
    await history.recordPublication(key!, publication);
  }
  expect(Object.keys(await history.publications())).toEqual([newest, oldest]);
  expect(await open().diagnostics(newest!)).toEqual(context);
  expect(await history.diagnostics(middle!)).toBeNull();

  await history.remove(newest!);
  expect(await history.diagnostics(newest!)).toBeNull();
  expect(await history.diagnostics(oldest!)).toEqual(context);
  await open().listed();
  const stored = (name: string) => Object.keys(JSON.parse(readFileSync(`${file}.${name}`, 'utf8')));
  expect([stored('publications'), stored('diagnostics')]).toEqual([[oldest], [oldest]]);
});

test('two stores of one account lose nothing to each other', async () => {
  const [oldest] = fill(1);
  const [before, returned] = [open(), open()];
  await Promise.all([before.remember(fightAt(2_000_000)), returned.remember(fightAt(3_000_000))]);
  const times = [3_000_000, 2_000_000, 1_000_000];
  expect(await startTimes(returned)).toEqual(times);
  const newest = (await returned.listed())[0]!;
  await Promise.all([
    before.setFavorite(oldest!.sourceKey, true),
    returned.setFavorite(newest.sourceKey, true),
  ]);
  expect(await returned.favorites()).toHaveLength(2);
  // A third one brings them all into the long file, which the others know as it was.
  await open().listed();
  expect(await startTimes(returned)).toEqual(times);
});

test('a running fight is noted from time to time, and saved by the next process', async () => {
  const history = open();
  const noted = () => {
    const text = existsSync(`${file}.checkpoint`) && readFileSync(`${file}.checkpoint`, 'utf8');
    return text ? JSON.parse(text).own.snapshot.elapsedMs : null;
  };
  const steps = [
    [14_999, null],
    [15_000, 15_000],
    [44_999, 15_000],
    [45_000, 45_000],
  ] as const;
  for (const [elapsedMs, expected] of steps) {
    await history.checkpoint(running(1000, elapsedMs));
    expect(noted()).toBe(expected);
  }
  await history.checkpoint(running(90_000, 16_000));
  expect(noted()).toBe(16_000);

  const next = open();
  const [combat] = await next.combats();
  const interrupted = {
    state: 'finalized',
    reason: 'interrupted',
    quality: 'incomplete',
    dps: null,
  };
  expect(combat).toMatchObject({ snapshot: { firstHitAt: 90_000, ...interrupted } });
  expect(existsSync(`${file}.checkpoint`)).toBe(false);
});

test('a note of a fight that was saved in time adds nothing', async () => {
  const history = open();
  await history.checkpoint(running(1000, 20_000));
  const checkpoint = readFileSync(`${file}.checkpoint`);
  const { detail: _, ...group } = sample.party();
  await history.checkpointParty({ ...group, state: 'active', reason: null });
  await history.remember(fightAt(1000));
  expect(Object.keys(JSON.parse(readFileSync(`${file}.checkpoint`, 'utf8')))).toEqual(['party']);
  // As if the process had ended between saving the fight and dropping the note.
  writeFileSync(`${file}.checkpoint`, checkpoint);
  expect(await open().combats()).toHaveLength(1);
  expect(existsSync(`${file}.checkpoint`)).toBe(false);
});

test('a fight that can not be restored yet is not forgotten', async () => {
  await open().checkpoint(running(1000, 20_000));
  const diskHasRoom = fillDisk();
  const history = open();
  await history.flush();
  expect(history.status()).toMatch('could not be restored. It is tried again later.');
  await history.checkpoint(running(90_000, 20_000));
  diskHasRoom();
  await history.remember(fightAt(90_000));
  expect(await startTimes(history)).toEqual([90_000, 1000]);
});

test('fights that nobody wants are not kept', async () => {
  const history = open({ keeps: ({ snapshot }) => snapshot.firstHitAt !== 1000 });
  await history.remember(fightAt(1000));
  await history.remember(fightAt(2000));
  expect(await startTimes(history)).toEqual([2000]);
});
