import { expect, test } from 'vitest';
import {
  autoHidden,
  DEFAULT_METER_PREFERENCES as DEFAULTS,
  savedMeterPreferences,
} from './use-meter-preferences';

test.each([
  ['nothing', null, {}],
  ['no JSON', '{', {}],
  ['a list', [true], {}],
  ['the old switch alone', { showCombatPower: false }, { showCombatPower: false, score: 'off' }],
  [
    'the old switch beside a score',
    { showCombatPower: false, score: 'itemLevel' },
    { showCombatPower: false, score: 'itemLevel' },
  ],
  ['a delay that is not offered', { autoHideSeconds: 15, barColor: 'Class' }, {}],
  ['a delay as text', { autoHideSeconds: '10', focusMode: 'yes' }, {}],
  [
    'good fields among bad ones',
    { autoHideSeconds: 10, numbers: 'full', rateBasis: 1, healingWindow: true },
    { autoHideSeconds: 10, numbers: 'full', healingWindow: true },
  ],
  ['an opacity between two steps', { fadedOpacity: 12.5 }, { fadedOpacity: 15 }],
  ['an opacity too low', { fadedOpacity: 3 }, { fadedOpacity: 10 }],
  ['an opacity too high', { fadedOpacity: 95 }, { fadedOpacity: 80 }],
  ['an opacity as text', { fadedOpacity: '50' }, {}],
])('reads stored preferences with %s', (_name, stored, changed) => {
  const serialized = typeof stored === 'object' ? JSON.stringify(stored) : stored;
  expect(savedMeterPreferences(serialized)).toEqual({ ...DEFAULTS, ...changed });
});

test('a meter hides once its delay after a fight is over', () => {
  const ended = { phase: 'ended', endedAt: 1000, delaySeconds: 10 };
  expect(autoHidden({ ...ended, now: 10_999 })).toBe(false);
  expect(autoHidden({ ...ended, now: 11_000 })).toBe(true);
  expect(autoHidden({ ...ended, now: 99_000, delaySeconds: 0 })).toBe(false);
  expect(autoHidden({ ...ended, now: 99_000, phase: 'active' })).toBe(false);
});
