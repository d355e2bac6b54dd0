import { expect, test, vi } from 'vitest';
import { belowTarget } from '../player/attendance';
import { activityTone, metricValue, signedAmount } from './metric-format';

vi.stubGlobal('navigator', { language: 'en' });

test.each([
  [12, 1, 'percentage', '12.0%'],
  [1234.56, 0, 'number', '1,235'],
])('%d with %d decimals as a %s reads %s', (value, decimalPlaces, displayFormat, text) => {
  expect(metricValue({ decimalPlaces, displayFormat }, value)).toBe(text);
});

test('a gain and a loss are told apart', () => {
  expect([0, 1500, -25].map(signedAmount)).toEqual(['+0', '+1,500', '−25']);
});

test.each([
  ['LEFT EARLY', 'warning'],
  ['No Response', 'destructive'],
  ['excused', 'neutral'],
  ['constructor', 'neutral'],
])('%s is %s', (status, tone) => {
  expect(activityTone(status)).toBe(tone);
});

test.each([
  [33, 3, true],
  [50, 4, false],
  [0, 2, false],
  [null, 5, false],
])('%s%% of %d activities is below a target of 50%%: %s', (percentage, total, below) => {
  const figures = { percentage, total, attended: 0, attendanceTargetPercentage: 50 };
  expect(belowTarget(figures)).toBe(below);
});
