import { expect, test } from 'vitest';
import {
  combinedFeatures,
  DEFAULT_OVERLAY_SETTINGS,
  gameById,
  gameFeatures,
  KNOWN_GAMES,
  type OverlaySettings,
  validCustomGames,
  validOverlaySettings,
} from './overlay';

const base: OverlaySettings = {
  ...DEFAULT_OVERLAY_SETTINGS,
  alertOffset: { x: 5, y: 6 },
  alertVolume: 30,
  meterResetHotkey: 'F9',
  timedParseMinutes: 2,
};

test.each<[unknown, Partial<OverlaySettings>]>([
  [{ toolsOpacity: 5 }, { toolsOpacity: 20 }],
  [{ toolsOpacity: 100.4 }, { toolsOpacity: 100 }],
  [{ toolsOpacity: 55.5 }, { toolsOpacity: 56 }],
  [{ alertVolume: -3 }, { alertVolume: 0 }],
  [{ alertVolume: '80' }, {}],
  [{ alertOffset: { x: -10, y: 20000 } }, { alertOffset: { x: 0, y: 16384 } }],
  [{ alertOffset: { x: 1, y: Number.NaN } }, {}],
  [{ alertOffset: 'top' }, {}],
  [{ alertOffset: null }, { alertOffset: null }],
  [{ meterResetHotkey: null, hotkey: null }, { meterResetHotkey: null }],
  [{ meterResetHotkey: 'A', appHotkey: 'Shift+Control+A' }, { appHotkey: 'Control+Shift+A' }],
  [{ timedParseMinutes: 4, savedFights: 'none' }, {}],
  [{ timedParseMinutes: '1', showParty: 0 }, {}],
  [
    { timedParseMinutes: 0, showParty: false },
    { timedParseMinutes: 0, showParty: false },
  ],
  [{ mode: 'sometimes', unknown: true }, {}],
  [{ games: 'all' }, {}],
  [null, {}],
  ['off', {}],
])('of %j only what is right changes the settings', (input, changed) => {
  expect(validOverlaySettings(input, base)).toEqual({ ...base, ...changed });
});

test('a program is one game, with the name that it was given last', () => {
  const games = validCustomGames([
    { processName: 'Rift.exe', label: 'Old' },
    'Other.exe',
    { processName: ' RIFT.exe ', label: ` ${'R'.repeat(81)}` },
    { processName: 'x'.repeat(129) },
    { label: 'Nothing' },
    7,
  ]);
  expect(games).toEqual([
    { processName: 'RIFT.exe', label: 'R'.repeat(80) },
    { processName: 'Other.exe', label: 'Other.exe' },
  ]);
  expect(validCustomGames(Array.from({ length: 40 }, (_, index) => `${index}.exe`))).toHaveLength(
    32,
  );
});

test('only Aion 2 has features', () => {
  const every = combinedFeatures(KNOWN_GAMES);
  expect(Object.values(every)).toEqual(Array(6).fill(true));
  expect(gameFeatures('aion2')).toEqual(every);
  expect(Object.values(gameFeatures('wow'))).toEqual(Array(6).fill(false));
  expect(gameById(null)).toBeUndefined();
});
