import {
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_OVERLAY_SETTINGS, type OverlaySettings } from '@/shared/overlay/overlay';
import { createFacts } from './facts';
import { createSettings, readOverlaySettings } from './settings';

const shell = vi.hoisted(() => ({ folder: '' }));
vi.mock('electron', () => ({ app: { getPath: () => shell.folder } }));

const file = () => join(shell.folder, 'overlay-settings.json');
const stored = () => JSON.parse(readFileSync(file(), 'utf8'));

beforeEach(() => {
  shell.folder = mkdtempSync(join(tmpdir(), 'settings-'));
});

afterEach(() => {
  rmSync(shell.folder, { recursive: true, force: true });
  vi.restoreAllMocks();
});

/** An overlay's settings, and the names of what it was asked to do about them, in order. */
function open(before: OverlaySettings = DEFAULT_OVERLAY_SETTINGS) {
  const asked: string[] = [];
  const note = (name: string) => () => void asked.push(name);
  const facts = createFacts(before);
  const { update, finishSaving } = createSettings(facts, {
    recordFeatureUse: ({ action }) => void asked.push(action),
    timedParseChanged: note('timedParseChanged'),
    lookForGame: note('lookForGame'),
  });
  return { asked, facts, update, finishSaving };
}

function change(before: Partial<OverlaySettings>, input: unknown) {
  const { asked, update } = open({ ...DEFAULT_OVERLAY_SETTINGS, ...before });
  update(input);
  return asked;
}

test('settings are the same at the next start, and a damaged file means the defaults', () => {
  expect(readOverlaySettings()).toEqual(DEFAULT_OVERLAY_SETTINGS);
  change({}, { mode: 'always', toolsOpacity: 5 });
  const kept = { ...DEFAULT_OVERLAY_SETTINGS, mode: 'always', toolsOpacity: 20 };
  expect(readFileSync(file(), 'utf8')).toBe(JSON.stringify(kept, null, 2));
  expect(readOverlaySettings()).toEqual(kept);
  writeFileSync(file(), '{"mode": "sometimes", "showParty": false}');
  expect(readOverlaySettings()).toEqual({ ...DEFAULT_OVERLAY_SETTINGS, showParty: false });
  writeFileSync(file(), '{"mode": ');
  expect(readOverlaySettings()).toEqual(DEFAULT_OVERLAY_SETTINGS);
});

test('of many changes at once the first and the last are written', () => {
  vi.useFakeTimers();
  const { update, finishSaving } = open();
  const opacity = () => stored().toolsOpacity;
  const slide = (...steps: number[]) => {
    for (const toolsOpacity of steps) update({ toolsOpacity });
    return opacity();
  };
  expect(slide(90, 80, 70)).toBe(90);
  vi.advanceTimersByTime(500);
  expect(opacity()).toBe(70);
  expect(slide(60, 50)).toBe(70);
  finishSaving();
  expect(opacity()).toBe(50);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test('settings that can’t be saved hold, and are saved when the app ends', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  shell.folder = join(shell.folder, 'missing');
  const { update, finishSaving } = open();
  update({ shareFieldBossKills: false });
  expect(warn).toHaveBeenCalledWith('[overlay] could not save settings', expect.anything());
  mkdirSync(shell.folder);
  finishSaving();
  expect(stored().shareFieldBossKills).toBe(false);
});

test('settings that can’t be read at the start share nothing, and come back', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.useFakeTimers();
  const held = join(shell.folder, 'held');
  writeFileSync(held, '{"shareFieldBossKills":false,"mode":"off","alertVolume":5}');
  symlinkSync(file(), file());
  expect(readOverlaySettings()).toEqual({
    ...DEFAULT_OVERLAY_SETTINGS,
    shareFieldBossKills: false,
  });
  const { asked, facts, update } = open(readOverlaySettings());
  update({ alertVolume: 50 });

  renameSync(held, file());
  await vi.advanceTimersByTimeAsync(2000);
  vi.useRealTimers();
  const own = { shareFieldBossKills: false, mode: 'off', alertVolume: 50 };
  expect(facts.now().settings).toEqual({ ...DEFAULT_OVERLAY_SETTINGS, ...own });
  expect(stored()).toEqual(facts.now().settings);
  // The player chose all that long ago.
  expect(asked).toEqual([]);
});

test.each<[string, Partial<OverlaySettings>, unknown, string[]]>([
  ['nothing', {}, {}, []],
  ['a key', {}, { farmingHotkey: 'F9' }, []],
  ['the timed parse', {}, { timedParseMinutes: 2 }, ['timedParseChanged']],
  ['the games', {}, { games: ['rift.exe'] }, ['lookForGame']],
  ['being on', { mode: 'off' }, { mode: 'playing' }, ['mode_playing', 'lookForGame']],
  ['being off', {}, { mode: 'off', games: ['rift.exe'] }, ['mode_off']],
])('a change of %s reaches whatever depends on it', (_, before, input, expected) => {
  expect(change(before, input)).toEqual(expected);
});
