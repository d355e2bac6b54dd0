import { expect, test, vi } from 'vitest';
import {
  createFightReplay,
  playheadFraction,
  replayKeyPosition,
  storedReplaySpeed,
} from './fight-replay';

/** A replay whose time only passes when it is told to. */
function replayOf(duration: number, watched = true) {
  let now = 0;
  const timers = new Map<() => void, { every?: number; at: number }>();
  const add = (callback: () => void, every: number | undefined, at: number) => {
    timers.set(callback, { every, at });
    return () => void timers.delete(callback);
  };
  const remember = vi.fn();
  const replay = createFightReplay({
    duration,
    now: () => now,
    remember,
    timers: {
      every: (ms, callback) => add(callback, ms, now + ms),
      after: (ms, callback) => add(callback, undefined, now + ms),
    },
  });
  function pass(ms: number) {
    const until = now + ms;
    for (;;) {
      const due = [...timers].filter(([, { at }]) => at <= until);
      const [next] = due.sort(([, one], [, other]) => one.at - other.at);
      if (!next) break;
      const [callback, { every, at }] = next;
      now = at;
      if (every) timers.set(callback, { every, at: at + every });
      else timers.delete(callback);
      callback();
    }
    now = until;
  }
  const unwatch = watched ? replay.subscribe(() => {}) : () => {};
  return { replay, pass, unwatch, remember, timers };
}

test('the speed counts from the moment it is chosen', () => {
  const { replay, pass, remember } = replayOf(200);
  replay.play();
  pass(1000);
  expect(replay.position()).toBe(4);
  replay.setSpeed(16);
  expect(replay.position()).toBe(4);
  pass(1000);
  expect(replay.position()).toBe(20);
  expect(remember).toHaveBeenCalledExactlyOnceWith(16);
});

test('it stops at the end, and plays from the start again', () => {
  const { replay, pass, timers } = replayOf(3);
  replay.play();
  pass(5000);
  expect([replay.position(), replay.second(), replay.playing()]).toEqual([3, 3, false]);
  expect(timers.size).toBe(0);
  replay.toggle();
  pass(500);
  expect([replay.position(), replay.playing()]).toEqual([2, true]);
});

test('it stands still while nobody watches', () => {
  const { replay, pass, timers } = replayOf(200, false);
  replay.play();
  pass(1000);
  expect(timers.size).toBe(0);
  const unwatch = replay.subscribe(() => {});
  pass(1000);
  unwatch();
  pass(10_000);
  replay.subscribe(() => {});
  pass(1000);
  expect(replay.position()).toBe(8);
});

test('a held replay goes on from where it is let go', () => {
  const { replay, pass } = replayOf(200);
  replay.play();
  pass(1000);
  replay.scrub(100);
  pass(300);
  replay.scrub(120.5);
  pass(399);
  expect([replay.position(), replay.second(), replay.playing()]).toEqual([120.5, 4, true]);
  pass(1);
  expect(replay.second()).toBe(120);
  replay.scrub(60);
  replay.release();
  expect(replay.second()).toBe(60);
  pass(1000);
  expect(replay.position()).toBe(64);
});

test('figures change less often than the map', () => {
  const { replay, pass } = replayOf(200);
  const seconds = new Set<number>();
  const places = new Set<number>();
  replay.subscribe(() => {
    seconds.add(replay.second());
    places.add(replay.position());
  });
  replay.setSpeed(16);
  replay.play();
  pass(1000);
  expect(places.size).toBe(21);
  expect(seconds.size).toBeLessThanOrEqual(11);
});

test.each([
  [5, 'ArrowRight', true, 12],
  [0.4, 'ArrowLeft', false, 0],
  [5, 'Home', false, 0],
  [5, 'End', false, 12],
  [5, 'PageDown', false, null],
])('from second %s, %s leads on', (position, key, shift, expected) => {
  expect(replayKeyPosition(position, 12, key, shift)).toBe(expected);
});

test('the playhead stands on the last complete sample', () => {
  expect(playheadFraction(5, 0, 9)).toBe(4 / 9);
  expect(playheadFraction(0, 0, 9)).toBe(0);
  expect(playheadFraction(10, 0, 9)).toBe(1);
  expect([playheadFraction(0, 0, 0), playheadFraction(0.1, 0, 0)]).toEqual([0, 1]);
});

test('only a speed that is offered is remembered', () => {
  const getItem = vi.fn();
  vi.stubGlobal('localStorage', { getItem });
  const read = (stored: string | null) => {
    getItem.mockReturnValue(stored);
    return storedReplaySpeed();
  };
  expect(['16', '3', '04', '', 'abc', null].map(read)).toEqual([16, 4, 4, 4, 4, 4]);
  getItem.mockImplementation(() => {
    throw new Error('blocked');
  });
  expect(storedReplaySpeed()).toBe(4);
  vi.unstubAllGlobals();
});
