import { expect, test } from 'vitest';
import { createCombatClock, type LiveSegment } from './combat-clock';

const START = 1_000_000;

const fight = (elapsedMs: number, fields: Partial<LiveSegment> = {}): LiveSegment => ({
  state: 'active',
  firstHitAt: START,
  elapsedMs,
  ...fields,
});

/** The clock's reading this much after the first hit. */
function reader(total = false) {
  const clock = createCombatClock();
  return (
    segment: LiveSegment | null,
    after: number,
    recordedMs = segment?.elapsedMs ?? 0,
    revision = 1,
  ) => clock(segment, recordedMs, total, START + after, revision);
}

test('runs on between the hits, but not for ever and never back', () => {
  const read = reader();
  expect(read(fight(10_000), 12_000)).toBe(12_000);
  expect(read(fight(10_000), 17_000)).toBe(15_000);
  expect(read(fight(9000), 9500)).toBe(14_000);
  expect(read(fight(13_000, { state: 'finalized' }), 60_000)).toBe(14_000);
  expect(read(fight(500, { firstHitAt: START + 60_000 }), 61_000)).toBe(1000);
});

test('a timed parse ends with its time', () => {
  const read = reader();
  expect(read(fight(59_000, { timedParseMs: 60_000 }), 90_000)).toBe(60_000);
});

test('without a fight there is only the recorded time', () => {
  const read = reader();
  read(fight(10_000), 14_000);
  expect(read(fight(0, { state: 'waiting' }), 15_000, 7000)).toBe(7000);
  expect(read(null, 15_000, 7000)).toBe(7000);
  expect(read(fight(10_000), 10_500)).toBe(10_500);
});

test('the total goes on with the fight, and starts over with the totals', () => {
  const read = reader(true);
  expect(read(fight(10_000), 12_000, 100_000)).toBe(102_000);
  expect(read(fight(10_000), 12_000, 99_000)).toBe(102_000);
  // The two seconds that the fight has run ahead belong to the totals before.
  expect(read(fight(10_000), 12_000, 0, 2)).toBe(0);
  expect(read(fight(10_000), 13_000, 0, 2)).toBe(1000);
});

test('the total never steps back, whatever the last fight had run ahead', () => {
  const read = reader(true);
  expect(read(fight(10_000), 14_000, 10_000)).toBe(14_000);
  expect(read(fight(0, { state: 'waiting' }), 20_000, 10_000)).toBe(14_000);
  const next = { firstHitAt: START + 30_000 };
  expect(read(fight(1000, next), 31_000, 11_000)).toBe(14_000);
  expect(read(fight(5000, next), 35_000, 15_000)).toBe(15_000);
});
