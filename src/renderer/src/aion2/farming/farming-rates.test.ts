import { expect, test, vi } from 'vitest';
import type { FarmingClock } from '@/shared/readings/farming';
import { itemRate, lootHint, rateText } from './farming-rates';
import { clock } from './farming-session';

vi.stubGlobal('navigator', { language: 'en-US' });

const NOW = 1_000_000;
const running = (activeMs: number): FarmingClock => ({
  state: 'running',
  activeMs: activeMs - 1000,
  since: NOW - 1000,
});
const paused = (activeMs: number): FarmingClock => ({ state: 'paused', activeMs });
const ended = (activeMs: number): FarmingClock => ({ state: 'ended', activeMs, endedAt: NOW });

test.each<[FarmingClock | null, number | null, string]>([
  [null, 5, '—'],
  [running(1000), null, '—'],
  [running(1000), 0, 'in 0:59'],
  [running(15_800), 5, 'in 0:45'],
  [running(59_200), 5, 'in 0:01'],
  [running(60_000), 5, '300'],
  [paused(40_000), 5, 'in 0:20'],
  [ended(30_000), 500, '—'],
  [ended(3_600_000), 1499, '1.5k'],
  [ended(3_600_000), 999.6, '1k'],
  [ended(3_600_000), 1_000_000, '1m'],
])('with the clock at %j, %s an hour reads %s', (state, amount, text) => {
  expect(rateText(itemRate(amount, state && { clock: state }, NOW))).toBe(text);
});

const WAIT = 'Per hour shows after 1:00 of farming';

test.each<[FarmingClock | null, number | null, string]>([
  [null, 0, 'Nothing looted yet'],
  [running(90_000), null, 'Nothing looted yet'],
  [running(90_000), 12_400, '12,400 from 3 pickups'],
  [running(9000), 1, `1 from 1 pickup. ${WAIT}, so one drop can't read as a huge rate.`],
  [running(9000), 0, `Nothing looted yet. ${WAIT}, so one drop can't read as a huge rate.`],
  [paused(9000), 1, `1 from 1 pickup. ${WAIT}. Resume to keep counting.`],
  [ended(9000), 1, '1 from 1 pickup. Ended before 1:00, too short for a per-hour rate.'],
  [ended(9000), null, 'Nothing looted yet'],
])('with the clock at %j, the hint of %s is "%s"', (state, amount, hint) => {
  const item = amount ? { amount, pickups: amount === 1 ? 1 : 3 } : null;
  expect(lootHint(item, amount, state && { clock: state }, NOW)).toBe(hint);
});

test('a clock counts hours without padding them', () => {
  expect([0, 309_999, 43_200_000].map(clock)).toEqual(['0:00:00', '0:05:09', '12:00:00']);
});
