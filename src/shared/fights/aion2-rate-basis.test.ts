import { expect, test } from 'vitest';
import { rowsOnBasis, shownRate } from './aion2-rate-basis';

const times = { firstHitAt: 0, lastHitAt: 500, firstHealAt: null, lastHealAt: null };

test.each([
  ['the whole fight', 'edps', times, 'damage', 500],
  ['the active span', 'adps', times, 'damage', 2000],
  ['the summed span before the times', 'adps', { ...times, hitMs: 250 }, 'damage', 4000],
  ['nothing for a summed span of 0', 'adps', { ...times, hitMs: 0 }, 'damage', null],
  ['the whole fight when no span is known', 'adps', times, 'healing', 500],
  ['the whole fight without active times', 'adps', undefined, 'damage', 500],
] as const)('a rate divides by %s', (_, basis, active, measure, rate) => {
  expect(shownRate(1000, basis, 2000, active, measure)).toBe(rate);
});

test('rows get new rates when they bring their fight time', () => {
  const fixed = { damage: 10, dps: 1 };
  const row = { damage: 1000, dps: 1, hps: 7, fightMs: 2000, active: times };
  const [same, rated, healer] = rowsOnBasis([fixed, row, { ...row, healing: null }], 'adps');
  expect(same).toBe(fixed);
  expect(rated).toEqual({ ...row, dps: 2000 });
  expect(healer).toEqual({ ...row, healing: null, dps: 2000, hps: null });
});
