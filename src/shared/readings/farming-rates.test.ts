import { expect, test } from 'vitest';
import { farmingIdleSince, farmingRateReading, startedFarmingSession } from './farming';

test.each([
  [300, 30_000, 'running', { kind: 'waiting', remainingMs: 30_000 }],
  [300, 120_000, 'running', { kind: 'rate', perHour: 9000 }],
  [300, 30_000, 'ended', { kind: 'none' }],
  [null, 120_000, 'running', { kind: 'none' }],
] as const)('%s gained in %d ms, %s', (amount, activeMs, state, reading) => {
  expect(farmingRateReading(amount, activeMs, state)).toEqual(reading);
});

test('idle time begins with the last thing that happened', () => {
  const session = startedFarmingSession(null, 100);
  const away = { hovered: false, lastAt: null };
  expect(farmingIdleSince(session, 50, away)).toBe(100);
  expect(farmingIdleSince(session, 200, away)).toBe(200);
  expect(farmingIdleSince(session, 200, { hovered: false, lastAt: 300 })).toBe(300);
  const items = [{ itemId: 1, amount: 1, pickups: 1, lastAt: 400 }];
  expect(farmingIdleSince({ ...session, items }, 200, away)).toBe(400);
  expect(farmingIdleSince(session, 200, { hovered: true, lastAt: 300 })).toBeNull();
  expect(
    farmingIdleSince({ ...session, clock: { state: 'paused', activeMs: 1 } }, 0, away),
  ).toBeNull();
  expect(farmingIdleSince(null, 200, away)).toBeNull();
});
