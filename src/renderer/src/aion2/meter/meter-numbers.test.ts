import { expect, test, vi } from 'vitest';
import { meterClass } from './meter-classes';
import {
  combatPowerLabel,
  combatPowerTitle,
  compactMeterNumber,
  meterFigure,
  meterNumber,
  meterRate,
} from './meter-numbers';
import {
  barFill,
  barLayers,
  fillTransform,
  readableShade,
  shownBarLength,
} from './ranking/meter-bars';

vi.stubGlobal('navigator', { language: 'en' });

test.each([
  [0, '0', '0'],
  [999.4, '999', '999'],
  [999.5, '1,000', '1k'],
  [1005, '1.01k', '1k'],
  [1234, '1.23k', '1.2k'],
  [100_000, '100k', '100k'],
  [999_950, '999.95k', '1m'],
  [1_234_567, '1.23m', '1.23m'],
  [2.5e12, '2500b', '2500b'],
  [null, '—', '—'],
  [Number.NaN, '—', '—'],
  [Number.POSITIVE_INFINITY, '—', '—'],
  [-1, '—', '—'],
])('%d reads %s, compact %s', (value, number, compact) => {
  expect(meterNumber(value)).toBe(number);
  expect(compactMeterNumber(value)).toBe(compact);
});

test('rates keep their digits longer, and a missing one has no unit', () => {
  expect([54_321.4, 123_456].map((value) => meterNumber(value, true))).toEqual([
    '54,321',
    '123.46k',
  ]);
  expect(meterFigure(54_321.4, 'full')).toBe('54,321');
  expect([meterRate(1500, 'compact'), meterRate(null, 'full')]).toEqual(['1.5k/s', '—']);
});

test('combat power is short, and says where it comes from', () => {
  expect([999, 45_000, 99_949, 99_950, 123_456].map(combatPowerLabel)).toEqual([
    '999',
    '45.0k',
    '99.9k',
    '100k',
    '123k',
  ]);
  expect(combatPowerTitle(45_000, 'armory')).toBe('Combat power 45,000 · from the Armory');
  expect(combatPowerTitle(45_000, null)).toBe('Combat power 45,000 · pilot reading');
});

test('classes have the names that players know', () => {
  expect(meterClass('elementalist')?.label).toBe('Spiritmaster');
  expect([meterClass('bard'), meterClass(null)]).toEqual([null, null]);
});

test('bars are dark enough for white text', () => {
  expect(readableShade('#f97316')).toBe('#bd5711');
  expect(readableShade('#2563eb')).toBe('#2563eb');
  expect(barLayers('class', '#2563eb', 80)).toEqual({
    color: '#2563eb',
    tintAlpha: 0.2,
    fillAlpha: 0.8,
    edge: null,
  });
  expect(barLayers('outline', '#2563eb', 130)).toMatchObject({ fillAlpha: 0.5, edge: '#5585ef' });
});

test('bars fill within their row', () => {
  const rows = [
    { share: 40, bar: 130 },
    { share: null, bar: Number.NaN },
  ];
  expect(rows.map((row) => barFill(row, 'top'))).toEqual([100, 0]);
  expect(rows.map((row) => barFill(row, 'share'))).toEqual([40, 0]);
  expect(shownBarLength(rows, 'share')).toBe('top');
  expect(shownBarLength(rows.slice(0, 1), 'share')).toBe('share');
  expect([42, -5].map(fillTransform)).toEqual(['translateX(-58.000%)', 'translateX(-100.000%)']);
});
