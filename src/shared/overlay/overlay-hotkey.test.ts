import { expect, test } from 'vitest';
import { DEFAULT_OVERLAY_SETTINGS } from './overlay';
import {
  farmingKeyDetail,
  hotkeyFromKeys,
  hotkeyLabels,
  keyForCode,
  meterResetKeyDetail,
  validHotkey,
} from './overlay-hotkey';

test.each([
  ['Shift+Control+G', 'Control+Shift+G'],
  ['Command+Alt+num5', 'Alt+Command+num5'],
  ['Control+`', 'Control+`'],
  ['F13', 'F13'],
  ['Shift+F24', 'Shift+F24'],
  ['F25', null],
  ['F0', null],
  ['G', null],
  ['Control', null],
  ['Control+', null],
  ['Control++', null],
  ['Control+g', null],
  ['Ctrl+G', null],
  ['control+G', null],
  ['Control+Control+G', null],
  ['Control+toString', null],
  [`${'Control+'.repeat(6)}G`, null],
  [71, null],
])('the shortcut %s is kept as %s', (given, kept) => {
  expect(validHotkey(given)).toBe(kept);
});

test('every system has its own words for the keys', () => {
  const hotkey = 'Control+Alt+Command+num5';
  expect(hotkeyLabels(hotkey, 'win32')).toEqual(['Ctrl', 'Alt', 'Win', 'Num 5']);
  expect(hotkeyLabels(hotkey, 'darwin')).toEqual(['Ctrl', 'Option', 'Cmd', 'Num 5']);
});

const pressed = (code: string, ...held: string[]) => ({
  code,
  ctrlKey: held.includes('ctrl'),
  altKey: held.includes('alt'),
  shiftKey: held.includes('shift'),
  metaKey: held.includes('meta'),
});

test.each([
  [pressed('KeyA', 'shift', 'ctrl'), 'Control+Shift+A'],
  [pressed('Numpad5', 'shift'), 'Shift+num5'],
  [pressed('ArrowUp', 'meta'), 'Command+Up'],
  [pressed('F5'), 'F5'],
  [pressed('KeyA'), null],
  [pressed('Enter', 'ctrl'), null],
  [pressed('ControlLeft', 'ctrl'), null],
])('the pressed keys $code stand for %s', (event, hotkey) => {
  expect(hotkeyFromKeys(event)).toBe(hotkey);
  if (hotkey) expect(validHotkey(hotkey)).toBe(hotkey);
});

test('a code that every object answers to is no key', () => {
  expect(keyForCode('constructor')).toBeNull();
});

test('the line under a key names the first thing that keeps it from working', () => {
  const settings = {
    ...DEFAULT_OVERLAY_SETTINGS,
    damageMeter: false,
    hotkey: 'Control+Shift+G',
    meterHotkey: 'Control+D',
    meterResetHotkey: 'Control+D',
    petHuntingHotkey: 'Control+Shift+P',
    farmingHotkey: 'Control+D',
    appHotkey: 'Control+Shift+H',
  };
  expect(meterResetKeyDetail(settings, false)).toBe('Off while damage tracking is off.');
  expect(meterResetKeyDetail({ ...settings, damageMeter: true }, false)).toMatch(/^Choose/);
  expect(farmingKeyDetail(settings, true)).toMatch(/^Choose/);
  expect(farmingKeyDetail({ ...settings, farmingHotkey: 'F9' }, false)).toMatch(/unavailable/);
  expect(farmingKeyDetail({ ...settings, farmingHotkey: null }, null)).toMatch(/^Optional/);
  const appKey = { ...settings, farmingHotkey: settings.appHotkey };
  expect(farmingKeyDetail(appKey, true)).toMatch(/no longer shows or hides Brevane/);
});
