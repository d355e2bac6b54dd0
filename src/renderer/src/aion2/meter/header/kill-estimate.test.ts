import { expect, test } from 'vitest';
import { createKillEstimate, type KillReading } from './kill-estimate';

const MAX_HP = 1_000_000;

function reading(atMs: number, fields: Partial<KillReading> = {}): KillReading {
  // A boss that loses a tenth of a percent of its health each 100 ms.
  const lost = atMs * 10;
  return { target: '1', atMs, hp: MAX_HP - lost, maxHp: MAX_HP, damage: lost, ...fields };
}

/** What the estimate says after readings at these times, and then to one more. */
function after(seconds: number[], last: KillReading) {
  const estimate = createKillEstimate();
  for (const second of seconds) estimate(reading(second * 1000));
  return estimate(last);
}

const STEADY = [0, 1, 2, 3, 4, 5, 6, 7];

test('an estimate takes five seconds of falling health', () => {
  const estimate = createKillEstimate();
  const answers = [0, 1000, 4999, 5000, 8000].map((atMs) => estimate(reading(atMs)));
  expect(answers).toEqual([null, null, null, 95_000, 92_000]);
  expect(estimate(null)).toBeNull();
  expect(estimate(reading(9000))).toBeNull();
});

test('waiting before the first hit does not slow the estimate', () => {
  const estimate = createKillEstimate();
  for (let atMs = 0; atMs <= 4000; atMs += 1000) estimate(reading(atMs, { hp: MAX_HP, damage: 0 }));
  for (let atMs = 5000; atMs < 9000; atMs += 1000) {
    estimate(reading(atMs, { hp: MAX_HP - (atMs - 4000) * 10 }));
  }
  expect(estimate(reading(9000, { hp: MAX_HP - 50_000 }))).toBe(95_000);
});

test.each([
  ['another target', reading(8000, { target: '2' })],
  ['a lull', reading(12_001)],
  ['a fight that began again', reading(500)],
  ['counted damage that fell', reading(8000, { damage: 1000 })],
  ['healing by more than a twentieth', reading(8000, { hp: MAX_HP })],
  ['health that stands still', reading(8000, { hp: MAX_HP - 50_000 })],
  ['damage that stands still', reading(11_000, { damage: 70_000 })],
])('%s starts over', (_, last) => {
  expect(after(STEADY, reading(8000))).toBe(92_000);
  expect(after(STEADY, last)).toBeNull();
});

test('a dead target and a fight of more than half an hour have no estimate', () => {
  const slow = (atMs: number) => reading(atMs, { hp: MAX_HP - Math.floor(atMs / 2), damage: atMs });
  const estimate = createKillEstimate();
  for (const second of STEADY) expect(estimate(slow(second * 1000))).toBeNull();
  expect(after(STEADY, reading(8000, { hp: 0 }))).toBeNull();
});

test('a change of pace comes through smoothly', () => {
  const estimate = createKillEstimate();
  for (const second of STEADY) estimate(reading(second * 1000));
  const hp = MAX_HP - 70_000 - 200_000;
  const left = estimate(reading(8000, { hp, damage: 270_000 }))!;
  expect(left).toBeLessThan(hp / 10);
  expect(left).toBeGreaterThan(hp / (270_000 / 8000));
});
