import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { saveKept } from '@/main/system/kept-file';
import type { DaevanionBoards } from '@/shared/readings/aion2-daevanion';
import type { PetCollection } from '@/shared/readings/aion2-pets';
import type { PvpSession } from '@/shared/readings/aion2-pvp';
import { type FarmingSession, farmingActiveMs, KINA_ITEM_ID } from '@/shared/readings/farming';
import { daevanionStore } from './aion2-daevanion';
import { farmingHistory, farmingTracker } from './aion2-farming';
import { petStore } from './aion2-pet-store';
import { pvpHistory } from './aion2-pvp-history';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'readings-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const onlyFile = () => join(folder, readdirSync(folder)[0]!);
const stored = () => JSON.parse(readFileSync(onlyFile(), 'utf8'));

/** 71 bytes, as long as the game lets a name be. */
const LONG_NAME = `${'n'.repeat(71)}`;

const boards = (name: string | null, readAt: number): DaevanionBoards => ({
  name,
  serverId: 1301,
  boards: [],
  complete: true,
  editedAt: null,
  editedBoardId: null,
  readAt,
});

test('the boards of the 24 characters read last are kept', () => {
  const store = daevanionStore(folder);
  for (let at = 25; at > 0; at--) store.save(boards(`c${at}`, at));
  store.save(boards(null, 99));
  const reopened = daevanionStore(folder);
  const load = (name: string) => reopened.load({ name, serverId: 1301 });
  expect(load('c25')).toEqual(boards('c25', 25));
  expect(load('c1')).toBeNull();
  expect(Object.keys(stored())).toHaveLength(24);
});

test('a damaged entry costs one record; a damaged file is kept beside the next one', () => {
  daevanionStore(folder).save(boards('a', 1));
  writeFileSync(onlyFile(), JSON.stringify({ ...stored(), '1301:b': { boards: 5 } }));
  expect(daevanionStore(folder).load({ name: 'a', serverId: 1301 })).not.toBeNull();
  writeFileSync(onlyFile(), '{"1301:a');
  const store = daevanionStore(folder);
  expect(store.load({ name: 'a', serverId: 1301 })).toBeNull();
  store.save(boards('c', 3));
  store.save(boards('d', 4));
  const files = readdirSync(folder).map((name) => readFileSync(join(folder, name), 'utf8'));
  expect(files).toHaveLength(2);
  expect(files).toContain('{"1301:a');
});

const pets = (change: Partial<PetCollection> = {}): PetCollection => ({
  serverId: 1301,
  pets: [],
  complete: true,
  source: 'capture',
  readAt: 5,
  lastSoul: { petId: 1, amount: 2, at: 3 },
  ...change,
});

test('the full list of pets is not replaced by a few souls', () => {
  const store = petStore(folder, 'mira');
  store.save(pets({ complete: false, readAt: 1 }));
  store.save(pets());
  store.save(pets({ complete: false, readAt: 9 }));
  expect(petStore(folder, 'mira').load(1301)).toEqual(pets({ source: 'saved', lastSoul: null }));
  expect(petStore(folder, 'somebody').load(1301)).toBeNull();
  expect(readdirSync(folder)).toEqual([expect.stringMatching(/^aion2-pets-[0-9a-f]{64}\.json$/)]);

  writeFileSync(onlyFile(), JSON.stringify({ 1302: pets() }));
  expect(petStore(folder, 'mira').load(1302)).toBeNull();
});

test('what happens while a file is held by something else is added to what it holds', () => {
  const warning = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const farmed = (startedAt: number): FarmingSession => ({
    character: null,
    clock: { state: 'ended', activeMs: 1, endedAt: startedAt },
    items: [{ itemId: 7, amount: 1, pickups: 1, lastAt: 1 }],
    startedAt,
  });
  const openAll = () => ({
    boards: daevanionStore(folder),
    pets: petStore(folder, 'mira'),
    farming: farmingHistory(folder, 'mira'),
    pvp: pvpHistory(folder, 'mira'),
  });
  const known = ({ farming, pvp: history, ...stores }: ReturnType<typeof openAll>) => [
    stores.boards.load({ name: 'a', serverId: 1301 })?.complete,
    stores.pets.load(1301)?.complete,
    farming.sessions().map(({ startedAt }) => startedAt),
    history.sessions().map(({ endedAt }) => endedAt),
  ];
  const before = openAll();
  before.boards.save(boards('a', 1));
  before.pets.save(pets());
  before.farming.remember(farmed(1));
  before.pvp.checkpoint(running(1), true);

  const names = readdirSync(folder);
  const path = (name: string) => join(folder, name);
  for (const name of names) {
    renameSync(path(name), path(`held-${name}`));
    symlinkSync(path(name), path(name));
  }
  const now = openAll();
  now.boards.save({ ...boards('a', 2), complete: false });
  now.pets.save(pets({ complete: false, readAt: 9 }));
  now.farming.remember(farmed(2));
  now.pvp.remember(pvp(2));
  expect(known(now)).toEqual([false, false, [2], [2]]);

  for (const name of names) renameSync(path(`held-${name}`), path(name));
  const all = [true, true, [2, 1], [2, 1]];
  expect(known(now)).toEqual(all);
  expect(known(openAll())).toEqual(all);
  expect(readdirSync(folder)).toEqual(names);
  warning.mockRestore();
});

test('what cannot be written is not forgotten, and written before the app ends', () => {
  const warning = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const missing = join(folder, 'missing');
  daevanionStore(missing).save(boards('a', 1));
  expect(warning).toHaveBeenCalledWith('[aion2-daevanion] could not save', expect.any(Error));
  const kept = () => daevanionStore(missing).load({ name: 'a', serverId: 1301 });
  expect(kept()).not.toBeNull();
  saveKept();
  mkdirSync(missing);
  saveKept();
  expect(readdirSync(missing)).toEqual(['aion2-daevanion.json']);
  expect(kept()).not.toBeNull();
  warning.mockRestore();
});

