import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { RunningGame } from '@/main/games/running-games';
import {
  DEFAULT_OVERLAY_SETTINGS,
  type GamePresence,
  type OverlaySettings,
} from '@/shared/overlay/overlay';
import { createFacts } from './facts';
import { createGamesWatch } from './games-watch';

vi.mock('electron', () => ({}));

const aion2 = (...pids: number[]): RunningGame => ({
  id: 'aion2',
  label: 'Aion 2',
  pids,
  source: 'known',
});
const library: RunningGame = { id: null, label: 'Hollow Deep', pids: [3], source: 'library' };

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** A machine with a game, and maybe another one behind it, and an overlay that watches them. */
function watched() {
  const machine = {
    game: null as RunningGame | null,
    another: null as RunningGame | null,
    forever: 'closed' as GamePresence['warcraftForever'],
    scans: 0,
    fails: false,
    enteredWorldAt: 0,
  };
  const supportedGameChanged = vi.fn();
  const recordFeatureUse = vi.fn();
  const facts = createFacts(DEFAULT_OVERLAY_SETTINGS);
  const options = {
    supportedGameChanged,
    recordFeatureUse,
    inWorld: (withinMs: number) => Date.now() - machine.enteredWorldAt <= withinMs,
    looked: vi.fn(),
  };
  const games = () => [machine.game, machine.another].flatMap((game) => game ?? []);
  let lastSeen: RunningGame[] = [];
  const runs = (pid: number) => games().some(({ pids }) => pids.includes(pid));
  const watch = createGamesWatch(facts, options, {
    gameStillRunning: ({ pids }) => pids.some(runs),
    gamesSideBySide: () => lastSeen,
    async runningGame() {
      machine.scans += 1;
      if (machine.fails) throw new Error('No list today');
      lastSeen = games();
      return machine.game;
    },
    warcraftForeverPresence: () => machine.forever,
  });
  facts.follow(watch.followFront);
  facts.follow(watch.endStartup);
  const choose = (mode: OverlaySettings['mode']) =>
    facts.change({ settings: { ...facts.now().settings, mode } });
  const wait = (ms = 5000) => vi.advanceTimersByTimeAsync(ms);
  return { machine, facts, choose, watch, wait, supportedGameChanged, recordFeatureUse };
}

test('a game that already runs is served at once, a new one after its start', async () => {
  const { machine, facts, watch, wait, recordFeatureUse } = watched();
  machine.game = aion2(1);
  watch.start();
  await wait(0);
  expect(facts.now().game).toEqual(aion2(1));
  expect(facts.now().startingUp).toBe(false);

  machine.game = aion2(2);
  await wait();
  expect(facts.now().startingUp).toBe(true);
  expect(recordFeatureUse).toHaveBeenCalledTimes(1);
  await wait(55_000);
  expect(facts.now().startingUp).toBe(true);
  await wait(5000);
  expect(facts.now().startingUp).toBe(false);

  // What was seen of the player before says nothing about the game that has just started.
  for (const pid of [3, 4]) {
    machine.game = aion2(pid);
    await wait();
    expect(facts.now().startingUp).toBe(true);
    await wait(20_000);
    expect(facts.now().startingUp).toBe(true);
    machine.enteredWorldAt = Date.now();
    facts.change();
    expect(facts.now().startingUp).toBe(false);
    await wait(60_000);
  }
});

test.each([
  ['known', 'Aion 2'],
  ['custom', null],
  ['library', null],
] as const)('of a %s game, the name that is counted is %s', async (source, game) => {
  const { machine, watch, wait, recordFeatureUse } = watched();
  machine.game = { ...aion2(1), source };
  watch.start();
  await wait(0);
  const use = { feature: 'overlay_game', action: 'detected' };
  expect(recordFeatureUse).toHaveBeenCalledWith(use, { detection: source, game });
});

test('a clock that is set back delays neither the next look nor the overlay', async () => {
  const { machine, facts, watch, wait } = watched();
  watch.start();
  await wait(0);
  machine.game = aion2(1);
  vi.setSystemTime(Date.now() - 7_200_000);
  await wait(15_000);
  expect(facts.now().game).toEqual(aion2(1));
  vi.setSystemTime(Date.now() - 7_200_000);
  await wait(60_000);
  expect(facts.now().startingUp).toBe(false);
});

test('while it is off, the overlay serves no game and looks once a minute', async () => {
  const { machine, facts, choose, watch, wait } = watched();
  choose('off');
  machine.game = aion2(1);
  watch.start();
  await wait(59_000);
  expect(machine.scans).toBe(1);
  expect(facts.now().game).toBeNull();
  expect(facts.now().gamePresence.runningGameId).toBe('aion2');
  await wait(5000);
  expect(machine.scans).toBe(2);
});

test('a game from a store is looked for again only after a minute', async () => {
  const { machine, watch, wait } = watched();
  machine.game = library;
  watch.start();
  await wait(59_000);
  expect(machine.scans).toBe(1);
  machine.game = null;
  await wait(5000);
  expect(machine.scans).toBe(2);
});