function farm() {
  vi.useFakeTimers({ now: 1000 });
  onTestFinished(() => void vi.useRealTimers());
  const tracker = farmingTracker();
  tracker.keepHistory(farmingHistory(folder, 'mira'));
  const loot = (itemId: number, amount: number, gainedAt = Date.now()) =>
    tracker.loot([{ itemId, amount, gainedAt }]);
  return { tracker, loot };
}

test('a farming session counts what is looted while its clock runs', () => {
  const { tracker, loot } = farm();
  expect(tracker.command('pause', null)).toBeNull();
  tracker.command('start', { name: LONG_NAME, serverId: 1301 });
  loot(930100001, 1000);
  loot(KINA_ITEM_ID, 500);
  loot(7, 1, 999);
  vi.advanceTimersByTime(3000);
  tracker.command('pause', null);
  loot(7, 1);
  vi.advanceTimersByTime(5000);
  tracker.command('resume', null);
  loot(7, 1, 8999);
  loot(8, 3);
  expect(tracker.command('end', null)).toBeNull();
  const [session] = stored();
  expect(session).toEqual<FarmingSession>({
    character: { name: LONG_NAME, serverId: 1301 },
    clock: { state: 'ended', activeMs: 3000, endedAt: 9000 },
    items: [
      { itemId: 8, amount: 3, pickups: 1, lastAt: 9000 },
      { itemId: KINA_ITEM_ID, amount: 1500, pickups: 2, lastAt: 1000 },
    ],
    startedAt: 1000,
  });
});

test('a farming session keeps its time and its loot when the clock is set', () => {
  const { tracker, loot } = farm();
  const HOUR = 3_600_000;
  vi.setSystemTime(10 * HOUR);
  tracker.command('start', null);
  for (const hours of [-3, 2.5]) {
    vi.advanceTimersByTime(HOUR);
    tracker.command('resume', null);
    loot(7, 100);
    vi.setSystemTime(Date.now() + hours * HOUR);
    loot(7, 100);
  }
  expect(farmingActiveMs(tracker.session()!, Date.now())).toBe(2 * HOUR);
  tracker.command('end', null);
  const [session] = farmingHistory(folder, 'mira').sessions();
  expect(session).toMatchObject({ clock: { activeMs: 2 * HOUR }, items: [{ amount: 400 }] });
});

test('a farming session ends with its character and its account', () => {
  const { tracker, loot } = farm();
  const starts = () => tracker.history().map(({ startedAt }) => startedAt);
  // Started before the character has entered the world, for the one that was played last.
  tracker.command('start', { name: 'Oswin', serverId: 1301 });
  tracker.characterSeen({ name: 'Maerwyn', serverId: null });
  tracker.characterSeen({ name: 'Maerwyn', serverId: 1301 });
  loot(7, 1);
  tracker.characterSeen({ name: 'Oswin', serverId: 1301 });
  expect([tracker.session(), starts()]).toEqual([null, [1000]]);

  vi.setSystemTime(2000);
  tracker.command('start', null);
  tracker.command('start', null);
  expect(starts()).toEqual([1000]);
  loot(7, 1);
  tracker.keepHistory(farmingHistory(folder, 'other'));
  expect(starts()).toEqual([]);
  tracker.keepHistory(farmingHistory(folder, 'mira'));
  expect(starts()).toEqual([2000, 1000]);
  expect(tracker.forget(5)).toHaveLength(2);
  expect(tracker.forget(2000)).toHaveLength(1);
});

const pvp = (last: number, change: Partial<PvpSession> = {}): PvpSession => ({
  id: `0b0e7c1e-58a1-4d3c-9a51-${String(last).padStart(12, '0')}`,
  character: { name: LONG_NAME, serverId: 1301 },
  mapId: 62,
  startedAt: 1,
  endedAt: last,
  lastObservedAt: last,
  partial: false,
  endReason: 'stopped',
  sent: 0,
  incoming: 0,
  healing: 0,
  deaths: 0,
  ...change,
});
const running = (last: number) => pvp(last, { endedAt: null, endReason: null });

test('a PvP session that the app went down in is finished at the next start', () => {
  const history = pvpHistory(folder, 'mira');
  history.remember(pvp(5));
  history.checkpoint(running(9), true);
  expect(pvpHistory(folder, 'mira').sessions()).toEqual([
    pvp(9, { partial: true, endReason: 'capture-ended' }),
    pvp(5),
  ]);
  expect(stored().current).toBeNull();
});

test('checkpoints are five seconds apart unless they matter, and the last one is not left out', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const history = pvpHistory(folder, 'mira');
  const written = () => stored().current?.lastObservedAt;
  history.checkpoint(running(1), false);
  history.checkpoint(running(2), false);
  expect(written()).toBe(1);
  history.checkpoint(running(3), true);
  expect(written()).toBe(3);
  history.checkpoint(running(4), false);
  vi.advanceTimersByTime(4999);
  expect(written()).toBe(3);
  vi.advanceTimersByTime(1);
  expect(written()).toBe(4);
});

test('the newest 50 PvP sessions are kept, each once', () => {
  const history = pvpHistory(folder, 'mira');
  for (let last = 1; last <= 51; last++) history.remember(pvp(last));
  history.remember(pvp(30));
  const ends = pvpHistory(folder, 'mira')
    .sessions()
    .map((session) => session.endedAt);
  expect([ends.length, ends[0], ends[1], ends.at(-1)]).toEqual([50, 30, 51, 2]);
});