test('a check that comes a moment early does not put off the look', async () => {
  const { machine, watch, wait } = watched();
  machine.game = library;
  watch.start();
  await wait(1);
  await watch.rescan();
  await wait(59_999);
  expect(machine.scans).toBe(3);
});

test('a failed look keeps the game and says that nobody can tell', async () => {
  const { machine, facts, watch, wait } = watched();
  machine.game = aion2(1);
  watch.start();
  await wait(0);
  machine.fails = true;
  await wait(15_000);
  await watch.rescan();
  expect(facts.now().game).toEqual(aion2(1));
  expect(facts.now().gamePresence).toMatchObject({ available: false, warcraftForever: 'unknown' });
  machine.fails = false;
  await wait(15_000);
  expect(facts.now().gamePresence.available).toBe(true);
});

test('a supported game has ended only when no client of WoW Forever can be running', async () => {
  const { machine, watch, wait, supportedGameChanged } = watched();
  machine.game = aion2(1);
  watch.start();
  await wait(0);
  expect(supportedGameChanged).not.toHaveBeenCalled();
  machine.game = null;
  machine.forever = 'unknown';
  await wait(20_000);
  expect(supportedGameChanged).not.toHaveBeenCalled();
  machine.forever = 'closed';
  await wait();
  expect(supportedGameChanged.mock.calls).toEqual([[false]]);
  machine.game = aion2(2);
  await wait(15_000);
  expect(supportedGameChanged.mock.calls).toEqual([[false], [true]]);
});

test('of two games, the one is served that the player turned to last', async () => {
  const { machine, facts, watch, wait, supportedGameChanged } = watched();
  const turnTo = (processId: number) =>
    facts.change({ front: { kind: 'other', window: { handle: 1n, processId } } });
  const served = () => facts.now().game?.label;
  const wow: RunningGame = { ...aion2(7), id: 'wow', label: 'World of Warcraft' };
  machine.game = aion2(1);
  watch.start();
  turnTo(1);
  await wait(0);
  // It counts before the one that is played, and opens behind it.
  machine.game = wow;
  machine.another = aion2(1);
  await wait(30_000);
  expect(served()).toBe('Aion 2');
  // Looking something up between the two changes nothing.
  turnTo(99);
  await wait(30_000);
  expect(served()).toBe('Aion 2');
  turnTo(7);
  expect(served()).toBe('World of Warcraft');
  machine.game = aion2(1);
  await wait(15_000);
  expect(served()).toBe('Aion 2');
  expect(facts.now().startingUp).toBe(false);

  // One that opens beside the other is waited for, also by who looks after the other meanwhile.
  machine.game = wow;
  machine.another = null;
  await wait(15_000);
  machine.another = aion2(2);
  await wait(15_000);
  for (const _ of [1, 2]) {
    turnTo(2);
    expect(facts.now().startingUp).toBe(true);
    turnTo(7);
    expect(facts.now().startingUp).toBe(false);
  }
  // Whatever opens meanwhile changes nothing of its minute.
  machine.game = { ...wow, pids: [8] };
  await wait(15_000);
  turnTo(2);
  expect(facts.now().startingUp).toBe(true);
  await wait(35_000);
  expect(facts.now().startingUp).toBe(false);
  expect(supportedGameChanged).not.toHaveBeenCalled();
});

test('another client of the game that is played does not hold the overlay back', async () => {
  const { machine, facts, watch, wait } = watched();
  machine.game = aion2(1);
  watch.start();
  await wait(0);
  for (const clients of [aion2(1, 2), aion2(2)]) {
    machine.game = clients;
    await wait(15_000);
    expect(facts.now().game).toEqual(clients);
    expect(facts.now().startingUp).toBe(false);
  }

  // Nor does it show the overlay while both are still starting.
  machine.game = aion2(3);
  await wait(15_000);
  machine.game = aion2(3, 4);
  await wait(15_000);
  expect(facts.now().startingUp).toBe(true);
});

test('changed settings serve a running game without holding back', async () => {
  const { machine, facts, choose, watch, wait } = watched();
  choose('off');
  watch.start();
  await wait(0);
  machine.game = aion2(1);
  choose('playing');
  void watch.rescan();
  await wait(0);
  expect(facts.now().game).toEqual(aion2(1));
  expect(facts.now().startingUp).toBe(false);

  // Who turns the overlay off and on while the game starts wants to see it.
  machine.game = aion2(2);
  await wait();
  expect(facts.now().startingUp).toBe(true);
  choose('off');
  choose('playing');
  await wait();
  expect(facts.now().startingUp).toBe(false);
});

test('a game that ran while the overlay was off is not taken for one that starts', async () => {
  const { machine, facts, choose, watch, wait } = watched();
  choose('off');
  machine.game = aion2(1);
  watch.start();
  await wait(0);
  // The next check comes before the answer of the look that the settings ask for.
  choose('playing');
  await wait();
  expect(facts.now().game).toEqual(aion2(1));
  expect(facts.now().startingUp).toBe(false);
});

test('a look that ends after the overlay changes nothing', async () => {
  const { machine, facts, watch, wait } = watched();
  machine.game = aion2(1);
  const stop = watch.start();
  stop();
  await wait(60_000);
  expect(facts.now().game).toBeNull();
  expect(machine.scans).toBe(1);
});
